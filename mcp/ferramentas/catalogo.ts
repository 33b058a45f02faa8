// The tools that show what the engine offers, and open the editor.

import type { Ferramenta } from '../ferramenta.ts';

export const FERRAMENTAS: readonly Ferramenta[] = [];
