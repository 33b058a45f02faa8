/*
 * Checks the waveform maker at two depths. `resumir` gets hand-made samples through `leitor`, so
 * that each expected byte can be worked out on paper; `envelopeEmCache` then runs over real media
 * files, and the file it leaves is read back byte by byte. The last test ends by listing the cache
 * folder, so nothing else may have written there before.
 */
import assert from 'node:assert/strict';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { TIMBRES } from '../../../comum/onda.ts';
import { midia, pastaDeTeste, video } from '../../../testes/midia.ts';
import { envelopeEmCache, resumir } from './envelope-de-som.ts';

/** Hands out the samples in pieces of so many bytes. */
function leitor(amostras: Int16Array, pedaco: number): (destino: Uint8Array) => Promise<number> {
  const bytes = new Uint8Array(amostras.buffer);
  let lidos = 0;
  return async (destino) => {
    // Past the end `subarray` is empty, so the reader returns 0, which `resumir` takes as the end.
    const parte = bytes.subarray(lidos, lidos + Math.min(pedaco, destino.length));
    destino.set(parte);
    lidos += parte.length;
    return parte.length;
  };
}

test('the columns share the samples evenly, however the bytes arrive', async () => {
  // 1001 samples fall into columns of 250, 251, 250 and 250.
  const amostras = new Int16Array(1001);
  // The loud samples sit on both sides of the column borders at 250, 501 and 751: one sample
  // counted in the wrong column changes the bytes.
  for (const [i, valor] of [
    [249, 32767],
    [250, -32768],
    [500, 8192],
    [501, -8192],
    [750, 1],
    [1000, 16384],
  ] as const)
    amostras[i] = valor;
  const esperado = [255, 0, 16, 64, 255, 17, 0, 64, 4, 128, 0, 8];
  // With 3 and 501 bytes the pieces end within a sample; 4096 takes all 2002 bytes at once.
  for (const pedaco of [3, 501, 4096])
    assert.deepEqual([...(await resumir(1001, leitor(amostras, pedaco)))], esperado, `${pedaco} bytes`);

  // Only the lengths matter here, so the reader ends at once. 100 samples round to 0 columns and
  // still get 1; ten minutes reach the ceiling of 120,000 exactly, and two hours stay at it.
  const colunas = [1, 100, 48_000, 28_800_000, 345_600_000].map((total) => resumir(total, async () => 0));
  assert.deepEqual(
    (await Promise.all(colunas)).map(({ length }) => length / 3),
    [1, 1, 200, 120_000, 120_000],
  );
});

test('a second of a full tone gives 200 equal columns, and leaves only them behind', async () => {
  const tom = await midia('tom.wav', ['-f', 'lavfi', '-i', 'aevalsrc=0.99999*sin(2*PI*1000*t):s=48000:d=1']);
  const envelope = await readFile(await envelopeEmCache(tom));
  assert.deepEqual([envelope.toString('latin1', 0, 4), envelope.readUInt32LE(4)], ['QBE1', 200]);
  assert.equal(envelope.readFloatLE(8), 1);
  // A column is 240 samples, five whole periods of 1000 Hz, hence all are equal. The RMS of a sine
  // is its peak divided by √2: 255 / 1.414 ≈ 180.
  assert.deepEqual([...envelope.subarray(12, -1)], Array.from({ length: 200 }, () => [255, 255, 180]).flat());
  assert.equal(TIMBRES[envelope.at(-1)!], 'melodia');

  const mudo = await video({ tom: 0 });
  const estragado = join(pastaDeTeste(), 'estragado.mp3');
  await writeFile(estragado, 'no sound at all');
  for (const arquivo of [mudo, estragado, 'nada.wav']) await assert.rejects(envelopeEmCache(arquivo));
  const [primeiro, segundo] = await Promise.all([envelopeEmCache(tom), envelopeEmCache(tom)]);
  assert.equal(primeiro, segundo);
  // Neither the three failures nor the two calls at once may leave a partial file here.
  assert.deepEqual(await readdir(join(tmpdir(), 'quobrin-ondas')), [primeiro.split('/').at(-1)]);
});
