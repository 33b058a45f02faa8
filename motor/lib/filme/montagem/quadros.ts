// The filters that keep every stream of the picture on whole frames.

import { arredondar } from '../../../../comum/numeros.ts';
import { linha, tempo } from '../../programas/grafo.ts';

/**
 * The frame that is nearest to a time in whole milliseconds, as the film's length is told. A clip's end that was summed up may
 * miss the half of a frame by less, and one that was written doesn't: rounded apart, they left a black frame.
 */
export function quadroEm(segundos: number, fps: number): number {
  return Math.round(arredondar(arredondar(segundos, 3) * fps, 6));
}

export function contarQuadros(segundos: number, fps: number): number {
  return Math.max(1, quadroEm(segundos, fps));
}

/**
 * Brings a clip's picture to exactly `quadros` frames: its last one stands where it ends early. `cabeca`
 * frames are cut from its head; below 0, its first one stands as many longer.
 */
export function acertar({ quadros, cabeca }: { quadros: number; cabeca: number }, fps: number): string[] {
  return [
    // Before `setpts`, after which newer FFmpegs know no frame rate to go on with.
    'tpad=stop=-1:stop_mode=clone',
    ...(cabeca ? [`setpts=PTS-(${tempo(cabeca / fps)})/TB`] : []),
    `fps=${fps}:start_time=0`,
    `trim=end_frame=${quadros}`,
  ];
}

/** One stream after the other, and `depois` on the whole. */
export function emendar(
  rotulos: readonly string[],
  saida: string,
  fps: number,
  depois: readonly string[] = [],
): string {
  // `concat` gives a stream of a single frame no length.
  return linha(rotulos, [`concat=n=${rotulos.length}:v=1:a=0`, ...numerar(fps), ...depois], [saida]);
}

/** Gives the frames new times, one after the other from 0 on. */
export function numerar(fps: number): string[] {
  return [`settb=1/${fps}`, 'setpts=N', `fps=${fps}`];
}
