// What Escape closes: all that floats over the page, at once.

import { fecharMenu } from '../cromo/menu.ts';
import { sairDaTelaCheia } from '../previa/palco.ts';
import { fecharDialogo } from './dialogo.ts';

/** True when anything was open. */
export function fecharFlutuantes(): boolean {
  const fechados = [sairDaTelaCheia(), fecharMenu(), fecharDialogo()];
  return fechados.includes(true);
}
