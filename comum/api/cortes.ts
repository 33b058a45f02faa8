// Where a file could be cut: at its pauses, scenes, false starts, best stretches and beats. Times are seconds
// of the media file, not of the timeline. None of these routes changes a project or writes a file.

import type { Trecho } from '../projeto/tempo.ts';
import type { PalavraCronometrada } from '../projeto/tipos.ts';
import type { PedidoTranscricao } from './fala.ts';
import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDosCortes = {
  /** Scenes are answered to the `modo` "cenas", pauses to any other request: `'clipes' in` tells them apart. */
  'POST /api/cortes': { corpo: PedidoPausas | PedidoCenas; resposta: PausasDoClipe | Cenas };
  'POST /api/cortes-virais': { corpo: PedidoVirais; resposta: RespostaNovaTarefa<AnaliseViral> };
  'POST /api/decupar': { corpo: PedidoDecupar; resposta: RespostaNovaTarefa<Decupagem> };
  'POST /api/decupar/trechos': { corpo: PedidoTrechosAprovados; resposta: TrechosQueFicam };
  /** `sens` is how far an attack must rise above its surroundings; 1.35 without it. */
  'GET /api/batidas': { query: { f: string; sens?: number }; resposta: ResultadoDeBatidas };
};

/** The part of its file that a clip uses: from the start without `de`, to the end without `ate`. */
export type ParteUsada = { de?: number | undefined; ate?: number | null | undefined };

/** `removido` is the seconds that lie outside the `trechos`. */
export type TrechosQueFicam = { trechos: Trecho[]; removido: number };

/** `perfil` is an id of the catalogue's `perfisCorte`; "pausas" without it. */
export type PedidoPausas = ParteUsada & { caminho: string; perfil?: string };

/** The `trechos` are those that carry sound. */
export type PausasDoArquivo = TrechosQueFicam & {
  /** Of the whole file. */
  duracao: number;
  /** The profile's name, not its id. */
  perfil: string;
  /** dBFS under which sound counted as silence. */
  limiar: number;
};

/** Limited to the part that the clip uses, with a copy of the clip for each stretch. */
export type PausasDoClipe<Clipe = { caminho: string }> = PausasDoArquivo & {
  clipes: (Omit<Clipe, keyof NovoAparo> & NovoAparo)[];
};

type NovoAparo = { entrada: number; saida: number; congelar: number };

/** `limiar` runs from 0 to 100; 12 without it. Under 8, a change of light counts as a new scene. */
export type PedidoCenas = { caminho: string; modo: 'cenas'; limiar?: number };

export type Cenas = {
  /** Every change of scene, also those that come too soon after another to start a stretch. */
  cortes: number[];
  trechos: Trecho[];
  /** Null for a file that can't be read. */
  duracao: number | null;
};

export type PedidoVirais = {
  caminho: string;
  idioma?: string;
  /** How long a cut may be, as the film plays it; from 12 to 45 seconds without them. */
  minDur?: number;
  maxDur?: number;
  /** One length for all cuts, to within 0.3 s, in place of `minDur` and `maxDur`. */
  duracao?: number;
  /** At most; 5 without it. */
  quantos?: number;
  /** What the film plays of the file: nothing else counts as said. All of it without them. */
  trechos?: TrechoTocado[] | undefined;
};

/** `dura` is its length in the film; without it, its own. */
export type TrechoTocado = Trecho & { dura?: number };

export type AnaliseViral = {
  /** The end of the last word. */
  duracao: number;
  /** In time order. */
  cortes: CorteViral[];
  /** Why there are no cuts. The two fields below are absent with it. */
  aviso?: string;
  sentencas?: number;
  /** Cuts that begin or end inside a sentence were considered too. */
  porPalavra?: true;
};

export type CorteViral = {
  de: number;
  ate: number;
  dur: number;
  /** From 0 to 100. */
  pontos: number;
  motivos: string[];
  /** The first 400 characters; `palavras` has all of it. */
  texto: string;
  palavras: PalavraDoCorte[];
};

export type PalavraDoCorte = PalavraCronometrada & {
  /** What was heard there, where the person has taught another writing. */
  ouvida?: string;
};

export type PedidoDecupar = PedidoPausas &
  Pick<PedidoTranscricao, 'idioma' | 'modelo' | 'filme'> & {
    /** The pieces that cuts have left of the take, from `de` to `ate`. */
    partes?: ParteUsada[] | undefined;
    /** Where others are heard whom other microphones have recorded meanwhile, in seconds of this file. */
    outros?: Trecho[];
  };

/** `duracao` is that of the file, `palavras` the number of words heard in it. */
export type Decupagem = {
  plano: PlanoDeCortes;
  duracao: number;
  de: number;
  ate: number | null;
  palavras: number;
};

export type PlanoDeCortes = {
  /** What could go, in time order. */
  itens: ItemDoPlano[];
  /** What would have been proposed, if it didn't hold a word that the meaning depends on. */
  bloqueados: TrechoBloqueado[];
  /** Seconds of the clip before and after all items are removed, and the difference. */
  antes: number;
  removido: number;
  depois: number;
};

export type TrechoDoPlano = {
  tipo: 'pausa' | 'falso-comeco' | 'muleta';
  de: number;
  ate: number;
  duracao: number;
  /** The words that would go; null for a pause. */
  evidencia: string | null;
  motivo: string;
};

export type ItemDoPlano = TrechoDoPlano & { id: string };

/** With the first three of those words. */
export type TrechoBloqueado = TrechoDoPlano & { protegidos: PalavraProtegida[] };

export type PalavraProtegida = { palavra: string; motivo: string };

/** `aprovados` holds the ids of the items that go. */
export type PedidoTrechosAprovados = ParteUsada & {
  partes?: ParteUsada[] | undefined;
  plano: Pick<PlanoDeCortes, 'itens'>;
  aprovados: string[];
  duracao: number;
};

export type ResultadoDeBatidas = {
  /** Ascending. */
  batidas: number[];
  bpm: number | null;
  /** How much the sound resembles itself some beats later, from 0 to 1. */
  periodicidade?: number;
  /** Why there are no beats. */
  motivo?: string;
};
