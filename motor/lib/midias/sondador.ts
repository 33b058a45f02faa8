// Entry of the thread that runs ffprobe for the engine.

import { parentPort } from 'node:worker_threads';
import { probe } from '../ff.ts';
import type { Pergunta } from './ao-lado.ts';

parentPort?.on('message', async ({ args, resposta }: Pergunta) => {
  resposta.postMessage(await probe(args).catch(() => ''));
  resposta.close();
});
