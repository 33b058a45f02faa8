// The preview's colour on the GPU: the frame under the needle with its grade, its LUTs, the mix of a
// transition and a cut-out layer, in one draw.

import { CamadaDeCor } from './gl/camada.ts';
import { CORES_PADRAO, LOOK_NO_PREVIEW } from './gl/valores.ts';

export type { Lugar, Palco } from './gl/camada.ts';
export type { Cima } from './gl/cima.ts';
export * from './gl/valores.ts';
export { CamadaDeCor };

/** Draws the clip on show. */
export const QGL = Object.assign(new CamadaDeCor(), { CORES_PADRAO, LOOK_NO_PREVIEW });
