/*
 * Splits a clip twice inside its fade-out and checks, in film seconds, where the fade lies after
 * `acabarFades` when all pieces are there, some are gone or another clip took the place of one.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Clipe, duracaoNaTimeline, normalizarClipe } from '../projeto.ts';
import { dividirClipeEm } from './dividir.ts';
import { acabarFades, trechoDoFade } from './fades.ts';

/** When each clip's fade-out begins and ends, in seconds of the film. */
function apagam(clipes: readonly Clipe[]): (number[] | null)[] {
  // `acabarFades` writes into the clips, and the cases share a, b and c.
  const copias = clipes.map((clipe) => ({ ...clipe }));
  acabarFades(copias);
  return copias.map((clipe) => {
    const trecho = trechoDoFade(clipe, 'fadeSaida', duracaoNaTimeline(clipe));
    return trecho && [trecho.inicio, trecho.fim].map((t) => Math.round((clipe.inicio + t) * 1000) / 1000);
  });
}

test('a fade keeps to its clip, and runs on only over the pieces that are still there', () => {
  const a = normalizarClipe({ caminho: 'a.mp4', saida: 6, fadeSaida: 4 });
  // This comes before the splits, because they shorten a itself.
  assert.deepEqual(apagam([{ ...a, saida: 3 }]), [[0, 3]], 'trimmed to less than its fade');
  // The whole fade lies from 2 to 6. Cut at 3 and 5, a holds 1 s of it, b 2 s and c 1 s.
  const b = dividirClipeEm(a, 3);
  const c = dividirClipeEm(b, 5);
  const outro = normalizarClipe({ caminho: 'b.mp4', inicio: 3, saida: 2 });
  const casos: [nome: string, clipes: Clipe[], esperado: (number[] | null)[]][] = [
    [
      'all pieces',
      [a, b, c],
      [
        [2, 6],
        [2, 6],
        [2, 6],
      ],
    ],
    [
      'the last one was deleted',
      [a, b],
      [
        [2, 5],
        [2, 5],
      ],
    ],
    ['only the first is left', [a], [[2, 3]]],
    ['only the last is left', [c], [[5, 6]]],
    ['another clip lies between them', [a, outro, c], [[2, 3], null, [5, 6]]],
  ];
  for (const [nome, clipes, esperado] of casos) assert.deepEqual(apagam(clipes), esperado, nome);
});
