// How a control of the inspector changes the project. Both ways refuse an item of a locked track and then
// return false, so that the control can show the stored value again.

import type { Clipe, Trilha } from '../../comum/projeto.ts';
import { mudar } from '../app/historico.ts';
import { type Rajada, rajada } from '../app/rajadas.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave } from '../i18n.ts';
import { acompanharEdicao, type ClipeEmFoco, type Precisa, quemMuda } from '../previa.ts';
import { desenhar } from '../timeline.ts';

/** The clip that a panel shows. What is set there goes to those, too, that change with it. */
export type ClipeAberto = ClipeEmFoco;

export const RAJADA_DA_LEGENDA: Rajada = { rotulo: chave('legenda'), espera: 500 };

/** For buttons, toggles and selects: one undo step. `trilha` is null for a setting of the whole project. */
export function emUmPasso(trilha: Trilha | null, rotulo: string, mudanca: () => void): boolean {
  if (trilha && recusarTrancada(trilha)) return false;
  mudar(rotulo, mudanca);
  return true;
}

/** `emUmPasso` for a setting of clips. */
export function emCadaClipe(
  aberto: ClipeAberto,
  precisa: Precisa,
  rotulo: string,
  mudanca: (clipe: Clipe) => void,
): boolean {
  return emUmPasso(aberto.trilha, rotulo, () => {
    for (const { clipe } of quemMuda(precisa, aberto)) mudanca(clipe);
  });
}

/**
 * For bars and fields: one change of a burst, shown at once on the timeline and in the preview. The inspector
 * is only rebuilt when the burst ends, so the control stays under the pointer.
 */
export function aoVivo(trilha: Trilha | null, qual: Rajada, mudanca: (primeira: boolean) => void): boolean {
  if (trilha && recusarTrancada(trilha)) return false;
  rajada(qual, mudanca);
  desenhar();
  acompanharEdicao();
  return true;
}

/** `aoVivo` for a value of clips. */
export function aoVivoEmCada(
  aberto: ClipeAberto,
  precisa: Precisa,
  qual: Rajada,
  mudanca: (clipe: Clipe) => void,
): boolean {
  return aoVivo(aberto.trilha, qual, () => {
    for (const { clipe } of quemMuda(precisa, aberto)) mudanca(clipe);
  });
}

/** One change of the caption list's burst. The list works on a locked track too. */
export function agendarMudanca(mudanca: (primeira: boolean) => void): boolean {
  return aoVivo(null, RAJADA_DA_LEGENDA, mudanca);
}
