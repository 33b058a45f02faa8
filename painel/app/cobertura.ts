// A screen that covers the whole editor, such as the home screen. What was done to the project behind it would
// not be seen, so keys stay away from the editor, and a command that is asked for by name uncovers it first.

import { elemento } from '../elementos.ts';

const EDITOR = ['topo', 'corpo', 'pe'] as const;

let sair: (() => void) | null = null;

/** `aoMostrarEditor` takes the covering screen away, and so calls `descobrirEditor`. */
export function cobrirEditor(aoMostrarEditor: () => void): void {
  sair = aoMostrarEditor;
  for (const id of EDITOR) elemento(id).inert = true;
}

export function descobrirEditor(): void {
  sair = null;
  for (const id of EDITOR) elemento(id).inert = false;
}

export function editorCoberto(): boolean {
  return sair !== null;
}

export function mostrarEditor(): void {
  sair?.();
}
