// Waiting for the layout: an element that has just been shown still measures zero.

/** Two frames on, when size observers have told the canvases how large they are. */
export function depoisDeMedir(acao: () => void): void {
  requestAnimationFrame(() => requestAnimationFrame(acao));
}
