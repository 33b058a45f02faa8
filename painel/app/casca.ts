// The page's side of the desktop app: room for the window's own controls, the commands of its menu, and
// the way back to the open project after a reload.

import type { ComandoDeMenu, Ponte } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { ehCampoDeTexto } from './alvo-da-tecla.ts';
import { aviso } from './aviso.ts';
import { editorCoberto } from './cobertura.ts';
import { dialogoAberto } from './dialogo.ts';
import { APP } from './estado.ts';
import { executarAVista, funcaoLigadaA } from './funcoes.ts';

declare global {
  interface Window {
    /** Absent in a browser. */
    QBAPP?: Ponte;
  }
}

/**
 * macOS gives the menu every key that the page leaves to a text field or a dialog, and the field undoes
 * only when it is told to.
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

/** The shell loads a crashed page again by its address, which must then name the project that was open. */
export function lembrarProjetoAberto(): void {
  if (!window.QBAPP?.noAplicativo) return;
  const projeto = APP.arquivoProjeto;
  // All of it in the fragment: an entry's state doesn't outlive a crash.
  const fragmento = `#${new URLSearchParams({ modo: 'estudio', ...(projeto && { projeto, retomar: '1' }) })}`;
  if (location.hash !== fragmento) history.replaceState(null, '', fragmento);
}

function atender(comando: ComandoDeMenu): void {
  const doCampo = ehCampoDeTexto(document.activeElement) ? NO_CAMPO.get(comando) : undefined;
  if (!doCampo && (dialogoAberto() || editorCoberto()) && NO_CAMPO.has(comando)) return;
  const funcao = funcaoLigadaA(`menu:${comando}`);
  try {
    if (doCampo) doCampo();
    else if (funcao) executarAVista(funcao);
  } catch (erro) {
    aviso(mensagemDe(erro), 'erro');
  }
}
