// The person's skills: editing criteria written as text, which the Director follows.

import type { RespostaOk } from '../api.ts';
import type { Importado } from './bibliotecas.ts';

export type RotasDasSkills = {
  'GET /api/skills': { resposta: RespostaSkills };
  'POST /api/skills/importar': {
    corpo: { caminho: string };
    resposta: RespostaOk & { relatorio: RelatorioDeImportacao; skills: Skill[] };
  };
  'POST /api/skills/ativar': {
    corpo: { id: string; ativa: boolean };
    resposta: RespostaOk & { skill: Skill; skills: Skill[] };
  };
  'POST /api/skills/remover': { corpo: { id: string }; resposta: RespostaOk & { skills: Skill[] } };
};

export type Skill = {
  id: string;
  nome: string;
  /** The name of the file that was imported. */
  origem: string;
  /** Bytes of text. */
  tamanho: number;
  arquivos: number;
  ativa: boolean;
  /** Of the first import, in ISO 8601. */
  importadaEm: string;
};

export type RespostaSkills = {
  /** In the order of their import. */
  skills: Skill[];
  /** Where their texts lie. */
  pasta: string;
  /** The most characters of skills that the Director takes. */
  teto: number;
  /** What it gets of the ones that are switched on; `total` counts the characters before the cut. */
  diretor: { total: number; cortado: boolean; teto: number; ligadas: number };
};

/** What became of each file of an import. Templates, LUTs and fonts go to libraries of their own. */
export type RelatorioDeImportacao = {
  skills: Skill[];
  modelos: ModeloImportado[];
  luts: Importado[];
  fontes: Importado[];
  ignorados: NaoImportado[];
  erros: NaoImportado[];
};

export type ModeloImportado = { nome: string; arquivo: string; origem: string };

export type NaoImportado = { arquivo: string; motivo: string };
