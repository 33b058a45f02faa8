// Which account of this computer a connection comes from. Any account may connect to the engine's port, and
// through it would read and replace what the modes of the person's files keep from it.

import { readFileSync } from 'node:fs';
import type { Socket } from 'node:net';

const ROOT = 0;
const ESTABELECIDA = '01';
/** The system's tables of connections, and what precedes an IPv4 address in each. */
const TABELAS = [
  { arquivo: '/proc/net/tcp', prefixo: [] },
  { arquivo: '/proc/net/tcp6', prefixo: [0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xff, 0xff] },
] as const;

/**
 * Whether a connection that was just accepted is neither this account's nor root's; false where the system
 * doesn't tell. Read at once, in a millisecond: the thread pool may be waiting for a network disk.
 */
export function deOutraConta({ remoteAddress, remotePort, localAddress, localPort }: Socket): boolean {
  const eu = process.getuid?.() ?? ROOT;
  // Run by root, as in a container, the engine serves whoever reaches its port.
  if (eu === ROOT) return false;
  let lida = false;
  for (const { arquivo, prefixo } of TABELAS) {
    const tabela = ler(arquivo);
    lida ||= tabela !== '';
    // The other end has a line of its own, in which this engine is the remote side.
    const pontas = ` ${lado(prefixo, remoteAddress, remotePort)} ${lado(prefixo, localAddress, localPort)} `;
    const linha = tabela.split('\n').find((texto) => texto.includes(pontas));
    if (!linha) continue;
    const [, , , estado, , , , conta] = linha.trim().split(/\s+/);
    // Of a connection that its other end has closed, the line says root, whoever it was.
    return estado !== ESTABELECIDA || (Number(conta) !== eu && Number(conta) !== ROOT);
  }
  return lida;
}

function ler(tabela: string): string {
  try {
    return readFileSync(tabela, 'latin1');
  } catch {
    return '';
  }
}

/** As the system writes it: the address in words of four bytes, each in the processor's own order. */
function lado(prefixo: readonly number[], endereco = '0.0.0.0', porta = 0): string {
  const bytes = Uint8Array.from([...prefixo, ...endereco.split('.').map(Number)]);
  const palavras = [...new Uint32Array(bytes.buffer)].map((palavra) => palavra.toString(16).padStart(8, '0'));
  return `${palavras.join('')}:${porta.toString(16).padStart(4, '0')}`.toUpperCase();
}
