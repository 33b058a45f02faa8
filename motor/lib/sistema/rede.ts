// The receipt of what leaves the machine: every attempt to connect to another one is written down, with
// the feature that made it. Nothing is blocked or changed.

import { AsyncLocalStorage } from 'node:async_hooks';
import { Socket } from 'node:net';
import type { ConexaoExterna, ReciboDeRede, RedeLocal, ServicoLocal } from '../../../comum/api.ts';
import { registros } from '../../../comum/registro.ts';
import { alvoExterno, ehLocal } from './rede/alvo.ts';

export { analisarNetstat, analisarPidsFilhos, verificar } from './rede/verificar.ts';

const MAXIMO = 200;
const SEM_ROTULO = 'NÃO ROTULADA — investigar';

const rotulos = new AsyncLocalStorage<string>();
const externas: ConexaoExterna[] = [];
const servicos = new Map<string, ServicoLocal>();
let redeLocal: RedeLocal | null = null;
let desde: string | null = null;

/**
 * Gives the moment since when every attempt is written down. The entry file calls it before anything else
 * can open a socket; later calls change nothing.
 */
export function instalar(): string {
  if (desde) return desde;
  const conectar = Socket.prototype.connect;
  // Every TCP and TLS client ends up here, web requests included.
  Socket.prototype.connect = function (this: Socket, ...args: unknown[]) {
    const alvo = alvoExterno(args);
    // Before the attempt: it counts whatever becomes of it.
    if (alvo) anotar({ ...alvo, rotulo: rotulos.getStore() ?? SEM_ROTULO, quando: agora() });
    return Reflect.apply(conectar, this, args);
  };
  desde = agora();
  return desde;
}

/** Runs `fn`; whatever it connects to, also after waiting, is written down with the reason `motivo`. */
export async function rotular<T>(motivo: string, fn: () => T | Promise<T>): Promise<T> {
  return rotulos.run(motivo, fn);
}

export function estado(): ReciboDeRede {
  return {
    // A receipt never speaks of a time in which nobody was writing it.
    desde: instalar(),
    escuta: '127.0.0.1 — o motor só aceita esta máquina',
    redeLocal,
    servicosLocais: [...servicos.values()],
    externas: [...externas],
    total: externas.length,
  };
}

/** Declares the port that a feature opens to the local network; null when it is closed again. */
export function escutaLocal(info: { porta: number; motivo?: string; desde?: string } | null): void {
  redeLocal = info && {
    porta: info.porta,
    motivo: info.motivo || 'recurso pedido',
    desde: info.desde || agora(),
  };
}

/** Declares a service on this machine before it is consulted. Throws when it lies elsewhere. */
export function servicoLocal(info: { url?: string; motivo?: string } | null): void {
  if (!info?.url) return;
  const { url, motivo } = info;
  const { hostname } = new URL(url);
  // "exemplo.com:8080" has no host either: what precedes the colon reads as a scheme.
  if (!hostname || !ehLocal(hostname.replace(/^\[|\]$/g, ''))) {
    throw new Error(`servicoLocal: ${hostname || url} não é esta máquina — serviço de fora não é "local"`);
  }
  const antes = servicos.get(url) ?? { url, motivo: motivo || 'serviço pedido', desde: agora(), usos: 0 };
  servicos.set(url, { ...antes, usos: antes.usos + 1 });
}

/** Takes over what a child process has written down. */
export function registrarExternas(lista: unknown): void {
  for (const { destino, porta, rotulo, quando } of registros(lista)) {
    if (!destino) continue;
    anotar({
      destino: String(destino),
      porta: typeof porta === 'number' || typeof porta === 'string' ? porta : null,
      rotulo: String(rotulo || SEM_ROTULO),
      quando: String(quando || agora()),
    });
  }
}

/** Gives out what was written down, and forgets it: the receipt is kept by the process that asked for the work. */
export function entregarExternas(): ConexaoExterna[] {
  return externas.splice(0);
}

function anotar(conexao: ConexaoExterna): void {
  externas.push(conexao);
  if (externas.length > MAXIMO) externas.shift();
}

function agora(): string {
  return new Date().toISOString();
}
