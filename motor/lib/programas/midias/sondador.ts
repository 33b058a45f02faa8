// The process that runs ffprobe for the engine. It ends when the engine closes the channel.

import { probe } from '../ff.ts';
import type { Pergunta, Resposta } from './ao-lado.ts';

process.on('message', async ({ id, args }: Pergunta) => {
  const saida = await probe(args).catch(() => '');
  if (process.connected) process.send?.({ id, saida } satisfies Resposta);
});
