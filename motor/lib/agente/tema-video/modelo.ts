// A topic as a script: a language model writes it, with the person's own key.

import { LUGAR_DA_CHAVE } from '../../../../comum/diretor.ts';
import { limitar } from '../../../../comum/numeros.ts';
import { ehRegistro, escrito, registro, registros } from '../../../../comum/registro.ts';
import { IDIOMAS_DA_FALA, type IdiomaDaFala } from '../../../../comum/tema-video.ts';
import { comecoDe } from '../../../../comum/texto.ts';
import { pedirMensagens } from '../mensagens.ts';
import { extrairJson } from '../planejador-local.ts';
import { FalhaTema } from './falha.ts';
import { type Cena, LETRAS_DO_TITULO, MAX_CENAS, palavrasDeBusca, type Roteiro } from './texto.ts';
import type { Variacao } from './variacao.ts';

export const MODELO_ROTEIRO = 'claude-haiku-5-5';
const MAX_TOKENS_ROTEIRO = 1500;
const PRAZO_MS = 60_000;

const MIN_CENAS = 2;
const LETRAS = { tema: 300, fala: 320, busca: 80, chamada: 200, recusa: 160 };
const SEGUNDOS_POR_CENA = 5;

type Pedido = {
  tema: string;
  variacao: Variacao;
  idioma?: IdiomaDaFala;
  /** The spoken length. */
  segundos?: number;
};

type RoteiroDaIa = Roteiro & {
  fonte: 'ia';
  modelo: string;
  /** Tokens; null when the service didn't count them. */
  uso: { entrada: number; saida: number } | null;
};

/**
 * Checks the topic and the key before anything is sent, then asks once, with no second try. A
 * reply passes through `extrairJSON` and `validarRoteiro`, so the caller gets a script with usable
 * scenes or a `FalhaTema`.
 */
export async function roteiroDeTema({
  chave,
  modelo = MODELO_ROTEIRO,
  ...pedido
}: Pedido & { chave: string | null; modelo?: string }): Promise<RoteiroDaIa> {
  if (!pedido.tema.trim()) throw new FalhaTema('vazio', 'escreva o tema do vídeo');
  if (!chave)
    throw new FalhaTema(
      'sem_chave',
      `gerar o roteiro a partir de um tema usa a sua chave da API Anthropic — cole em ${LUGAR_DA_CHAVE}, ou escreva o roteiro você mesmo`,
    );
  const messages = [{ role: 'user', content: pedidoDeRoteiro(pedido) }];
  // The `catch` covers a request that got no usable answer. An answer with an error status doesn't
  // end there: it comes back with `ok` false and is told apart by status below.
  const resposta = await pedirMensagens({
    rotulo: 'Do tema ao vídeo — roteiro pedido à IA (pedido seu)',
    chave,
    corpo: { model: modelo, max_tokens: MAX_TOKENS_ROTEIRO, messages },
    prazo: PRAZO_MS,
  }).catch(() => {
    throw new FalhaTema(
      'rede',
      'não consegui falar com a API da Anthropic — confira a internet e tente de novo',
    );
  });
  const { content, usage, error } = registro(resposta.json);
  if (!resposta.ok) throw recusaDaApi(resposta.status, escrito(registro(error).message));
  // Other kinds of block are left out, and the text blocks are joined with nothing between them,
  // so that JSON split over two blocks is whole again.
  const dito = registros(content).filter(({ type }) => type === 'text');
  return {
    ...validarRoteiro(extrairJSON(dito.map(({ text }) => escrito(text)).join(''))),
    fonte: 'ia',
    modelo,
    uso: ehRegistro(usage)
      ? { entrada: Number(usage.input_tokens) || 0, saida: Number(usage.output_tokens) || 0 }
      : null,
  };
}

export function pedidoDeRoteiro({ tema, variacao, idioma = 'pt', segundos = 40 }: Pedido): string {
  // At 5 seconds a scene, the default 40 seconds ask for 8 scenes. 10 seconds would give 2 and are
  // raised to 3, and 90 would give 18 and are held at 12. The floor of 3 is one above `MIN_CENAS`,
  // so a short reply that lacks a scene still passes.
  const cenas = limitar(Math.round(segundos / SEGUNDOS_POR_CENA), 3, MAX_CENAS);
  return `Escreva o roteiro de um vídeo curto narrado sobre "${comecoDe(tema, LETRAS.tema)}".
Idioma da fala: ${IDIOMAS_DA_FALA[idioma]}.
Duração falada: cerca de ${segundos} segundos, em ${cenas} cenas, a umas 2,5 palavras por segundo.
Estrutura: ${variacao.estrutura.gancho}.
Regras:
- a primeira cena é o gancho e precisa segurar quem assiste nos primeiros 3 segundos;
- uma ideia por cena;
- frases curtas, de fala, sem emoji e sem hashtag;
- nunca invente número, estatística, preço, marca ou promessa que não esteja no tema; na dúvida, fale sem números;
- "busca" são 2 a 4 palavras em inglês que descrevem uma imagem filmável da cena, para um banco de vídeos, sem nomes próprios;
- a última cena fecha com um convite simples para seguir, salvar ou comentar.
Responda só com JSON, sem texto em volta, neste formato:
{"titulo":"…","cenas":[{"fala":"…","busca":"…"}],"chamada":"…"}`;
}

/** Null when the answer holds no readable record. */
export function extrairJSON(texto: string): unknown {
  // The null is not an error yet: `validarRoteiro` finds no list of scenes in it and fails with
  // `roteiro`, the same as for JSON of another shape.
  try {
    return extrairJson(texto);
  } catch {
    return null;
  }
}

export function validarRoteiro(lido: unknown): Omit<Roteiro, 'fonte'> {
  const { titulo, cenas, chamada } = registro(lido);
  if (!Array.isArray(cenas))
    throw new FalhaTema('roteiro', 'o modelo não devolveu um roteiro com cenas — tente de novo');
  // A scene without narration is dropped, because there would be nothing to say over it. One
  // without search words is kept and takes up to three of the longest telling words of its own
  // narration.
  const faladas = registros(cenas).flatMap(({ fala, busca }): Cena[] => {
    const dita = comecoDe(texto(fala), LETRAS.fala);
    const procura = texto(busca) || palavrasDeBusca(dita);
    return dita ? [{ fala: dita, busca: comecoDe(procura, LETRAS.busca) }] : [];
  });
  const [primeira] = faladas;
  // Counted after the empty scenes are gone: three scenes of which two have a blank `fala` count
  // as 1 and are refused. Testing `primeira` also assures the compiler that the title below has
  // something to fall back on.
  if (!primeira || faladas.length < MIN_CENAS)
    throw new FalhaTema(
      'roteiro',
      `o roteiro veio com ${faladas.length} cena(s) — o mínimo é ${MIN_CENAS}; tente de novo`,
    );
  return {
    titulo: comecoDe(escrito(titulo) || primeira.fala, LETRAS_DO_TITULO),
    cenas: faladas.slice(0, MAX_CENAS),
    chamada: typeof chamada === 'string' ? comecoDe(chamada, LETRAS.chamada) : null,
  };
}

/**
 * Trimming here makes a string of blanks empty, which the `||` and the `?` in `validarRoteiro`
 * rely on to see it as missing.
 */
function texto(valor: unknown): string {
  return typeof valor === 'string' ? valor.trim() : '';
}

function recusaDaApi(status: number, motivo: string): FalhaTema {
  if (status === 401)
    return new FalhaTema('chave', `a chave da API foi recusada — confira em ${LUGAR_DA_CHAVE}`);
  if (status === 429)
    return new FalhaTema('cota', 'a API está limitando o ritmo — espere um instante e tente de novo');
  // An empty reason stays an empty string, so the sentence ends at the status with no colon left
  // hanging.
  const detalhe = motivo && `: ${comecoDe(motivo, LETRAS.recusa)}`;
  return new FalhaTema('api', `a API respondeu ${status}${detalhe}`);
}
