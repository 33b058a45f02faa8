// Which server the local planner asks, and whether it lies on this machine.

import { isIPv4 } from 'node:net';
import { numero } from '../../../../comum/numeros.ts';
import { escrito, registro } from '../../../../comum/registro.ts';
import { lerConfig } from '../../sistema/config.ts';

export type Servidor = {
  url: string;
  modelo: string;
  /** For the whole exchange, the reading of the answer included. */
  timeoutMs: number;
  /** Why it must not be contacted. */
  recusa?: string;
};

export const TIMEOUT_PADRAO_MS = 20_000;
const MAIOR_TIMEOUT_MS = 120_000;

/** The caller's value, else the environment's, else the settings'; null when that one names no address. */
export function configurar(explicito?: unknown): Servidor | null {
  const dado =
    (explicito ?? '') === ''
      ? process.env.QUOBRIN_PLANEJADOR_LOCAL || lerConfig().planejadorLocal
      : explicito;
  const campos = typeof dado === 'string' ? { url: dado } : registro(dado);
  const url = escrito(campos.url).replace(/\/+$/, '');
  if (!url) return null;
  const teto = numero(campos.timeoutMs);
  return {
    url,
    modelo: escrito(campos.modelo) || 'local',
    timeoutMs: teto > 0 ? Math.min(teto, MAIOR_TIMEOUT_MS) : TIMEOUT_PADRAO_MS,
    ...(!ehLoopback(url) && {
      recusa: `a URL do modelo (${url}) não é desta máquina (127.0.0.1/localhost/::1, http) — o planejador local não fala com servidor de fora; nada foi conectado`,
    }),
  };
}

/** Plain http to this machine. A name that only begins with "127." may be anywhere. */
export function ehLoopback(endereco: string): boolean {
  if (!URL.canParse(endereco)) return false;
  const { protocol, hostname } = new URL(endereco);
  const daqui =
    ['localhost', '[::1]'].includes(hostname) || (isIPv4(hostname) && hostname.startsWith('127.'));
  return protocol === 'http:' && daqui;
}
