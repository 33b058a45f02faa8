/*
 * Checks that a cached image is drawn once per key, also for requests that overlap, and that a
 * failed or incomplete drawing is not taken for a finished one. The drawings are small text writes
 * that can be counted or made to fail.
 */
import assert from 'node:assert/strict';
import { readdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import test from 'node:test';
import { pastaTemporaria } from '../sistema/cache.ts';
import { imagemEmCache } from './imagens.ts';

test('draws an image once, however often and at whatever moment it is asked for', async () => {
  let desenhos = 0;
  const pedir = (cor: string) =>
    imagemEmCache('quobrin-teste/m', { cor }, async (arquivo) => {
      desenhos++;
      writeFileSync(arquivo, cor);
      return { L: 10 };
    });
  const [uma, outra, azul] = await Promise.all([pedir('red'), pedir('red'), pedir('blue')]);
  assert.deepEqual(uma, outra);
  assert.notEqual(uma.arquivo, azul.arquivo);
  assert.equal(uma.L, 10);
  assert.equal((await pedir('red')).arquivo, uma.arquivo);
  // Four requests but two colours; the count holds only if the cache starts without these images.
  assert.equal(desenhos, 2);

  // An image without its record was cut short.
  rmSync(uma.arquivo.replace('.png', '.json'));
  await pedir('red');
  assert.equal(desenhos, 3);
});

test('a failed drawing leaves nothing behind, and the next request draws again', async () => {
  const pasta = await pastaTemporaria('quobrin-falha');
  const falhar = async (arquivo: string): Promise<object> => {
    writeFileSync(arquivo, 'half');
    throw new Error('no ink');
  };
  await assert.rejects(imagemEmCache('quobrin-falha/', 1, falhar), /no ink/);
  assert.deepEqual(readdirSync(pasta), []);
  // The same key as the failed request, so the failure must not have been remembered.
  const feita = await imagemEmCache('quobrin-falha/', 1, async (arquivo) => {
    writeFileSync(arquivo, 'whole');
    return {};
  });
  assert.equal(dirname(feita.arquivo), pasta);
});
