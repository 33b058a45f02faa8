// Turns a drawing into its file.

import { rename, rm } from 'node:fs/promises';
import { argumentosVideo } from '../codecs.ts';
import { rodar } from '../ff.ts';
import { EM_REC709, linha } from '../grafo.ts';
import { type Desenho, FPS, QUADROS } from './desenho.ts';

/** `destino` is written whole or not at all: a player may be waiting for it. */
export async function gerar(desenho: Desenho, destino: string): Promise<void> {
  const provisorio = `${destino}.${process.pid}.mp4`;
  try {
    await codificar(desenho, provisorio);
    await rename(provisorio, destino);
  } finally {
    await rm(provisorio, { force: true });
  }
}

async function codificar(desenho: Desenho, arquivo: string): Promise<void> {
  const { entradas, partes, input, deslocar } = await desenho.construir();
  const { args } = await argumentosVideo('h264', '720p', { bitrate: '300k' });
  const etiquetas = 'setparams=colorspace=bt709:color_primaries=bt709:color_trc=bt709:range=tv';
  const grafo = [EM_REC709, ...partes, linha(['fim'], ['format=yuv420p', etiquetas], ['saida'])];
  const fim = await rodar(
    [
      // Handing such small pictures from thread to thread takes longer than painting them.
      ...['-y', '-v', 'error', '-filter_complex_threads', '1', ...entradas],
      ...['-filter_complex', grafo.join(';'), '-map', '[saida]', '-threads', '1'],
      ...(deslocar ? ['-ss', `${deslocar}`] : []),
      ...['-t', `${QUADROS / FPS}`, '-r', `${FPS}`, ...args, '-an', '-movflags', '+faststart'],
      ...['-f', 'mp4', arquivo],
    ],
    { timeout: 60_000, killSignal: 'SIGKILL', ...(input && { input }) },
  );
  if (fim.status === 0 && !fim.error) return;
  const linhas = fim.stderr.trim().split('\n').slice(-3).join(' | ');
  throw new Error(`ffmpeg falhou: ${linhas || fim.error?.message || fim.signal}`);
}
