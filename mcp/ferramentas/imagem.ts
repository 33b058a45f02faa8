// The tools that change how a clip looks and moves: speed ramps, colour, keyframes and face follow.

import type { Ferramenta } from '../ferramenta.ts';

export const FERRAMENTAS: readonly Ferramenta[] = [];
