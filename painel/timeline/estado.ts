// What the timeline remembers about its view. It owns no project data: it draws the very record that it
// is handed, changes it in place during a gesture, and tells the editor through the callbacks.

import type { Cartela, Chave, Clipe, Projeto, Trilha } from '../../comum/projeto.ts';
import type { Ponto } from '../../comum/velocidade.ts';
import type { Selecao } from '../app/estado.ts';
import type { Juntos } from './arrastos/juntos.ts';

export type Ferramenta = 'seta' | 'mao' | 'lamina';

/** What lies under a point of a track's row. `x0` and `x1` are the item's edges on the canvas. */
export type Alvo = AlvoDeItem | (NaTrilha & { tipo: 'vazio' });
export type AlvoDeItem = AlvoDeClipe | AlvoDeCartela;
export type AlvoDeClipe = NoItem & { tipo: 'clipe'; item: Clipe };
type AlvoDeCartela = NoItem & { tipo: 'texto'; item: Cartela };
type NaTrilha = { trilha: Trilha; iTrilha: number };
type NoItem = NaTrilha & { indice: number; x0: number; x1: number };

/** The edge of an item that a trim takes. */
export type Lado = 'esq' | 'dir';

/** What a context menu is asked for. `x` and `y` count in the window; `indice` is -1 without an item. */
export type ContextoDoMenu = {
  x: number;
  y: number;
  trilha: Trilha | null;
  /** "trilha" is a track's header. */
  tipo: Alvo['tipo'] | 'ponto' | 'trilha';
  item: Clipe | Cartela | null;
  indice: number;
  /** The node of a volume line under the pointer, by its place in the line. */
  ponto: { trilha: Trilha; k: number } | null;
  tempo: number;
};

/** Where a dragged item would land. */
export type Destino = { nova: true; onde: 'acima' | 'abaixo' } | { nova: false; trilha: Trilha };

/** What a card dragged from a gallery would land on; `trilha` is the track's id. */
export type Destaque =
  | { tipo: 'juncao'; trilha: string; t: number; rotulo: string }
  | { tipo: 'clipe'; trilha: string; clipe: Clipe }
  | { tipo: 'trilha'; trilha: string };

/** `t0` and `dur` are milliseconds of the page's clock; `itens` holds the starts from before the cut. */
type Fechamento = { t0: number; dur: number; trilha: string; novos: Clipe[]; itens: Map<Clipe, number> };

type EstadoDaTimeline = {
  projeto: Projeto | null;
  /** Pixels a second. */
  escala: number;
  /** The second at the left edge. */
  deslocamento: number;
  deslocamentoY: number;
  /** Multiplies the height of every track. */
  zoomV: number;
  /** The needle, in seconds. */
  cursor: number;
  selecao: Selecao | null;
  selecaoMultipla: Selecao[];
  destino: Destino | null;
  destaque: Destaque | null;
  sobreClipe: Clipe | null;
  /** The pause under the pointer, in seconds of the clip's file. */
  sobreVao: { clipe: Clipe; inicio: number; fim: number; duracao: number } | null;
  chaveArrastada: Chave | null;
  noArrastado: { trilha: Trilha; no: Ponto } | null;
  noVelArrastado: { clipe: Clipe; no: Ponto } | null;
  batidas: number[];
  imas: boolean;
  ferramenta: Ferramenta;
  readonly alturaRegua: number;
  /** The second under the pointer. */
  skimT: number | null;
  rotuloAparo: { x: number; y: number; texto: string } | null;
  marquee: { x0: number; y0: number; x1: number; y1: number } | null;
  rotuloVao: string;
  fechamento: Fechamento | null;

  aoMudar?: (motivo: string) => void;
  aoSelecionar?: (selecao: (Selecao & { item: Clipe | Cartela; trilhaObj: Trilha }) | null) => void;
  aoSelecionarVarios?: (lista: Selecao[]) => void;
  aoMoverCursor?: (t: number) => void;
  aoEspiar?: (t: number | null) => void;
  aoRecusar?: (mensagem: string) => void;
  aoLaminar?: (alvo: AlvoDeClipe, t: number) => void;
  aoAbrir?: (alvo: AlvoDeItem) => void;
  /** The person clicked a text track's header, or its row beside the cards. Ends the selection, not the multiple one. */
  aoAbrirLegendas?: (trilha: Trilha) => void;
  aoMenu?: (contexto: ContextoDoMenu) => void;
  /** The item stands at its new time, on its old track. One of `juntos` must be called, before it changes tracks. */
  aoSoltarEmTrilha?: (
    item: Clipe | Cartela,
    origem: Trilha,
    destino: Destino,
    tipo: Selecao['tipo'],
    juntos: Pick<Juntos, 'devolver' | 'assentar'>,
  ) => void;
  /** At every move of a node of the track's volume line. */
  aoMexerEnvelope?: (trilha: Trilha) => void;
  /** Before a trim or an edit of a ramp changes any clip's length. */
  aoComecarAparar?: (trilha: Trilha) => void;
  /** `parceiras` are the other tracks on which clips were trimmed with it. */
  aoAparar?: (trilha: Trilha, clipe: Clipe, lado: Lado, parceiras: Trilha[]) => void;
  aoMudarAltura?: () => void;
  aoTerminarAltura?: () => void;
  /** After every paint. */
  aoEscala?: (escala: number) => void;
  aoFecharVaos?: () => void;
};

export const TL: EstadoDaTimeline = {
  projeto: null,
  escala: 42,
  deslocamento: 0,
  deslocamentoY: 0,
  zoomV: 1,
  cursor: 0,
  selecao: null,
  selecaoMultipla: [],
  destino: null,
  destaque: null,
  sobreClipe: null,
  sobreVao: null,
  chaveArrastada: null,
  noArrastado: null,
  noVelArrastado: null,
  batidas: [],
  imas: true,
  ferramenta: 'seta',
  alturaRegua: 24,
  skimT: null,
  rotuloAparo: null,
  marquee: null,
  rotuloVao: 'pausa',
  fechamento: null,
};

/** The place of the track's clip or card that is the main selection, or -1. */
export function indiceEscolhido({ id }: Trilha): number {
  return TL.selecao?.trilha === id ? TL.selecao.indice : -1;
}
