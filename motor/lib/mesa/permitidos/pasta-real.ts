import { realpath } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';

/** Where a folder really lies, or would if it were there. */
export async function pastaReal(pedida: string): Promise<string> {
  const pasta = resolve(pedida);
  const acima = dirname(pasta);
  return realpath(pasta).catch(async () =>
    acima === pasta ? pasta : join(await pastaReal(acima), basename(pasta)),
  );
}
