// The tools that make captions from speech, and read and write SRT files. Each card that they make names its
// source, so that a repeated call finds it and leaves the person's own cards alone.

import { legendar } from './legendas/legendar.ts';
import { exportarSrt, importarSrt } from './legendas/srt.ts';

export { IDIOMA_DA_FALA, MODELO_DE_FALA } from './legendas/legendar.ts';
export { caminhoSrt, SemCartelas } from './legendas/srt.ts';
export { trocarLegendas } from './legendas/trocar.ts';
export { exportarSrt, importarSrt, legendar };

export const FERRAMENTAS = [legendar, exportarSrt, importarSrt];
