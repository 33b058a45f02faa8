/*
 * Sends a table of requests to the check route of a running engine and compares the status alone,
 * which pins both the limits and the order of the refusals.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { subirMotor } from '../../testes/motor.ts';

test('a check is refused for its path first, then for its numbers', async (t) => {
  const pasta = join(homedir(), 'Downloads');
  const arquivo = join(pasta, 'filme.mp4');
  mkdirSync(pasta, { recursive: true });
  // An empty file will do, because the route only asks whether it exists. A 200 means that the
  // task was started, not that the check went well.
  writeFileSync(arquivo, '');
  const motor = await subirMotor();
  t.after(motor.parar);
  // The rows with a target of 0 show the order: 0 is out of range, yet they get 403 and 404 for
  // their paths. The limits themselves, −40 and −5, are accepted.
  const casos: [corpo: object, status: number][] = [
    [{}, 403],
    [{ arquivo: '/etc/filme.mp4', alvoLufs: 0 }, 403],
    [{ arquivo: join(pasta, 'falta.mp4'), alvoLufs: 0 }, 404],
    [{ arquivo, alvoLufs: -41 }, 400],
    [{ arquivo, alvoLufs: -4 }, 400],
    [{ arquivo, alvoLufs: 'alto' }, 400],
    [{ arquivo, duracaoEsperada: 0 }, 400],
    [{ arquivo, alvoLufs: -40, duracaoEsperada: 1 }, 200],
    [{ arquivo, alvoLufs: -5 }, 200],
    [{ arquivo }, 200],
  ];
  for (const [corpo, status] of casos)
    assert.equal((await motor.pedir('/api/conferir', corpo)).status, status, JSON.stringify(corpo));
});
