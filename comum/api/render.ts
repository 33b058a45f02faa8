// Exporting a project.

import type { RespostaErro } from '../api.ts';
import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDoRender = {
  'POST /api/render': { corpo: PedidoRender; resposta: RespostaNovaTarefa<ResultadoDoRender> };
  /** The file that this request would write, before any number is added to its name. Starts nothing. */
  'POST /api/saida-prevista': { corpo: PedidoRender; resposta: RespostaSaidaPrevista };
  'GET /api/pastas-saida': { resposta: { pastas: PastaDeSaida[] } };
};

export type PedidoRender = {
  /** Its `saida` is a path, or the name of a file among the deliveries; without one it is called like the project. */
  projeto: object;
  /** One film for each; absent is the project's own. */
  formatos?: string[];
  /** A destination preset; absent or "maxima" keeps the project's settings. */
  destino?: string;
  /** Absent is the person's setting. */
  cartelaFinal?: boolean;
  /** Seconds of all films together, without the end card: what the progress is measured by. */
  duracaoAlvo?: number;
  /**
   * The only files that it may replace. When it meets another, its films take the next free name, such as
   * "aula (2).mp4". Absent, it replaces any.
   */
  substituir?: string[];
};

/** Of several films the last one. */
export type RespostaSaidaPrevista = { arquivo: string; existe: boolean };

export type PastaDeSaida = { nome: string; caminho: string };

/** With 409: the task that is writing the same file. */
export type RespostaRenderOcupado = RespostaErro & { tarefa: string };

/** What `/api/tarefa` tells of an export beside what every task tells. */
export type ResultadoDoRender = {
  duracaoAlvo: number;
  formatos: string[];
  cartelaFinal: boolean;
  /** The file really written; of several the last one. Until then the path asked for. */
  saida: string;
  /** Bytes. */
  tamanho: number;
  /** How long the export took, with one decimal. */
  segundos: string;
  /** Absent for a film that lacks nothing. */
  ressalvas?: Ressalva[];
  /** Only of a failed export, when the engine has a sentence for the person: what is wrong, and the way out. */
  recusa?: string;
};

/**
 * What a finished film lacks because of a damaged or exchanged file, or what nobody has seen of it: a sentence with places
 * for its values.
 */
export type Ressalva = { frase: string; valores: Readonly<Record<string, string>> };
