// The tools that learn and search: vocabulary, skills, beats and the speech index.

import type { Ferramenta } from '../ferramenta.ts';

export const FERRAMENTAS: readonly Ferramenta[] = [];
