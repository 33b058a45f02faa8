// The tools that suggest and draw covers.

import type { Ferramenta } from '../ferramenta.ts';

export const FERRAMENTAS: readonly Ferramenta[] = [];
