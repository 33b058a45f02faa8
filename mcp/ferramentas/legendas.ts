// The tools that make captions from speech, and read and write SRT files.

import type { Ferramenta } from '../ferramenta.ts';

export const FERRAMENTAS: readonly Ferramenta[] = [];
