/*
 * Checks the installer's note against a real child process: without a note the answer is false,
 * with a running process true, and after its end false again, though the note stays.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { test } from 'node:test';
import { esperar } from '../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { MAQUINA } from '../sistema/plataforma.ts';
import { anotarInstalador, whisperACaminho } from './a-caminho.ts';

test('whisper.cpp is on its way for as long as its installer runs', async (t) => {
  const maquina = { ...MAQUINA, raiz: pastaDeTeste() };
  assert.equal(await whisperACaminho(maquina), false);
  const instalador = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)']);
  t.after(() => instalador.kill());
  await anotarInstalador(instalador.pid!, maquina);
  assert.equal(await whisperACaminho(maquina), true);
  // Listening begins before the kill, so the exit can't be missed; asking sooner could find the
  // process still alive.
  const fim = once(instalador, 'exit');
  instalador.kill();
  await esperar('the installer to end', fim);
  assert.equal(await whisperACaminho(maquina), false);
});
