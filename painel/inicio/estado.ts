// What the home screen remembers for as long as the page is open.

import type { ProjetoSalvo } from '../../comum/api.ts';
import type { FocoGuardado } from '../kit/foco.ts';

/** The list of projects, or the choice of where a new one goes. */
export type Passo = 'lista' | 'novo';

type Inicio = {
  passo: Passo;
  /** "recentes", or the id of the format whose projects are listed. */
  filtro: string;
  /** Counts among the destinations that are offered, not among all. */
  destino: number;
  /** As the engine last listed them. */
  projetos: ProjetoSalvo[];
  ultimoFoco: FocoGuardado | null;
};

export const INICIO: Inicio = {
  passo: 'lista',
  filtro: 'recentes',
  destino: 0,
  projetos: [],
  ultimoFoco: null,
};
