// A film as tiny grey pictures, which is enough to see a flash, a black frame or a movement, and keeps a long
// film small in memory.

import { ffBinario } from './medir.ts';

export type LeituraEmCinza = {
  /** Pixels of the square that each frame becomes. */
  lado: number;
  /** Frames a second, counted from the first frame. Without it: the file's own, none added or dropped. */
  taxa?: number;
  /** Seconds to read; the whole file without it. */
  limite?: number;
};

export async function lerVideoCinza(
  arquivo: string,
  { lado, taxa, limite }: LeituraEmCinza,
): Promise<Uint8Array[]> {
  const reduzir = `scale=${lado}:${lado}:flags=area,format=gray`;
  // The frames are repeated after they are reduced: the other order scales each of them dozens of times.
  const filtros = taxa ? `${reduzir},setpts=PTS-STARTPTS,fps=${taxa}` : reduzir;
  const saida = ['-an', '-vf', filtros, '-fps_mode', 'passthrough', '-f', 'rawvideo'];
  const bytes = await ffBinario(arquivo, saida, limite);
  const area = lado * lado;
  return Array.from({ length: Math.floor(bytes.length / area) }, (_, i) =>
    bytes.subarray(i * area, (i + 1) * area),
  );
}

export function brilho(quadro: Uint8Array): number {
  return quadro.reduce((soma, nivel) => soma + nivel, 0) / quadro.length;
}

/** The mean absolute difference of each frame, from the second on, to the frame before it. */
export function mudancas(quadros: readonly Uint8Array[]): number[] {
  return quadros.slice(1).map((quadro, i) => {
    const anterior = quadros[i]!;
    return quadro.reduce((soma, nivel, k) => soma + Math.abs(nivel - anterior[k]!), 0) / quadro.length;
  });
}
