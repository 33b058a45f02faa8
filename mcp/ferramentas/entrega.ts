// The tools that write and measure films: render, upscale, background removal and the delivery check.

import type { Ferramenta } from '../ferramenta.ts';

export const FERRAMENTAS: readonly Ferramenta[] = [];
