// A clip without its background, as FFmpeg's filters make it: from a mask file or from a key colour.

import { existsSync, statSync } from 'node:fs';
import type { Chroma, Clipe, Recorte } from '../../../comum/projeto.ts';
import { corFF, decimais } from '../programas/grafo.ts';

export * from '../../../comum/recorte.ts';

/** Whether the clip's mask lies on this computer; it may have been made on another one. */
export function recorteAtivo(clipe: Pick<Partial<Clipe>, 'recorte'>): boolean {
  const mascara = String(clipe.recorte?.mascara ?? '');
  // FFmpeg would wait for ever for a named pipe.
  return existsSync(mascara) && statSync(mascara).isFile();
}

/** Takes the key colour's shine off the subject; the filter knows only green and blue. */
export function filtroDespill(chroma: Chroma | null): string | null {
  if (!chroma?.despill) return null;
  const [r = 0, g = 0, b = 0] = (chroma.cor.match(/[0-9a-f]{2}/gi) ?? []).map((byte) =>
    Number.parseInt(byte, 16),
  );
  if (g > r && g > b) return 'despill=type=green';
  if (b > r && b > g) return 'despill=type=blue';
  return null;
}

/** The key as a grey picture, white where the picture stays: it then goes the way of a mask. */
export function filtroChroma({ cor, similaridade, suavidade }: Chroma): string {
  const chave = [
    `color=${corFF(cor, 'chroma.cor')}`,
    `similarity=${decimais(similaridade, 3, 'chroma.similaridade')}`,
    `blend=${decimais(suavidade, 3, 'chroma.suavidade')}`,
  ];
  return `format=yuva444p,chromakey=${chave.join(':')},alphaextract`;
}

/** What the person changed about a mask; `lado` is the output's smaller side in pixels. */
export function refinamentos(recorte: Recorte | null, lado = 1080): string[] {
  if (!recorte) return [];
  const { expandir, suavizar, inverter } = recorte;
  // Each pass moves the edge by one pixel, so a larger picture needs more of them.
  const passos = Math.abs(expandir) * Math.max(1, Math.round(lado / 540));
  return [
    ...Array<string>(passos).fill(expandir > 0 ? 'dilation' : 'erosion'),
    ...(suavizar > 0 ? [`gblur=sigma=${decimais((suavizar * lado) / 1080, 2)}`] : []),
    ...(inverter ? ['negate'] : []),
  ];
}
