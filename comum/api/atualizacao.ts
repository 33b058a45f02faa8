// The installed version, the newer one that has been published, and its installation.

import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDaAtualizacao = {
  'GET /api/versao': { resposta: { versao: string } };
  'GET /api/atualizacao': { query: { idioma?: string; forcar?: 1 }; resposta: RespostaAtualizacao };
  'POST /api/atualizacao/instalar': { resposta: RespostaNovaTarefa<Instalacao> };
};

/** Without `nova` and `erro` when the feed was not consulted. */
export type RespostaAtualizacao = {
  /** Whether the automatic check is switched on. */
  ativado: boolean;
  atual: string;
  nova?: VersaoNova | null;
  /** Why the last check failed. The answer is no refusal for that: `atual` still holds. */
  erro?: string | null;
};

export type VersaoNova = {
  versao: string;
  data: unknown;
  rotulo: string | null;
  notas: string[];
  /** Whether there is an installer for this computer. */
  instalavel: boolean;
  tamanhoMB: number | null;
  paginaDownload: string;
};

export type Instalacao = {
  versao: string;
  etapa: 'baixando' | 'instalando';
  /** The script that swaps the app once it has quit. */
  arquivoRoteiro: string;
  /** Nothing closes the app by itself: the person has to. */
  semAplicativo?: true;
};
