// What Escape closes: all that floats over the page, at once.

import { fecharDialogo } from '../app/dialogo.ts';
import { fecharMenu } from '../controles/menu.ts';
import { fecharPaleta } from '../paleta.ts';
import { sairDaTelaCheia } from '../previa/palco.ts';

/** True when anything was open. */
export function fecharFlutuantes(): boolean {
  const fechados = [sairDaTelaCheia(), fecharMenu(), fecharDialogo(), fecharPaleta()];
  return fechados.includes(true);
}
