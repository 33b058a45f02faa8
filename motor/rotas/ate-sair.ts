// Ties the work of a route to the client that waits for it.

import type { ServerResponse } from 'node:http';

/** Fires when the client leaves: nobody waits for the work any more, and the next one may need the machine. */
export function ateSair(resposta: ServerResponse): AbortSignal {
  const saida = new AbortController();
  resposta.on('close', () => saida.abort());
  return saida.signal;
}

/**
 * For a start that opens a device or a port: only the answer carries the id that ends it. So it is cancelled
 * when the client has left meanwhile, as a page does that is reloaded.
 */
export async function cancelarSeSaiu<Aberto extends { id: string }>(
  resposta: ServerResponse,
  inicio: Promise<Aberto>,
  cancelar: (id: string) => Promise<unknown>,
): Promise<Aberto> {
  const aberto = await inicio;
  if (resposta.destroyed) await cancelar(aberto.id);
  return aberto;
}
