/*
 * Checks that usoDesteSistema changes only a slash that opens a path after "=", a quote or a
 * comma, and changes nothing off Windows.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usoDesteSistema } from './argumentos.ts';

test('the usage lines show paths as the person would type them', () => {
  const linha = 'Uso: quobrin --clipes="/a.mp4,/b.mp4" --musica=/m.mp3 --formatos | --luts';
  assert.deepEqual(usoDesteSistema([linha], false), [linha]);
  assert.deepEqual(usoDesteSistema([linha], true), [
    'Uso: quobrin --clipes="C:\\a.mp4,C:\\b.mp4" --musica=C:\\m.mp3 --formatos | --luts',
  ]);
});
