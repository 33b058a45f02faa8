// Puts many small requests to one run of an outside program.

import { availableParallelism } from 'node:os';

export type Conjunto<P, R> = {
  /** Characters that a request adds to the command line. */
  tamanho: (pedido: P) => number;
  /** Requests that one run takes at most. */
  maximo: number;
  /** One run for all of them, with the answers in their order. */
  executar: (pedidos: P[]) => Promise<R[]>;
};

/**
 * Starting the program costs more than most of its answers: requests made in the same moment are put
 * to it together, in as few runs as they fit into. When such a run fails, each of its requests gets
 * one of its own, so that only the faulty one reports an error.
 */
export function emConjunto<P, R>(conjunto: Conjunto<P, R>): (pedido: P) => Promise<R> {
  let fila: Pedido<P, R>[] = [];
  let relogio: NodeJS.Timeout | undefined;
  const atender = (): void => {
    const lotes = dividir(fila, conjunto);
    fila = [];
    for (const lote of lotes) void atenderLote(lote, conjunto);
  };
  return (pedido) =>
    new Promise((responder, recusar) => {
      fila.push({ pedido, tamanho: conjunto.tamanho(pedido), responder, recusar });
      // Until no more come: each may have had a small file to read first.
      clearTimeout(relogio);
      relogio = setTimeout(atender, 5);
    });
}

type Pedido<P, R> = {
  pedido: P;
  tamanho: number;
  responder: (resposta: R) => void;
  recusar: (erro: unknown) => void;
};

/** Windows ends a command line at 32,767 characters. */
const TETO_DE_COMANDO = 24_000;
const LADO_A_LADO = Math.min(8, availableParallelism());

function dividir<P, R>(fila: readonly Pedido<P, R>[], { maximo }: Conjunto<P, R>): Pedido<P, R>[][] {
  const voltas = Math.ceil(fila.length / (maximo * LADO_A_LADO));
  const porLote = Math.max(8, Math.ceil(fila.length / (voltas * LADO_A_LADO)));
  const lotes: Pedido<P, R>[][] = [];
  let ocupado = 0;
  for (const item of fila) {
    const lote = lotes.at(-1);
    if (lote && lote.length < porLote && ocupado + item.tamanho <= TETO_DE_COMANDO) {
      lote.push(item);
      ocupado += item.tamanho;
    } else {
      lotes.push([item]);
      ocupado = item.tamanho;
    }
  }
  return lotes;
}

async function atenderLote<P, R>(lote: readonly Pedido<P, R>[], conjunto: Conjunto<P, R>): Promise<void> {
  try {
    const respostas = await naVez(() => conjunto.executar(lote.map(({ pedido }) => pedido)));
    for (const [i, { responder }] of lote.entries()) responder(respostas[i]!);
  } catch (erro) {
    if (lote.length === 1) lote[0]!.recusar(erro);
    else await Promise.all(lote.map((item) => atenderLote([item], conjunto)));
  }
}

let livres = LADO_A_LADO;
const espera: (() => void)[] = [];

async function naVez<R>(trabalho: () => Promise<R>): Promise<R> {
  if (livres > 0) livres--;
  else await new Promise<void>((chamar) => espera.push(chamar));
  try {
    return await trabalho();
  } finally {
    const proximo = espera.shift();
    if (proximo) proximo();
    else livres++;
  }
}
