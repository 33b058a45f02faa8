// What Escape closes: all that floats over the page, at once.

import { fecharDialogo } from './dialogo.ts';

/** True when anything was open. */
export function fecharFlutuantes(): boolean {
  const fechados = [fecharDialogo()];
  return fechados.includes(true);
}
