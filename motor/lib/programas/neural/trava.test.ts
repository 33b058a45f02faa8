/*
 * Puts lock files by hand where `naVez` keeps its own, in the system's temporary folder, and
 * checks when it takes them over, waits or gives up. All tests share that one file, so their order
 * counts: the first ends with an empty lock still there, which the second overwrites.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { esperar } from '../../../../testes/esperar.ts';
import { esteProcesso } from '../../sistema/dono.ts';
import { naVez } from './trava.ts';

const TRAVA = join(tmpdir(), 'quobrin-neural.lock');
/**
 * The prefix also finds the `.vez` file of a take-over, so an empty list shows that neither file
 * stayed behind.
 */
const travas = async (): Promise<string[]> =>
  (await readdir(tmpdir())).filter((nome) => nome.startsWith('quobrin-neural'));

async function processoMorto(): Promise<number> {
  const filho = spawn(process.execPath, ['-e', '']);
  await esperar('the child to end', once(filho, 'exit'));
  return filho.pid!;
}

test('the lock of an interrupted run is taken over at once, that of a running one never', async () => {
  const { pid, inicio } = await esteProcesso();
  // Three kinds of remains: a process that has ended, this process's number with a start one
  // minute earlier, as when a number is given out again, and text that names nobody.
  const remains = [`${await processoMorto()}|${Date.now()}`, `${pid}|${inicio! - 60_000}`, 'x'];
  for (const texto of remains) {
    await writeFile(TRAVA, texto);
    // No time to wait for anybody.
    assert.match(await naVez(() => readFile(TRAVA, 'utf8'), { limite: 1 }), new RegExp(`^${pid}\\|\\d+$`));
    assert.deepEqual(await travas(), []);
  }
  // The last is being written at this moment.
  for (const texto of [`${pid}|${inicio}`, `${pid}`, '']) {
    // An empty file counts as held while it is younger than 5 seconds; its owner reads as
    // `Number('')`, hence process 0 in the message.
    await writeFile(TRAVA, texto);
    await assert.rejects(
      naVez(async () => assert.fail(), { limite: 1 }),
      {
        message: `outro upscale neural está rodando há mais de 30 minutos (processo ${texto ? pid : 0}). Se ele travou, encerre-o e tente de novo.`,
      },
    );
    // Who gives up must leave the owner's lock in place.
    assert.deepEqual(await travas(), ['quobrin-neural.lock']);
  }
});

test('of many that find the same remains, one works at a time, and each is told once that it waits', async () => {
  await writeFile(TRAVA, `${await processoMorto()}|1`);
  let dentro = 0;
  const linhas: string[] = [];
  const trabalho = async (): Promise<void> => {
    dentro++;
    // The holder stays inside until the three others have been told to wait, so a second one let
    // in would be counted by `dentro`.
    await esperar('all others to wait for the lock', () => linhas.length >= 3);
    assert.equal(dentro--, 1);
  };
  await Promise.all([1, 2, 3, 4].map(() => naVez(trabalho, { aviso: (linha) => linhas.push(linha) })));
  assert.deepEqual(linhas, Array(3).fill('  ⏳ esperando o outro upscale neural terminar…'));
  assert.deepEqual(await travas(), []);
});

test('a run that fails frees the lock, and a cancelled one stops waiting', async () => {
  await assert.rejects(
    naVez(() => Promise.reject(new Error('x'))),
    { message: 'x' },
  );
  // The inner call meets the lock of the outer one; its notice cancels it, so the pause that
  // follows rejects at once.
  const cancelar = new AbortController();
  await naVez(() =>
    assert.rejects(
      naVez(async () => assert.fail(), { aviso: () => cancelar.abort(), signal: cancelar.signal }),
      { name: 'AbortError' },
    ),
  );
  assert.deepEqual(await travas(), []);
});
