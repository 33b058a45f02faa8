// The tools that change where clips lie and how long they last.

import { apagarCartela, ehLegenda } from '../../comum/cartelas.ts';
import { dividirComVinculados, repartirSom, vinculadosA } from '../../comum/clipes.ts';
import { comOsSeus, removerClipes } from '../../comum/cortes.ts';
import { arredondar } from '../../comum/numeros.ts';
import { TIPOS_DE_TRILHA } from '../../comum/projeto.ts';
import { temTransicao } from '../../comum/transicoes.ts';
import {
  type Clipe,
  novaTrilha as criarTrilha,
  normalizarClipe,
  type Projeto,
  type Trilha,
} from '../../motor/lib/filme/projeto.ts';
import { comoVeio } from '../ferramenta/valores.ts';
import {
  bool,
  ferramenta,
  ids,
  num,
  OBRIGATORIO,
  opcao,
  PROJETO,
  refDeClipe,
  refDeTrilha,
  txt,
} from '../ferramenta.ts';
import {
  acharAlvo,
  acharCartela,
  acharCorte,
  acharTrilha,
  acomodarTransicao,
  avisos,
  clipeSeguinte,
  comLegendasSoltas,
  conferirFimDasCartelas,
  contarMovidos,
  dur,
  editar,
  FOLGA,
  fimDe,
  notarTrancados,
  removerCartelas,
  renovarIdComLegendas,
  silencioNaEmenda,
} from '../projeto.ts';
import { ajustarClipe } from './clipes/ajustar.ts';

export { ajustarClipe };

/** Seconds that a split must leave on each side. */
const MARGEM = 0.02;
/**
 * Both the choices offered for tipo and the check in lerTipo read this one list, so a track type
 * cannot be advertised yet refused.
 */
const TIPOS = ids(TIPOS_DE_TRILHA);

/**
 * The cut is checked first and the project is changed only after that. Both pieces are then
 * normalised, and their final lengths are compared with the lengths the cut asked for to word the
 * warning.
 */
export const cortarClipe = ferramenta({
  nome: 'cortar_clipe',
  descricao:
    'Divide um clipe em dois no segundo dado da TIMELINE (o mesmo que apertar S no painel) e devolve o projeto com ' +
    'os dois pedaços. Juntos eles mostram e duram o que o clipe mostrava e durava; os índices dos clipes seguintes ' +
    'sobem em 1 (para mudar um pedaço, espere esta resposta). Um corte fora do clipe, ou a 0.02 s ou menos de uma ' +
    'ponta, é recusado; um pedaço de menos de 0.1 s é esticado até 0.1 s, com aviso. O som separado de um vídeo é ' +
    'dividido junto, e cada legenda fica com o pedaço em que é dita.',
  propriedades: {
    projeto: PROJETO,
    trilha: refDeTrilha(),
    clipe: refDeClipe(OBRIGATORIO),
    em: num('segundo da TIMELINE em que cortar', OBRIGATORIO),
  },
  executar: (args) =>
    editar(args.projeto, (projeto) => {
      const alvo = acharCorte(projeto, args);
      const { trilha, clipe, em } = alvo;
      // Measured before the split, because afterwards clipe is only the first piece. These two
      // lengths are also what esticado later compares with the saved ones.
      const [antes, depois] = [em - clipe.inicio, fimDe(clipe) - em];
      // One test covers both ends and cuts outside the clip, where one side turns negative. For a
      // clip from 2s to 5s, a cut at 7 gives depois = -2 and is refused. A cut at 2.02 gives a
      // hair over 0.02 in floating point, so without the rounding it would slip past the limit.
      if (arredondar(Math.min(antes, depois), 6) <= MARGEM)
        throw new Error(
          `o corte em ${em}s cai fora do clipe, que vai de ${clipe.inicio.toFixed(2)}s a ${fimDe(clipe).toFixed(2)}s`,
        );
      repartirSom(projeto, trilha);
      const segundo = dividirComVinculados(projeto, alvo, em);
      if (clipe.id) renovarIdComLegendas(projeto, [segundo]);
      // The model gives every cut at least 0.1 s of its file, and the summary must show what is saved.
      for (const pedaco of [clipe, segundo]) pedaco.saida = normalizarClipe(pedaco).saida;
      // Has to follow the loop that sets saida: before it, the pieces would still have their
      // unstretched lengths and no warning would appear.
      return { aviso: avisos(esticado(clipe, antes), esticado(segundo, depois)) };
    }),
});

export const novaTrilha = ferramenta({
  nome: 'nova_trilha',
  descricao:
    'Cria uma trilha VAZIA: de vídeo (uma camada por cima: cobertura, B-roll), de áudio (narração separada da ' +
    'música) ou de texto (gancho ou chamada separados das legendas). Depois, trilha (o nome ou o id devolvido) ' +
    'aponta para ela em importar, adicionar_texto, ajustar_clipe e nas demais. Ela entra depois da última do seu ' +
    'tipo, o que muda o índice das seguintes. Repetir com um nome que já existe não duplica: devolve a trilha que ' +
    'já estava lá, com jaExistia:true.',
  propriedades: {
    projeto: PROJETO,
    tipo: { ...opcao('', TIPOS, OBRIGATORIO), ler: lerTipo },
    nome: txt('nome da trilha (padrão: "Vídeo 2", "Áudio 2"…)'),
  },
  executar: ({ tipo, ...args }) =>
    editar(args.projeto, (projeto) => {
      const { trilhas } = projeto;
      const nome = args.nome?.trim() ?? '';
      // The match is exact once the ends are trimmed: " Vídeo 2 " finds "Vídeo 2", while "vídeo 2"
      // does not and leads to a new track.
      const existente = trilhas.find((trilha) => trilha.nome === nome);
      // A name held by a track of another type stops the call here, before anything is created or
      // inserted.
      if (existente && existente.tipo !== tipo)
        throw new Error(
          `já existe a trilha "${nome}", mas é de ${existente.tipo}, não de ${tipo} — escolha outro nome. Nada foi alterado.`,
        );
      const trilha = existente ?? criarTrilha(projeto, tipo, nome);
      if (!existente) {
        // With tracks video, video, audio, a new video gives ultima = 1 and goes in at index 2,
        // pushing the audio to 3. When no track has this type, the new one goes at the end.
        const ultima = trilhas.findLastIndex((outra) => outra.tipo === tipo);
        trilhas.splice(ultima === -1 ? trilhas.length : ultima + 1, 0, trilha);
      }
      // For a new track jaExistia is undefined rather than false, so it disappears from a JSON
      // answer.
      return { trilha: { id: trilha.id, nome: trilha.nome, tipo }, jaExistia: existente && true };
    }),
});

/**
 * What the warning needs to know is gathered while the clip is still in place; then the clip is
 * removed, the join it leaves is settled, and the counts are turned into text.
 */
export const removerClipe = ferramenta({
  nome: 'remover_clipe',
  descricao:
    'Tira um clipe da trilha, ou uma cartela de uma trilha de texto (gancho, título, chamada, legenda): ela sai com as ' +
    'outras partes do mesmo texto, e nada muda de lugar. Um clipe sai com as legendas da sua fala e o som separado ' +
    'dele. Com fechar, o que vem depois recua em todas as trilhas e não fica buraco, e o que ficava só por cima dele ' +
    '(imagens, efeitos, narração, títulos) sai junto. Um título que abre o filme só sai se outro vem para o lugar ' +
    'dele. Uma imagem por cima do filme sai sem mover nada; atrás de um som recua o que o seguia sem vão na trilha. ' +
    'Cartelas que passam do fim do último clipe são aparadas nele; as que ficam inteiras depois dele permanecem, e o ' +
    'aviso diz quantos segundos de PRETO o render teria no final.',
  propriedades: {
    projeto: PROJETO,
    trilha: refDeTrilha('id, nome ou índice da trilha, também de uma de texto (padrão: a primeira de vídeo)'),
    clipe: refDeClipe(OBRIGATORIO, 'índice do clipe ou da cartela na trilha, a partir de 0'),
    fechar: bool('puxa os clipes seguintes para fechar o buraco', { padrao: true }),
  },
  executar: (args) =>
    editar(args.projeto, async (projeto) => {
      // The track is resolved before the clip because on a text track the index points to a card,
      // which takes a separate path and never reaches the closing of gaps below.
      const doTexto = acharTrilha(projeto, args.trilha);
      if (doTexto.tipo === 'texto') return { aviso: removerCartela(projeto, doTexto, args.clipe) };
      const alvo = acharAlvo(projeto, args);
      const { trilha, clipe } = alvo;
      const filme = vinculadosA(projeto, [clipe]).find((junto) => junto.trilha.tipo === 'video');
      // Must be found before the removal, since clipe can be recognised as the following clip only
      // while it is still in the track.
      const anterior = trilha.clipes.find((um) => clipeSeguinte(trilha, um) === clipe);
      // Both calls return functions that are used after the removal, so they have to be made while
      // the project is still untouched.
      const [movidos, contarTrancados] = [contarMovidos(projeto), notarTrancados(projeto)];
      const { fechar } = args;
      // Takes the same fechar as the removal below, so that the companions listed here are the
      // ones that leave with the clip. Run later, it would have no clip to start from.
      const saem = comLegendasSoltas(projeto, () => comOsSeus(projeto, [alvo], fechar));
      const juntos = saem.clipes.filter((um) => um.clipe !== clipe);
      // Companions that share the clip's file count as its separated sound and the rest as clips
      // of other tracks: with three companions, one from the same file, the warning reports the
      // sound and 2 others.
      const sons = juntos.filter((um) => um.clipe.caminho === clipe.caminho).length;
      const titulos = saem.titulos.filter((titulo) => !titulo.trilha.trancada).length;
      const legendas = comLegendasSoltas(projeto, () =>
        removerClipes(projeto, [alvo], { fechar, emendar: true }),
      );
      // The clip before keeps its transition, now into the clip that has moved up.
      if (anterior && temTransicao(anterior) && encostado(trilha, anterior))
        acomodarTransicao(projeto, trilha, anterior, {
          silencioDe: await silencioNaEmenda(projeto, trilha, anterior),
        });
      // Read once the removal and the transition are both done, so that it covers the final
      // positions. Zero leaves moveu out of the answer and limits contarTrancados to the removed
      // clip.
      const moveu = movidos();
      return {
        aviso: avisos(
          legendas > 0 && `${legendas} cartela(s) de legenda do clipe removido saíram junto`,
          titulos > 0 && `${titulos} título(s) que só ficavam por cima do clipe removido saíram junto`,
          sons > 0 && 'o som separado do clipe removido saiu junto',
          juntos.length > sons &&
            `${juntos.length - sons} clipe(s) de outras trilhas que só acompanhavam este saíram junto`,
          filme?.clipe.mudo &&
            'o vídeo de que este som foi separado ficou, mudo — ajustar_clipe com mudo:false devolve o som do arquivo',
          contarTrancados([clipe, ...(moveu ? trilha.clipes : [])]),
          conferirFimDasCartelas(projeto),
        ),
        moveu: moveu || undefined,
      };
    }),
});

export const FERRAMENTAS = [ajustarClipe, cortarClipe, novaTrilha, removerClipe];

/** A long text was divided into several cards, which nobody wants a part of. */
function removerCartela(projeto: Projeto, trilha: Trilha, indice: string | number): string | undefined {
  const cartela = acharCartela(trilha, indice);
  // A caption leaves alone, even if it shares a pedido with others; only the other cards go as a
  // group.
  if (ehLegenda(cartela)) {
    apagarCartela(projeto, trilha, cartela);
    return undefined;
  }
  const { pedido } = cartela;
  // Without the check on pedido, a card that has none would match every other card lacking one, as
  // undefined equals undefined, and all of them would go. The identity test still removes such a
  // card by itself.
  const sairam = removerCartelas(projeto, (uma) => uma === cartela || (!!pedido && uma.pedido === pedido));
  return sairam > 1 ? `as ${sairam} partes deste texto saíram juntas` : undefined;
}

function esticado(pedaco: Clipe, pedidos: number): string | undefined {
  // Small differences pass in silence: 0.09s stretched to 0.1s differs by 0.01 and gives no
  // warning, while 0.05s stretched to 0.1s differs by 0.05 and does.
  if (dur(pedaco) - pedidos <= MARGEM) return undefined;
  return `um pedaço ficou com ${arredondar(pedidos, 3)}s e foi esticado para ${arredondar(dur(pedaco), 3)}s, o mínimo de um clipe — tire-o com remover_clipe se era só uma sobra`;
}

/**
 * Searching the list, instead of casting, turns an unknown value into a track type that executar
 * can use directly. The comparison is strict, so different capitals or a non-string value are
 * refused.
 */
function lerTipo(valor: unknown): Trilha['tipo'] {
  const tipo = TIPOS.find((id) => id === valor);
  if (tipo) return tipo;
  throw new Error(`tipo "${comoVeio(valor)}" não existe — opções: ${TIPOS.join(', ')}. Nada foi alterado.`);
}

/**
 * Asked after the removal, so the following clip is the new neighbour. An overlap counts as
 * touching, a gap wider than FOLGA does not, and the last clip of a track gives false, which
 * leaves its transition as it was.
 */
function encostado(trilha: Trilha, clipe: Clipe): boolean {
  const seguinte = clipeSeguinte(trilha, clipe);
  return seguinte !== undefined && seguinte.inicio <= fimDe(clipe) + FOLGA;
}
