/*
 * Asks a running engine for the waveform of a good, a broken, a missing and a forbidden sound
 * file, and checks what comes back in each case.
 */
import assert from 'node:assert/strict';
import { copyFile, mkdir, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { midia } from '../../testes/midia.ts';
import { subirMotor } from '../../testes/motor.ts';

test('the timeline gets a waveform, or learns that there is none', async () => {
  const pasta = join(homedir(), 'Downloads');
  await mkdir(pasta, { recursive: true });
  await copyFile(await midia('som.wav', ['-f', 'lavfi', '-i', 'sine=d=0.5']), join(pasta, 'som.wav'));
  await writeFile(join(pasta, 'estragado.wav'), 'no sound');
  const motor = await subirMotor();
  try {
    const pedir = (arquivo: string): Promise<Response> =>
      motor.pedir(`/api/envelope?f=${encodeURIComponent(arquivo)}`);
    // Twice at once, as two clips of one film ask; then from the cache.
    const juntos = await Promise.all([0, 1].map(() => pedir(join(pasta, 'som.wav'))));
    for (const resposta of [...juntos, await pedir(join(pasta, 'som.wav'))]) {
      assert.equal(resposta.headers.get('content-type'), 'application/octet-stream');
      const bytes = Buffer.from(await resposta.arrayBuffer());
      // Half a second of sound gives 12 + 300 + 1 = 313 bytes, whether asked for twice at once or
      // once more afterwards.
      assert.deepEqual([bytes.toString('latin1', 0, 4), bytes.length], ['QBE1', 12 + 3 * 100 + 1]);
    }
    // The last file exists no more than `nada.wav` does, yet it gets 403: whether a path is
    // permitted is settled before whether it is there.
    for (const [arquivo, status] of [
      [join(pasta, 'estragado.wav'), 404],
      [join(pasta, 'nada.wav'), 404],
      [join(homedir(), 'som.wav'), 403],
    ] as const)
      assert.equal((await pedir(arquivo)).status, status, arquivo);
  } finally {
    await motor.parar();
  }
});
