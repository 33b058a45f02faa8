// What a drag or a change of speed leaves lying over each other on the open project's tracks.

import { ajustarCrossfades } from '../../comum/crossfades.ts';
import { APP } from '../app/estado.ts';

export function ajustarTodosCrossfades(): void {
  for (const trilha of APP.projeto.trilhas) ajustarCrossfades(trilha);
}
