// The models behind the program's AI functions: what of them is on this machine. Those for captions can be
// downloaded here, and deleted again.

import type { RespostaOk } from '../api.ts';
import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDosModelosDeIa = {
  'GET /api/modelos-ia': { resposta: ModelosDeIa };
  /** 404 for an unknown id, else 409. A model that is on its way already answers with that download's task. */
  'POST /api/modelos-ia/baixar': { corpo: QualModelo; resposta: RespostaNovaTarefa & { jaBaixando?: true } };
  'POST /api/modelos-ia/pausar': { corpo: QualModelo; resposta: RespostaOk };
  'POST /api/modelos-ia/remover': { corpo: QualModelo; resposta: { liberadoMb: number } };
};

type QualModelo = { id: string };

/** A megabyte is a million bytes here. */
export type ModelosDeIa = {
  itens: ModeloDeIa[];
  usadosMb: number;
  /** On the disk that downloads go to; null when the system doesn't tell. */
  livreMb: number | null;
};

export type ModeloDeIa = {
  /** Of the function that the model serves. */
  id: string;
  funcao: string;
  modelo: string;
  /** "sistema" marks a model of the operating system; empty where it isn't known. */
  licenca: string;
  /** Measured when the model is here, else as published. */
  mb?: number;
  estado: EstadoDeModelo;
  /** Percent of a download. */
  progresso?: number;
  /** The running download. */
  tarefa?: string;
  removivel?: boolean;
  /** Why the function doesn't run here, and what to install. */
  motivo?: string;
  instalar?: string;
};

export type EstadoDeModelo =
  'baixando' | 'pronto' | 'baixar' | 'pausado' | 'sistema' | 'embutido' | 'ausente' | 'indisponivel';
