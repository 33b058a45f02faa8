// A clip without its background, as FFmpeg's filters make it: from a mask file or from a key colour.

import { existsSync, statSync } from 'node:fs';
import type { Chroma, Clipe, Recorte } from '../../../comum/projeto.ts';
import { corFF, decimais } from '../programas/grafo.ts';
import { arquivoDeCache } from '../sistema/cache.ts';
import { caminhoParaFiltro } from '../sistema/plataforma.ts';

export * from '../../../comum/recorte.ts';

/** Whether the clip's mask lies on this computer; it may have been made on another one. */
export function recorteAtivo(clipe: Pick<Partial<Clipe>, 'recorte'>): boolean {
  const mascara = String(clipe.recorte?.mascara ?? '');
  // FFmpeg would wait for ever for a named pipe.
  return existsSync(mascara) && statSync(mascara).isFile();
}

/** Takes the key colour's shine off the subject, for green and blue keys. */
export async function filtroDespill(chroma: Chroma | null): Promise<string | null> {
  if (!chroma?.despill) return null;
  const [r = 0, g = 0, b = 0] = (chroma.cor.match(/[0-9a-f]{2}/gi) ?? []).map((byte) =>
    Number.parseInt(byte, 16),
  );
  const canal = g > r && g > b ? 1 : b > r && b > g ? 2 : null;
  if (canal === null) return null;
  const tabela = await arquivoDeCache(`qb-reflexo-${canal}.cube`, () => semExcesso(canal));
  return `lut3d=file=${caminhoParaFiltro(tabela)}:interp=tetrahedral`;
}

/**
 * Holds one channel down to the larger of the other two: gold stays gold, of which the mean would make copper. The
 * corners are enough, since `tetrahedral` divides the cube just where the channels change their order.
 */
function semExcesso(canal: number): string {
  const cantos = Array.from({ length: 8 }, (_, n) => {
    // Red changes first.
    const cor = [n & 1, (n >> 1) & 1, n >> 2];
    cor[canal] = Math.min(cor[canal]!, Math.max(...cor.filter((_valor, outro) => outro !== canal)));
    return cor.join(' ');
  });
  return `LUT_3D_SIZE 2\n${cantos.join('\n')}\n`;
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
