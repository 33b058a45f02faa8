/*
 * Checks that a process is recognised by its number together with its start, so that a number
 * given to a later program is not mistaken for the old one. Real processes serve for life and
 * death, and fixed texts for the two readers of system output, which can thus be tested on any
 * system.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { test } from 'node:test';
import { esperar } from '../../../testes/esperar.ts';
import { esteProcesso, lerPs, lerStat, vive } from './dono.ts';
import { EH_MAC, EH_WIN } from './plataforma.ts';

test('a process is known by its number and its start', async () => {
  const eu = await esteProcesso();
  const filho = spawn(process.execPath, ['-e', '']);
  await esperar('the child to end', once(filho, 'exit'));
  const casos: [Parameters<typeof vive>[0], boolean][] = [
    [eu, true],
    [{ ...eu, inicio: null }, true],
    [{ pid: filho.pid!, inicio: null }, false],
    // Signals to these would reach a whole group, or everybody.
    [{ pid: 0, inicio: null }, false],
    [{ pid: -1, inicio: null }, false],
    [{ pid: Number.NaN, inicio: null }, false],
    // The number now belongs to another program.
    [{ ...eu, inicio: eu.inicio! - 60_000 }, false],
    // Of an earlier boot.
    [{ ...eu, inicio: eu.inicio! + 1e9 }, false],
  ];
  for (const [dono, esperado] of casos) assert.equal(await vive(dono), esperado, JSON.stringify(dono));
});

test('a process outlives a change of the time of day', async (t) => {
  if (EH_MAC) return t.skip('its ps goes by the real time of day');
  const eu = await esteProcesso();
  const depois = Date.now() + 3_600_000;
  // The start was read before the clock moves an hour ahead, and only this process sees the
  // change.
  t.mock.method(Date, 'now', () => depois);
  assert.equal(await vive(eu), true);
});

test("a process's start and state are read from what Linux and a Mac tell", () => {
  // The 1234 in here is the start in ticks of a hundredth of a second, hence 12,340 ms. The first
  // name below holds ") Z 1", so the state has to be looked for after the last bracket. The date
  // for lerPs counts as UTC: one day, 3 h, 4 min and 5 s are 97,445 s.
  const resto = ' 0 0 0 -1 4194560 34 22 0 275 302 518 10503 48 10 -10 53 0 1234 87121920 5562 1 1';
  const casos: [lido: unknown, esperado: unknown][] = [
    [lerStat(`12 (a) Z 1) S 1${resto}`), { inicio: 12_340, zumbi: false }],
    [lerStat(`12 (node) Z 1${resto}`), { inicio: 12_340, zumbi: true }],
    [lerStat(''), null],
    [lerPs('Ss   Fri Jan  2 03:04:05 1970\n'), { inicio: 97_445_000, zumbi: false }],
    [lerPs('Z+   Fri Jan  2 03:04:05 1970\n'), { inicio: 97_445_000, zumbi: true }],
    [lerPs('\n'), null],
  ];
  for (const [lido, esperado] of casos) assert.deepEqual(lido, esperado);
});

test('a killed process is gone, also while no parent has collected it', async (t) => {
  if (EH_WIN) return t.skip('Windows has no zombies');
  // The shell becomes a `sleep`, which never collects the shell's child.
  const pai = spawn('sh', ['-c', 'sleep 60 & echo $!; exec sleep 60']);
  t.after(() => pai.kill());
  const [linha] = await esperar("the child's number", once(pai.stdout, 'data'));
  // This moment is slightly later than the child's real start, so vive has to allow for a small
  // difference.
  const dono = { pid: Number(String(linha)), inicio: Date.now() };
  assert.equal(await vive(dono), true);
  process.kill(dono.pid, 'SIGKILL');
  await esperar('the killed child to count as gone', async () => !(await vive(dono)));
});
