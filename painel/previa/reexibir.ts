// Sources, frames and colour tables arrive after the preview has shown its moment without them. The parts
// that wait for them ask here to have it shown again: they can't import `mostrar.ts`, which imports them.

let mostrar: (() => void) | undefined;

/** Once, at start-up. */
export function definirReexibicao(mostrarDeNovo: () => void): void {
  mostrar = mostrarDeNovo;
}

export function reexibir(): void {
  mostrar?.();
}

/**
 * For an element that has loaded or sought. It may say so a moment before the GPU can take the new frame, and the stage would
 * stay on the one before, even on that of another file.
 */
export function reexibirComQuadro({ currentTarget: video }: Event): void {
  if (video instanceof HTMLVideoElement) video.requestVideoFrameCallback?.(reexibir);
  reexibir();
}
