// The tools that find cuts and make them: pauses, decupage and viral stretches.

import type { Ferramenta } from '../ferramenta.ts';

export const FERRAMENTAS: readonly Ferramenta[] = [];
