// Ties the work of a route to the client that waits for it.

import type { ServerResponse } from 'node:http';

/** Fires when the client leaves: nobody waits for the work any more, and the next one may need the machine. */
export function ateSair(resposta: ServerResponse): AbortSignal {
  const saida = new AbortController();
  resposta.on('close', () => saida.abort());
  return saida.signal;
}
