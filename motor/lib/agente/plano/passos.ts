// What a plan is made of, and which tools may be its steps.

import type { Registro } from '../../../../comum/registro.ts';

export type Planavel = (typeof PLANAVEIS)[number];

export type Passo = {
  ferramenta: Planavel;
  /** As in a direct call of the tool. The executor fills in the project. */
  args: Registro;
  /** Why the step exists. A comment: it takes no part in the plan's identity. */
  razao: string;
};

/** The optional members are the planner's notes, which nothing checks. */
export type Plano = {
  objetivo: string;
  receita?: unknown;
  projeto?: unknown;
  passos: Passo[];
  decisoes?: unknown;
  medidas?: unknown;
};

export const MAX_PASSOS = 80;

export const PLANAVEIS = [
  'criar_projeto',
  'nova_trilha',
  'importar',
  'ajustar_clipe',
  'cortar_clipe',
  'remover_clipe',
  'cor_clipe',
  'chaves_clipe',
  'rampa_clipe',
  'adicionar_texto',
  'legendar',
  'importar_srt',
  'cortar_pausas',
  'audio_clipe',
  'seguir_rosto',
  'exportar_srt',
  'criar_capa',
  'upscale',
  'renderizar',
] as const;

/** These write files outside the project, which no rollback takes back: they come after all other steps. */
export const EFEITO_EXTERNO: readonly Planavel[] = ['renderizar', 'upscale', 'criar_capa', 'exportar_srt'];

export function ehExterno({ ferramenta }: Passo): boolean {
  return EFEITO_EXTERNO.includes(ferramenta);
}

/** The plan's own step records of one tool, in plan order. */
export function passosDe({ passos }: Plano, ferramenta: Planavel): Passo[] {
  return passos.filter((passo) => passo.ferramenta === ferramenta);
}
