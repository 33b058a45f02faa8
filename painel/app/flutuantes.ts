// What Escape closes: all that floats over the page, at once.

import { sairDaTelaCheia } from '../previa/palco.ts';
import { fecharDialogo } from './dialogo.ts';

/** True when anything was open. */
export function fecharFlutuantes(): boolean {
  const fechados = [sairDaTelaCheia(), fecharDialogo()];
  return fechados.includes(true);
}
