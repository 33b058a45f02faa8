// The tools for the person's own terms, with which every later transcription is corrected.

import * as aprendizado from '../../motor/lib/fala/aprendizado.ts';
import { normalizar } from '../../motor/lib/fala/fonetica.ts';
import { digitosDe, seDiz } from '../../motor/lib/fala/palavras.ts';
import { ferramenta, OBRIGATORIO, txt } from '../ferramenta.ts';

/**
 * The same two limits stand in the description and in the checks, so what the agent reads and what
 * is refused can't drift apart.
 */
const { ehMesmoNome, lugarDe, MAIOR_FORMA, MENOR_TERMO, semPontuacao } = aprendizado;

export const ensinarTermo = ferramenta({
  nome: 'ensinar_termo',
  descricao:
    'Ensina ao vocabulário um termo próprio da pessoa (marca, nome de produto, jargão), para as próximas ' +
    'transcrições o acertarem. Com ouvido, ensina também a correção do que a transcrição escreve para o termo ' +
    `certo ("van telo" → Vantelo). Um termo igual ao ouvido, com menos de ${MENOR_TERMO} ou com mais de ` +
    `${MAIOR_FORMA} caracteres é recusado. Se o ouvido é palavra comum ("são"), a correção só vale entre as ` +
    'mesmas palavras, e o contexto é obrigatório.',
  propriedades: {
    termo: txt('a grafia certa do termo, ex. Vantelo', OBRIGATORIO),
    ouvido: txt('como a transcrição o escreve errado, ex. "van telo"'),
    contexto: txt(
      'as duas palavras antes e as duas depois do ouvido: em "ponha o são na água", "ponha o na água"',
    ),
  },
  // The punctuation of ouvido goes before the checks, as in executar, so both judge the same text.
  // The term goes in as it was sent, because a complaint quotes it.
  conferir({ termo, ouvido = '', contexto = '' }) {
    const queixa = queixaContra(termo, semPontuacao(ouvido), contexto);
    if (queixa) throw new Error(`${queixa}. Nada foi gravado.`);
  },
  executar(args) {
    const termo = semPontuacao(args.termo);
    // An ouvido of nothing but punctuation becomes undefined, and the call then teaches the term
    // alone.
    const ouvido = semPontuacao(args.ouvido ?? '') || undefined;
    // From a whole sentence lugarDe picks the words around ouvido. Where it finds no place, the
    // context is kept as it was sent.
    const contexto = ouvido && args.contexto && (lugarDe(ouvido, args.contexto) ?? args.contexto);
    return aprendizado.salvar((estado) => {
      // Asked before the teaching, which puts the term into lexico and would make this false each
      // time.
      const novo = !estado.lexico.has(termo);
      // ensinarCorrecao adds the term as well, so for a new term one call with ouvido raises both
      // counts. A false result means that the sound can't be compared, and the throw ends the
      // callback without an answer.
      if (!ouvido) aprendizado.ensinarTermo(estado, termo);
      else if (!aprendizado.ensinarCorrecao(estado, ouvido, termo, contexto))
        throw new Error(
          `não sei como "${ouvido}" soa — a correção compara o som de letras latinas; ensine só o termo, sem ouvido. Nada foi gravado.`,
        );
      const { lexico, correcoes } = estado;
      return {
        termo,
        ouvido,
        novo,
        termosNoVocabulario: lexico.size,
        correcoesNoVocabulario: correcoes.size,
      };
    });
  },
});

export const listarVocabulario = ferramenta({
  nome: 'listar_vocabulario',
  descricao:
    'Mostra o que o vocabulário já aprendeu: os termos, com quantas vezes cada um foi visto e as grafias ' +
    'erradas conhecidas, e as correções ensinadas. Chame antes de ensinar_termo para não repetir.',
  propriedades: { busca: txt('só as entradas que contêm este texto') },
  executar({ busca = '' }) {
    const { lexico, correcoes } = aprendizado.carregar();
    // An empty busca is contained in every text, so it lists everything. Case is ignored but
    // accents count: "agil" doesn't find Ágil.
    const serve = (texto: string): boolean => texto.toLowerCase().includes(busca.toLowerCase());
    const termos = [...lexico]
      .filter(([termo]) => serve(termo))
      .map(([termo, { contagem, variantes }]) => ({
        termo,
        vistoVezes: contagem,
        grafiasErradas: [...variantes.keys()],
      }))
      .sort((a, b) => b.vistoVezes - a.vistoVezes || a.termo.localeCompare(b.termo, 'pt-BR'));
    // total counts the terms that matched, while aviso looks at the whole vocabulary: a search
    // without a hit gives 0 and no notice.
    return {
      termos,
      correcoes: [...correcoes.values()]
        .filter(({ ouvido, correto }) => serve(ouvido) || serve(correto))
        .map(({ ouvido, correto, contexto, contagem }) => ({
          ouvido,
          correto,
          contexto: contexto ?? undefined,
          vezes: contagem,
        })),
      total: termos.length,
      aviso: lexico.size ? undefined : 'o vocabulário está vazio — use ensinar_termo para começar',
    };
  },
});

export const esquecerTermo = ferramenta({
  nome: 'esquecer_termo',
  descricao:
    'Tira um termo do vocabulário, junto com as correções que levam a ele. É o contrário de ensinar_termo.',
  propriedades: { termo: txt('o termo exato, como listar_vocabulario o mostra', OBRIGATORIO) },
  executar: ({ termo }) =>
    aprendizado.salvar((estado) => {
      const correcoesRemovidas = aprendizado.esquecerTermo(estado, termo);
      // Compared with null because 0 is a good answer: a term taught without ouvido has no
      // corrections to lose.
      if (correcoesRemovidas === null)
        throw new Error(
          `o termo "${termo}" não está no vocabulário — veja listar_vocabulario. Nada foi alterado.`,
        );
      return { removido: termo, correcoesRemovidas, termosNoVocabulario: estado.lexico.size };
    }),
});

export const FERRAMENTAS = [ensinarTermo, listarVocabulario, esquecerTermo];

/** The vocabulary itself passes over these in silence, and the agent would take the term for taught. */
function queixaContra(pedido: string, ouvido: string, contexto: string): string | null {
  const termo = semPontuacao(pedido);
  if (termo.length < MENOR_TERMO)
    return `o termo "${pedido}" é curto demais — use pelo menos ${MENOR_TERMO} letras`;
  if (termo.length > MAIOR_FORMA)
    return `o termo passa de ${MAIOR_FORMA} caracteres — isso é uma frase, não um termo`;
  if (ouvido.length > MAIOR_FORMA) return `o "ouvido" passa de ${MAIOR_FORMA} caracteres`;
  const letras = normalizar(ouvido);
  // Two texts may both normalise to nothing, so letras must hold something before equality means
  // the same word. "acao" for Ação is caught here.
  if (letras && letras === normalizar(termo))
    return `"${ouvido}" e "${termo}" são a mesma palavra — não há o que corrigir`;
  const digitos = digitosDe(ouvido);
  // Stands before the question of context, so 15.000 for 1.500 is refused whatever words are
  // around it. An ouvido without digits goes on.
  if (digitos && digitos !== digitosDe(termo))
    return `"${ouvido}" não vira "${termo}" em outros vídeos: números quase sempre são bem ouvidos — corrija só esta legenda`;
  // Has to come before the next check: Mateus for Matheus is another spelling of one name and
  // needs no context, even if it is a word that people say.
  if (ehMesmoNome(ouvido, termo)) return null;
  if (letras && seDiz(ouvido, termo) && !lugarDe(ouvido, contexto))
    return `"${ouvido}" também se diz, e quase sempre foi bem ouvido — mande em contexto as duas palavras antes e as duas depois dele, para corrigir só ali`;
  // Null lets the request through to executar, which can still refuse an ouvido whose sound it
  // can't compare.
  return null;
}
