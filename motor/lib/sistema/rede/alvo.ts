// Reads off the arguments of a socket's `connect` whether the connection leaves this machine.

import { ehRegistro } from '../../../../comum/registro.ts';

export type Alvo = { destino: string; porta: number | string | null };

/** Null for this machine and for file sockets. */
export function alvoExterno([primeiro, segundo]: readonly unknown[]): Alvo | null {
  // `net.connect`, and with it `fetch`, hands its arguments on as one list.
  const alvo = Array.isArray(primeiro) ? primeiro[0] : primeiro;
  if (ehRegistro(alvo)) return externo(alvo.host, alvo.port);
  return ehPorta(alvo) ? externo(segundo, alvo) : null;
}

/** The names and addresses by which a connection stays here; no host at all means a file socket. */
export function ehLocal(host: string): boolean {
  // Digits only: "127.exemplo.com" may be anywhere.
  return /^(?:|localhost|::1|0\.0\.0\.0|127\.[\d.]*)$/i.test(host);
}

function externo(host: unknown, porta: unknown): Alvo | null {
  if (typeof host !== 'string' || ehLocal(host)) return null;
  return { destino: host, porta: typeof porta === 'number' || typeof porta === 'string' ? porta : null };
}

/** As Node decides it: a text that reads as a number is a port, any other the path of a file socket. */
function ehPorta(alvo: unknown): alvo is number | string {
  return typeof alvo === 'number' || (typeof alvo === 'string' && Number(alvo) >= 0);
}
