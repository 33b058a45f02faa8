/*
 * Starts real programs and counts the living members of their process groups with `ps`, to see
 * that what ends a program also ends whatever it started. For the end of the engine itself,
 * `motor` runs code in a second Node process, which prints the number of its child. The child's
 * group has the same number, so a test can watch the group after the engine is gone.
 */
import assert from 'node:assert/strict';
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { esperar } from '../../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../../testes/midia.ts';
import { MAQUINA } from '../plataforma.ts';
import { exigirPrograma } from '../processo.ts';
import { iniciarFilho, matarArvore } from './filho.ts';

/** Starts a second program, says so, and goes on. What ignores SIGTERM hands that on to its children. */
const TEIMOSO = "trap '' TERM; sleep 61 & echo; wait";

/**
 * A state that begins with Z is a program that has ended but hasn't been collected by its parent
 * yet: it counts as gone.
 */
async function vivosNoGrupo(lider: number): Promise<number> {
  const { stdout } = await exigirPrograma('ps', ['-eo', 'pgid=,stat=']);
  const linhas = stdout.split('\n').map((linha) => linha.trim().split(/\s+/));
  return linhas.filter(([grupo, estado]) => Number(grupo) === lider && !estado?.startsWith('Z')).length;
}

/** The system may take a moment to end what was killed. */
const semNinguem = (lider: number): Promise<unknown> =>
  esperar('the group to end', async () => (await vivosNoGrupo(lider)) === 0);

test('a program that ignores the request to end is killed with all it started', async () => {
  const filho = iniciarFilho('sh', ['-c', TEIMOSO]);
  // The `echo` comes after the trap is set and the sleep started, so SIGTERM can't arrive too
  // early. Two are then alive, the shell and its sleep.
  await esperar('the program to start', once(filho.stdout!, 'data'));
  assert.equal(await vivosNoGrupo(filho.pid!), 2);
  await matarArvore(filho);
  await semNinguem(filho.pid!);
});

test('a program that ends leaves nothing running', async () => {
  // The sleep holds none of the shell's pipes, so 'close' comes even while it still runs.
  const filho = iniciarFilho('sh', ['-c', 'sleep 61 >/dev/null 2>&1 & exit 3']);
  await esperar('the program to end', once(filho, 'close'));
  await semNinguem(filho.pid!);
});

test('a program that leads no group is killed alone', async () => {
  const filho = spawn('sleep', ['61']);
  // Signalling a group fails here, and the fallback sends SIGKILL at once. The next two calls find
  // nothing left to end.
  await matarArvore(filho);
  await matarArvore(filho);
  await matarArvore(undefined);
  assert.equal(filho.signalCode ?? (await esperar('the program to end', once(filho, 'exit')))[1], 'SIGKILL');
});

test('Windows ends a program also when its taskkill fails', async (t) => {
  const { PATH } = process.env;
  const pasta = pastaDeTeste();
  writeFileSync(join(pasta, 'taskkill'), '#!/bin/sh\nexit 1\n', { mode: 0o755 });
  // This `taskkill` is found first and exits with 1, which leads to Node's own `kill`.
  process.env.PATH = `${pasta}:${PATH}`;
  t.after(() => {
    process.env.PATH = PATH;
  });
  const filho = iniciarFilho('sleep', ['61']);
  assert.equal(await matarArvore(filho, { ...MAQUINA, sistema: 'win32' }), true);
  assert.equal(filho.signalCode, 'SIGKILL');
});

/** A process that runs `codigo` with the doors of this folder, and says the number of a child that it starts. */
async function motor(codigo: string): Promise<{ processo: ChildProcess; grupo: number }> {
  // Code given with `-e` doesn't resolve imports from this folder, so they need full URLs.
  const modulo = (nome: string): string => JSON.stringify(new URL(nome, import.meta.url).href);
  const texto = `
    import { iniciarFilho, matarArvore, novaTarefa } from ${modulo('../tarefas.js')};
    import { trabalhador } from ${modulo('./rodar.js')};
    const rodarEmFilho = trabalhador(new URL(${modulo('./trabalhador-de-teste.js')}));
    ${codigo}`;
  const processo = spawn(process.execPath, ['--input-type=module', '-e', texto], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const [numero] = await esperar("the number of the engine's child", once(processo.stdout, 'data'));
  return { processo, grupo: Number(numero) };
}

test('work ends with the engine, and takes its half-written files along', async () => {
  const parcial = join(pastaDeTeste(), 'filme.parcial.mp4');
  writeFileSync(parcial, '');
  // The engine leaves during the pause after SIGTERM. Its exit handlers kill the group first, then
  // remove the partial file.
  const { processo, grupo } = await motor(`
    novaTarefa('', {}, [${JSON.stringify(parcial)}]);
    const filho = iniciarFilho('sh', ['-c', ${JSON.stringify(TEIMOSO)}]);
    filho.stdout.once('data', () => {
      // The second, hard signal is still to come when the process ends.
      void matarArvore(filho);
      process.stdout.write(String(filho.pid), () => process.exit());
    });`);
  await esperar('the engine to end', () => processo.exitCode !== null);
  await semNinguem(grupo);
  assert.ok(!existsSync(parcial));
});

test('a worker whose engine was killed ends by itself', async () => {
  const { processo, grupo } = await motor(`
    const tarefa = novaTarefa('tr');
    void rodarEmFilho(tarefa, 'baixar', { motivo: '', depois: 'ficar' });
    const relogio = setInterval(() => {
      if (tarefa.log.length === 0) return;
      clearInterval(relogio);
      console.log(tarefa.situacao.processo.pid);
    }, 10);`);
  // Without this count, a worker that had ended too early would pass as well. SIGKILL lets no exit
  // handler run, so the engine can't end it.
  assert.equal(await vivosNoGrupo(grupo), 1);
  processo.kill('SIGKILL');
  await semNinguem(grupo);
});
