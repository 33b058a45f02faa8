// The person's saved projects.

import type { RespostaOk } from '../api.ts';
import type { Projeto } from '../projeto/tipos.ts';

export type RotasDosProjetos = {
  'GET /api/projetos': { resposta: RespostaProjetos };
  'GET /api/projeto': { query: { arquivo: string }; resposta: RespostaProjeto };
  'POST /api/projeto': { corpo: PedidoSalvarProjeto; resposta: RespostaProjetoSalvo };
  'GET /api/projeto/versao': { query: { arquivo: string }; resposta: RespostaVersaoDoProjeto };
};

/** What the card of a saved project shows. */
export type ResumoDeProjeto = {
  formato: string | null;
  /** Seconds, without the effect of speed ramps. */
  duracao: number;
  clipes: number;
  /** The media file whose picture stands for the project. */
  capa: string | null;
};

/** The summary is missing when the file can't be read. */
export type ProjetoSalvo = Partial<ResumoDeProjeto> & {
  nome: string;
  arquivo: string;
  /** Of the last change, in milliseconds since 1970. */
  quando: number;
  /** A template: opened, it becomes a new project. */
  modelo: boolean;
  /** Opened outside the projects folder, where its name is free. */
  deFora?: true;
};

/** The last changed first. */
export type RespostaProjetos = { projetos: ProjetoSalvo[] };

/** `arquivo` is the path under which the project is listed; `versao` stands for the file's content as it was read. */
export type RespostaProjeto = { arquivo: string; projeto: Projeto; versao: string };

/** To be saved under `arquivo` when that may be written, else under the name. */
export type PedidoSalvarProjeto = {
  nome?: string;
  arquivo?: string | undefined;
  projeto?: object;
  /** The file that held the film until the person called it otherwise, when it now gets one of its own. */
  veioDe?: string | undefined;
  /** The version that may be replaced, or null for no file. Anything else on disk is answered with 409. */
  versao?: string | null;
};

/** Where the project was saved: not always where it was asked for. A request with a version gets the new one. */
export type RespostaProjetoSalvo = RespostaOk & { arquivo: string; versao?: string };

/** Changes with every change of the file. */
export type RespostaVersaoDoProjeto = { mtime: number };
