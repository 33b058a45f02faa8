// What the shell knows at a moment. There is one of it for the process.

import type { Hospedeiro, Janela } from './hospedeiro.ts';
import type { Servidor } from './servidor.ts';

export type Casca = {
  readonly hospedeiro: Hospedeiro;
  /** The sites whose links open in the system's browser. */
  readonly dominios: readonly string[];
  servidor: Servidor | null;
  /** Null until the engine has said its port. */
  endereco: string | null;
  janela: Janela | null;
  /** The whole app was asked to quit, not just its window to close. */
  saindo: boolean;
  /** A project that waits for a window; empty for none. */
  pedidoPendente: string;
};

export function anotarErro({ hospedeiro }: Casca, ...partes: string[]): void {
  hospedeiro.escrever('stderr', `[app] ${partes.join(' ')}\n`);
}
