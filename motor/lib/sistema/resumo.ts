// The digest of a file's whole content, read piece by piece: media and models don't fit into memory.

import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';

/** In lower-case hexadecimal digits. */
export async function resumoDe(
  arquivo: string,
  algoritmo: 'sha1' | 'sha256',
  signal?: AbortSignal,
): Promise<string> {
  const resumo = createHash(algoritmo);
  const fluxo = createReadStream(arquivo, { highWaterMark: 2 ** 20, ...(signal && { signal }) });
  for await (const pedaco of fluxo) resumo.update(pedaco);
  return resumo.digest('hex');
}
