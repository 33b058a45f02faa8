/*
 * Checks the names that `nomeDoVideo` makes, with a fixed moment so that the fallback is
 * predictable.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nomeDoVideo } from './nome.ts';

test('a film is called after its project, in any script', () => {
  const casos: [projeto: string, filme: string][] = [
    ['Meu vídeo: final!', 'Meu-vídeo-final'],
    ['Vi\u0301deo Ação', 'Vídeo-Ação'],
    ['日本語 हिंदी', '日本語-हिंदी'],
    ['../aula_ 1.2.', 'aula-1.2'],
    ['?! .-', 'quobrin-zz'],
    ['', 'quobrin-zz'],
  ];
  // 1295 is 35 × 36 + 35, which base 36 writes as "zz".
  for (const [projeto, filme] of casos) assert.equal(nomeDoVideo(projeto, 1295), filme);
});
