// Runs ffprobe from a thread of its own. Starting a program holds the thread that starts it for some
// milliseconds: looking through a folder of hundreds of files would keep the page waiting for all else.

import { once } from 'node:events';
import { MessageChannel, type MessagePort, SHARE_ENV, Worker } from 'node:worker_threads';
import { probe } from '../ff.ts';

export type Pergunta = {
  args: readonly string[];
  /** Where ffprobe's standard output goes. */
  resposta: MessagePort;
};

let sondador: Worker | undefined;

/** ffprobe's standard output; empty when it failed. */
export async function probeAoLado(args: readonly string[]): Promise<string> {
  sondador ??= iniciar();
  const { port1, port2 } = new MessageChannel();
  sondador.postMessage({ args, resposta: port2 } satisfies Pergunta, [port2]);
  const [saida]: (string | undefined)[] = await Promise.race([once(port1, 'message'), once(port1, 'close')]);
  port1.close();
  // Without an answer the thread is gone.
  return saida ?? probe(args);
}

function iniciar(): Worker {
  const novo = new Worker(new URL('./sondador.js', import.meta.url), { env: SHARE_ENV });
  novo.on('error', (erro) => console.error('[painel] o sondador de mídias parou:', erro));
  novo.unref();
  return novo;
}
