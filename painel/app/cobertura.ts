// What covers the editor: the home screen, or the picture of an export under way. What was done to the project
// behind it would not be seen, so a command uncovers the editor first.

import { elemento } from '../elementos.ts';

/**
 * Behind a modal one the editor can't be reached, and its keys do nothing. Any other leaves the top bar in sight
 * and in use.
 */
type Cobertura = { sair: () => void; modal: boolean };

const EDITOR = ['topo', 'corpo', 'pe'] as const;

let cobertura: Cobertura | null = null;

/** `sair` takes the covering screen away, and so calls `descobrirEditor`. */
export function cobrirEditor(sair: () => void, { modal }: Pick<Cobertura, 'modal'>): void {
  definir({ sair, modal });
}

export function descobrirEditor(): void {
  definir(null);
}

/** By a modal screen. */
export function editorCoberto(): boolean {
  return cobertura?.modal === true;
}

export function mostrarEditor(): void {
  cobertura?.sair();
}

function definir(nova: Cobertura | null): void {
  cobertura = nova;
  // Whoever goes on by keyboard would otherwise walk through all that can't be seen.
  for (const id of EDITOR) elemento(id).inert = editorCoberto() || (nova !== null && id !== 'topo');
}
