// What an agent is told of a clip whose keyframes move the picture.

import { movem } from '../../comum/chaves.ts';
import type { Clipe } from '../../motor/lib/filme/projeto.ts';

export function avisoDasChaves({ chaves, movimento }: Clipe): string | undefined {
  return movimento && movimento !== 'nenhum' && movem(chaves)
    ? `o clipe tem chaves que movem a imagem, e elas mandam no lugar do movimento pronto (${movimento})`
    : undefined;
}
