// What the engine could not tell is asked for again, ever more seldom: its disk or its programs may only have been slow.

/** Milliseconds until the second request. Each one after it waits twice as long as the one before. */
const PRIMEIRA_ESPERA = 60_000;

/** Whoever has the disk back waits no longer than this. */
const MAIOR_ESPERA = 600_000;

/** How long each of them waits next. */
const esperas = new Map<string, number>();

/** `pedido` tells one request from another. */
export function pedirOutraVez(pedido: string, pedir: () => void): void {
  const espera = esperas.get(pedido) ?? PRIMEIRA_ESPERA;
  esperas.set(pedido, Math.min(2 * espera, MAIOR_ESPERA));
  setTimeout(pedir, espera);
}
