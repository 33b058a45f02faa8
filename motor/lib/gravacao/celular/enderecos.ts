// The addresses at which a phone may reach this computer.

import { networkInterfaces } from 'node:os';

export type IpLocal = { ip: string; interface: string };

const PRIVADO = /^(?:10|172\.(?:1[6-9]|2\d|3[01])|192\.168)\./;

/** The private ranges come first: that is where a home's Wi-Fi lies. */
export function ipsLocais(interfaces = networkInterfaces()): IpLocal[] {
  return Object.entries(interfaces)
    .flatMap(([nome, enderecos = []]) =>
      enderecos
        .filter(({ family, internal }) => family === 'IPv4' && !internal)
        .map(({ address }) => ({ ip: address, interface: nome })),
    )
    .sort((a, b) => Number(PRIVADO.test(b.ip)) - Number(PRIVADO.test(a.ip)));
}
