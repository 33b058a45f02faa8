// The sizes that the person has given to the panels, kept from one start to the next.

import { ehRegistro } from '../../comum/registro.ts';
import { guardar, lerJsonGuardado } from './armazenamento.ts';

/** Whole pixels under a stable name; an absent name or 0 is the automatic size. */
export type Layout = Record<string, number>;

const CHAVE = 'quobrin.layout';
/** By the same names: the size that was last dragged, and how wide the window was. */
const ARRASTADAS = 'quobrin.layout.arrastadas';

export function lerLayout(): Layout {
  const lido = lerJsonGuardado(CHAVE);
  const layout: Layout = {};
  for (const [nome, px] of Object.entries(ehRegistro(lido) ? lido : {})) {
    if (typeof px === 'number' && px >= 0) layout[nome] = px;
  }
  return layout;
}

function guardarLayout(layout: Layout): void {
  guardar(CHAVE, JSON.stringify(layout));
}

/** Changes one size and keeps those of every other writer; null returns it to automatic. */
export function guardarMedida(nome: string, px: number | null): void {
  const layout = lerLayout();
  if (px === null) delete layout[nome];
  else layout[nome] = Math.round(px);
  guardarLayout(layout);
  guardar(ARRASTADAS, JSON.stringify({ ...lerArrastadas(), [nome]: [layout[nome], window.innerWidth] }));
}

/** Whether the person gave the panel this size in a window that was no wider than it is now. */
export function foiArrastada(nome: string, px: number): boolean {
  const [arrastada, janela] = emLista(lerArrastadas()[nome]);
  return arrastada === px && typeof janela === 'number' && janela <= window.innerWidth;
}

function lerArrastadas(): Record<string, unknown> {
  const lidas = lerJsonGuardado(ARRASTADAS);
  return ehRegistro(lidas) ? lidas : {};
}

const emLista = (valor: unknown): unknown[] => (Array.isArray(valor) ? valor : []);
