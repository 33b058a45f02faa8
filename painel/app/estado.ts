// All that the page keeps while it is open, the one working copy of the project first.

import type {
  AchadoNaFala,
  Config,
  FalaOuvida,
  ItemMidia,
  ItemPasta,
  RespostaCatalogo,
} from '../../comum/api.ts';
import type { Campo } from '../../comum/chaves.ts';
import type { Cores } from '../../comum/clipes.ts';
import { type Cartela, type Clipe, PROJETO_PADRAO, type Projeto } from '../../comum/projeto.ts';
import { copiar } from '../../comum/registro.ts';

/**
 * `termo` is the searched text, trimmed and in lower case; `erro` is the engine's refusal. `porOuvir` counts the
 * files that the archive lacks, once a search has found nothing to play.
 */
export type BuscaNaFala = { termo: string; achados: AchadoNaFala[]; erro?: string; porOuvir?: number };

export const MODOS = ['simples', 'rapido', 'texto', 'estudio'] as const;
export type Modo = (typeof MODOS)[number];

export type AbaDir = 'clipe' | 'cor' | 'audio' | 'recorte' | 'chaves' | 'saida' | 'texto';

/** A place in the project: the index counts in the track's `clipes` or `textos`. */
export type Selecao = { trilha: string; tipo: 'clipe' | 'texto'; indice: number };

/** A selection with what finds its item again in another copy of the project. */
export type SelecaoMarcada = Selecao & {
  id?: string | undefined;
  /** A card's words and start, and how many cards its track held. */
  texto?: string;
  inicio?: number;
  cartelas?: number;
  /** Whether no other card of the track said the same. */
  unica?: boolean;
};

export type Passo = {
  /** Only grows: tells what was recorded since a moment, which the length of a full stack can't. */
  numero: number;
  /** The whole project as JSON, as it was before. */
  estado: string;
  selecao: SelecaoMarcada | null;
  /** Only where the edit selected what it made: the several clips that were selected instead. */
  varias?: readonly (SelecaoMarcada | null)[] | undefined;
  cursor: number;
  /** Portuguese; translated when shown. */
  rotulo: string;
};

/** A clip on the clipboard, or a caption of one, with the track it came from and its seconds after the earliest clip. */
export type Copiado = { trilha: string; deslocamento: number } & (
  | { tipo: 'video' | 'audio'; clipe: Clipe }
  | { tipo: 'texto'; cartela: Cartela }
);

/** What a film says to the quick screen's fields of the same names. An empty one is left to the person. */
export type DitoPeloFilme = Pick<Projeto, 'nome' | 'formato' | 'resolucao'> & { gancho: string };

/**
 * What was chosen for all captions of a film, by the ids of a caption model and a font. Its first ones get both, and "Aplicar a
 * todas" gives what came last.
 */
export type ParaAsLegendas = { modelo?: string; fonte?: string; ultima: 'modelo' | 'fonte' };

type App = {
  /** Changed inside `mudar`, a burst or a gesture; replaced only by `trocarProjeto`. */
  projeto: Projeto;
  /** Counts the projects that were put in place: a late answer belongs to the one that asked. */
  abertura: number;
  /** Empty while the project has no file. */
  arquivoProjeto: string;
  /** The project's text as last saved or read; empty while it never was. */
  salvoNoDisco: string;
  catalogo: RespostaCatalogo | null;
  config: { [Campo in keyof Config]?: unknown };
  /** The folder that the library shows, and what it holds. */
  dir: string;
  itens: (ItemPasta | ItemMidia)[];
  /** What was imported; absent until the engine's input folder has been read. */
  entradaItens?: ItemMidia[];
  /** The path of the card that is being dragged out of the library. */
  arrastando?: string;
  /** The quick screen's files, in the order of choosing. */
  escolhidos: string[];
  receita: string;
  /** Since the quick screen's fields are about the open film: what that film said of itself when they were last painted. */
  vistoNoRapido?: DitoPeloFilme;
  /** From the quick screen's click until its export has started. */
  preparandoRapido?: boolean;
  modo: Modo;
  abaEsq: string;
  abaDir: AbaDir;
  /** The property that the keys' graph shows, once the person has chosen one. */
  campoChave?: Campo;
  midiaVista: 'pastas' | 'projeto';
  midiaBusca: string;
  /** Forgotten when the search text changes. */
  achadosFala?: BuscaNaFala;
  /** By the path of the file, for as long as the page is open. */
  transcricoes: Record<string, Pick<FalaOuvida, 'palavras' | 'comVoz' | 'idioma'>>;
  selecao: Selecao | null;
  selecaoMultipla: Selecao[];
  /** Whether a hand, or the film that played, has taken the needle off what is selected. */
  agulhaSaiu?: boolean;
  /** Set by `selecionarNaLista`, until something else is selected or a tab is opened. */
  escolhidaNaLista?: boolean;
  /** The seconds of a sound's file at which the music beats, as "Batidas" found them last. */
  batidas?: { caminho: string; tempos: number[] };
  /** The id of the text track whose card was chosen last, or whose list was opened. */
  trilhaDasLegendas?: string;
  /** Its captions tell how others look. This is for when there are none. */
  paraAsLegendas?: ParaAsLegendas;
  /** Oldest first. */
  desfazer: Passo[];
  refazer: Passo[];
  /** Whether trimming and removing close the gap. */
  ripple: boolean;
  areaTransferencia: Copiado[] | null;
  /** What "Colar em todos" pastes. */
  corCopiada?: Cores;
  /** Where exports go while the page is open; without it, among the deliveries. */
  pastaSaida?: string;
  /** Whether this machine can measure faces and make masks, and why it can't; absent until first asked. */
  rostoDisponivel?: boolean;
  recorteDisponivel?: boolean;
  recorteMotivo?: string;
  /** The task of the newest export under way. */
  renderEmAndamento: string | null;
};

/** The recipe that the quick screen marks before anybody clicks. */
export const RECEITA_INICIAL = 'viral';

export const APP: App = {
  projeto: copiar(PROJETO_PADRAO),
  abertura: 0,
  arquivoProjeto: '',
  salvoNoDisco: '',
  catalogo: null,
  config: { idioma: 'pt' },
  dir: '',
  itens: [],
  escolhidos: [],
  receita: RECEITA_INICIAL,
  modo: 'estudio',
  abaEsq: 'midia',
  abaDir: 'clipe',
  midiaVista: 'pastas',
  midiaBusca: '',
  transcricoes: {},
  selecao: null,
  selecaoMultipla: [],
  desfazer: [],
  refazer: [],
  ripple: true,
  areaTransferencia: null,
  renderEmAndamento: null,
};

/** The editor never opens without one. */
export function catalogo(): RespostaCatalogo {
  if (!APP.catalogo) throw new Error('O catálogo do motor ainda não chegou.');
  return APP.catalogo;
}
