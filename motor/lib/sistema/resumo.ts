// Digests of a file's content, read piece by piece: media and models don't fit into memory.

import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { open } from 'node:fs/promises';

/** Of the whole content, in lower-case hexadecimal digits. */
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

const AMOSTRAS = 8;
/** Bytes. */
const AMOSTRA = 2 ** 16;

/**
 * Tells one recording from the next under the same name, by the length of the file and a few pieces of it: reading all of a film takes
 * far too long for a look. A copy has the same, and so has a file whose time alone has changed.
 */
export async function versaoDoConteudo(arquivo: string): Promise<string> {
  const aberto = await open(arquivo);
  try {
    const { size } = await aberto.stat();
    const resumo = createHash('sha1').update(`${size}`);
    const passo = Math.max(0, size - AMOSTRA) / (AMOSTRAS - 1);
    for (let i = 0; i < AMOSTRAS; i++) {
      const { buffer, bytesRead } = await aberto.read(
        Buffer.alloc(AMOSTRA),
        0,
        AMOSTRA,
        Math.floor(i * passo),
      );
      resumo.update(buffer.subarray(0, bytesRead));
    }
    return resumo.digest('hex').slice(0, 20);
  } finally {
    await aberto.close();
  }
}
