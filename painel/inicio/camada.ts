// The layer that the home screen stands on: showing it, leaving it, and what stops meanwhile in the editor.

import { cobrirEditor, descobrirEditor, mostrarEditor } from '../app/cobertura.ts';
import { apararSegundoClique } from '../app/dialogo.ts';
import { VISTAS } from '../app/vistas.ts';
import { el } from '../kit/el.ts';
import { devolverFoco, guardarFoco } from '../kit/foco.ts';
import { parar } from '../previa.ts';
import { INICIO } from './estado.ts';

export type Camada = Record<'raiz' | 'lado' | 'corpo', HTMLElement>;

let montada: Camada | undefined;

/** Built at its first use; after that it is only hidden and shown. */
export function camada(): Camada {
  montada ??= montar();
  return montada;
}

export function aberta(): boolean {
  return montada !== undefined && !montada.raiz.hidden;
}

export function mostrar(): void {
  if (aberta()) return;
  // What floats would lie above, and gives the focus back as it closes.
  VISTAS.fecharFlutuantes();
  mostrarEditor();
  parar();
  INICIO.ultimoFoco = guardarFoco();
  camada().raiz.hidden = false;
  cobrirEditor(fechar, { modal: true });
}

export function fechar(): void {
  if (!aberta()) return;
  camada().raiz.hidden = true;
  descobrirEditor();
  const { ultimoFoco } = INICIO;
  INICIO.ultimoFoco = null;
  if (ultimoFoco?.alvo.isConnected) devolverFoco(ultimoFoco);
}

/** For a click that leads away: the screen closes first, and the second half of a double click hits nothing. */
export function sairPara(acao?: () => unknown): (clique: MouseEvent) => void {
  return (clique) => {
    fechar();
    apararSegundoClique(clique);
    acao?.();
  };
}

function montar(): Camada {
  const lado = el('nav', { class: 'ini-lado' });
  const corpo = el('main', { class: 'ini-corpo' });
  // A press beside the controls keeps the focus, and with it the keys, on the screen.
  const atributos = { id: 'inicio', class: 'claro', role: 'dialog', 'aria-modal': true, tabindex: -1 };
  const raiz = el('div', { ...atributos, translate: 'no', hidden: true }, lado, corpo);
  document.body.append(raiz);
  return { raiz, lado, corpo };
}
