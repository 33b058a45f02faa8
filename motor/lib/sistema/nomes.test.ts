/*
 * Runs a table of upload names through nomeDeEntrada, first by the rules for Linux and macOS, then
 * by those for Windows.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nomeDeEntrada } from './nomes.ts';

test('an uploaded file keeps its name as far as the disk and the person can live with it', () => {
  // The last name has 197 + 4 = 201 letters, one more than the limit.
  const casos: [string, string | null, string?][] = [
    ['../x.mp4', '.._x.mp4'],
    ['a\\b/c.mp4', 'a_b_c.mp4'],
    ['.oculto.mp4', '_oculto.mp4'],
    ['São João: 日本 (1).mp4', 'São João: 日本 (1).mp4', 'São João_ 日本 (1).mp4'],
    ['nul.mp4', 'nul.mp4', '_nul.mp4'],
    ['COM1 .final.mp4', 'COM1 .final.mp4', '_COM1 .final.mp4'],
    ['lpt².mp4', 'lpt².mp4', '_lpt².mp4'],
    ['Console.mp4', 'Console.mp4'],
    ['con', 'con', '_con'],
    ['fim.mp4. ', 'fim.mp4. ', 'fim.mp4'],
    ...['', '..', 'a\0.mp4', 'a\n.mp4', `${'a'.repeat(197)}.mp4`].map((nome): [string, null] => [nome, null]),
  ];
  // The default stands in for a missing third entry, so a name refused with null is refused on
  // both sides.
  for (const [nome, esperado, noWindows = esperado] of casos)
    assert.deepEqual([nomeDeEntrada(nome, false), nomeDeEntrada(nome, true)], [esperado, noWindows], nome);
});
