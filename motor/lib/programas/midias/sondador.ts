// The process that runs ffprobe for the engine. It ends when the engine closes the channel.

import { probe } from '../ff.ts';
import type { Pedido, Resposta } from './ao-lado.ts';

process.on('message', async ({ id, arquivo, pergunta }: Pedido) => {
  const saida = await probe(arquivo, pergunta).catch(() => '');
  if (process.connected) process.send?.({ id, saida } satisfies Resposta);
});
