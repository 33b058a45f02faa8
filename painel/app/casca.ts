// The page's side of the desktop app: room for the window's own controls, and the commands of its menu.

import type { ComandoDeMenu, Ponte } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { ehCampoDeTexto } from './alvo-da-tecla.ts';
import { aviso } from './aviso.ts';
import { funcaoLigadaA } from './funcoes.ts';

declare global {
  interface Window {
    /** Absent in a browser. */
    QBAPP?: Ponte;
  }
}

/**
 * macOS gives the menu every key that the page leaves to a text field, and the field undoes only when it
 * is told to.
 */
const NO_CAMPO = new Map<ComandoDeMenu, () => unknown>([
  ['desfazer', () => document.execCommand('undo')],
  ['refazer', () => document.execCommand('redo')],
  ['duplicar', () => {}],
]);

export function ligarCasca(): void {
  if (!window.QBAPP?.noAplicativo) return;
  document.documentElement.classList.add('no-app');
  window.QBAPP.aoComando(atender);
}

function atender(comando: ComandoDeMenu): void {
  const doCampo = ehCampoDeTexto(document.activeElement) ? NO_CAMPO.get(comando) : undefined;
  const acao = doCampo ?? funcaoLigadaA(`menu:${comando}`)?.executar;
  try {
    acao?.();
  } catch (erro) {
    aviso(mensagemDe(erro), 'erro');
  }
}
