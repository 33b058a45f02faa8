// Stands in for a phone's browser, and for the networks of the computer that it looks for.

import { once } from 'node:events';
import type { IncomingMessage } from 'node:http';
import { request } from 'node:https';
import { syncBuiltinESMExports } from 'node:module';
import os from 'node:os';
import { text } from 'node:stream/consumers';
import type { SessaoDoCelular } from '../comum/api.ts';
import { esperar } from './esperar.ts';

export type Link = Pick<SessaoDoCelular, 'porta' | 'token'>;

/** From now on this process finds these addresses, whatever the machine is connected to. */
export function fingirRedes(...ips: string[]): void {
  const resto = { family: 'IPv4', netmask: '', mac: '', cidr: null } as const;
  os.networkInterfaces = () => ({
    rede: ips.map((address) => ({ ...resto, address, internal: address === '127.0.0.1' })),
  });
  syncBuiltinESMExports();
}

/** `resto` follows the token in the path; `corpo` makes it a POST. */
export async function doCelular({ porta, token }: Link, resto = '', corpo?: string | Buffer) {
  const pedido = request(`https://127.0.0.1:${porta}/c/${token}${resto}`, {
    method: corpo === undefined ? 'GET' : 'POST',
    headers: { 'User-Agent': 'Fone \u00e9 1' },
    rejectUnauthorized: false,
    agent: false,
  }).end(corpo);
  const [resposta]: IncomingMessage[] = await esperar(
    "the answer of the phone's server",
    once(pedido, 'response'),
  );
  return { status: resposta!.statusCode, cabecalhos: resposta!.headers, texto: await text(resposta!) };
}

/** Opens the link and uploads a film in slices. Gives their number. */
export async function enviarFilme(link: Link, filme: Buffer, porPedaco: number): Promise<number> {
  await doCelular(link);
  let n = 0;
  for (; n * porPedaco < filme.length; n++)
    await doCelular(link, `/chunk?n=${n}`, filme.subarray(n * porPedaco, (n + 1) * porPedaco));
  return n;
}
