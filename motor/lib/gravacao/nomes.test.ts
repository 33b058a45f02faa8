/*
 * Lets two reservations race for one name in a real folder where a finished take already has it.
 */
import assert from 'node:assert/strict';
import { readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { reservarNome } from './nomes.ts';

test('takes of one instant get neither the name of each other nor that of a finished one', async () => {
  const pasta = pastaDeTeste();
  await writeFile(join(pasta, 'aula.mp4'), 'take');
  const nomes = await Promise.all([1, 2].map(() => reservarNome(pasta, 'aula', '.parcial.mp4', '.mp4')));
  // Sorted, because either call may win "aula-2". The finished "aula.mp4" rules out the bare name
  // for both.
  assert.deepEqual(nomes.sort(), ['aula-2', 'aula-3']);
  assert.deepEqual((await readdir(pasta)).sort(), ['aula-2.parcial.mp4', 'aula-3.parcial.mp4', 'aula.mp4']);
});
