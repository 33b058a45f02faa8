// The process that probes files for the engine. It ends when the engine closes the channel.

import type { Pedido, Resposta } from './ao-lado.ts';
import { perguntar } from './perguntar.ts';

process.on('message', async ({ id, arquivo }: Pedido) => {
  const info = await perguntar(arquivo);
  if (process.connected) process.send?.({ id, info } satisfies Resposta);
});
