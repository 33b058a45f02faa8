// Turns a drawing into a film.

import { argumentosVideo } from '../../programas/codecs.ts';
import { EM_REC709, linha } from '../../programas/grafo.ts';
import { type Desenho, FPS, QUADROS } from './desenho.ts';
import { exigirFfmpeg } from './ffmpeg.ts';

/**
 * `-y` overwrites whatever is at `arquivo`, and the format is named outright, so the file's ending
 * doesn't matter.
 */
export async function gerar(desenho: Desenho, arquivo: string): Promise<void> {
  const { entradas, partes, input, deslocar } = await desenho.construir();
  const { args } = await argumentosVideo('h264', '720p', { bitrate: '300k' });
  const etiquetas = 'setparams=colorspace=bt709:color_primaries=bt709:color_trc=bt709:range=tv';
  // Each drawing must end in `fim`, which this last line picks up. `setparams` only labels the
  // colours and converts nothing.
  const grafo = [EM_REC709, ...partes, linha(['fim'], ['format=yuv420p', etiquetas], ['saida'])];
  // `-ss` follows the inputs and so cuts the output: captions lose their first second, then 30 /
  // 25 = 1.2 seconds are kept.
  await exigirFfmpeg(
    [
      // Handing such small pictures from thread to thread takes longer than painting them.
      ...['-y', '-v', 'error', '-filter_complex_threads', '1', ...entradas],
      ...['-filter_complex', grafo.join(';'), '-map', '[saida]', '-threads', '1'],
      ...(deslocar ? ['-ss', `${deslocar}`] : []),
      ...['-t', `${QUADROS / FPS}`, '-r', `${FPS}`, ...args, '-an', '-movflags', '+faststart'],
      ...['-f', 'mp4', arquivo],
    ],
    input,
  );
}
