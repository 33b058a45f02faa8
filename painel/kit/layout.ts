// The sizes that the person has given to the panels, kept from one start to the next.

import { ehRegistro } from '../../comum/registro.ts';
import { guardar, lerJsonGuardado } from './armazenamento.ts';

/** Whole pixels under a stable name; an absent name or 0 is the automatic size. */
export type Layout = Record<string, number>;

const CHAVE = 'quobrin.layout';

export function lerLayout(): Layout {
  const lido = lerJsonGuardado(CHAVE);
  const layout: Layout = {};
  for (const [nome, px] of Object.entries(ehRegistro(lido) ? lido : {})) {
    if (typeof px === 'number' && px >= 0) layout[nome] = px;
  }
  return layout;
}

export function guardarLayout(layout: Layout): void {
  guardar(CHAVE, JSON.stringify(layout));
}

/** Changes one size and keeps those of every other writer; null returns it to automatic. */
export function guardarMedida(nome: string, px: number | null): void {
  const layout = lerLayout();
  if (px === null) delete layout[nome];
  else layout[nome] = Math.round(px);
  guardarLayout(layout);
}
