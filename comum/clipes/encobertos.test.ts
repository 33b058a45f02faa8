/*
 * Runs small tracks through `encobertosNaTrilha` and checks which clips it reports as hidden,
 * until when and by which clip. The cases give their clips in film seconds, some with a transition
 * or already split. Each answer becomes a short string such as `b 3–4 a`, to be compared in order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Clipe, normalizarClipe } from '../projeto.ts';
import { dividirClipeEm } from './dividir.ts';
import { encobertosNaTrilha } from './encobertos.ts';

/**
 * `saida` counts in the file and not in the film, so it takes the length: b from 3 to 7 gets 4.
 */
const clipe = (nome: string, inicio: number, fim: number, resto: object = {}): Clipe =>
  normalizarClipe({ caminho: nome, inicio, saida: fim - inicio, ...resto });

const dissolve = (segundos: number) => ({ transicao: 'dissolver', transicaoDuracao: segundos });

/** As the blade leaves it: both halves in the list. */
function dividido(inteiro: Clipe, t: number): Clipe[] {
  // The split shortens the clip it is given and returns the second half, so `inteiro` is the first
  // half by then.
  return [inteiro, dividirClipeEm(inteiro, t)];
}

// With a transition of 2 s, a from 0 to 6 hides b, which starts at 2, until 6 - 2 = 4. Where both
// start at 0 the transition doesn't count.
test('of clips that lie over each other the first one hides the others until its end, but for a transition', () => {
  const casos: [nome: string, clipes: Clipe[], encobertos: string[]][] = [
    ['one after the other', [clipe('a', 0, 4), clipe('b', 4, 8)], []],
    ['dropped on the cut, behind the one that was there', [clipe('a', 0, 8), clipe('b', 0, 4)], ['b 0–4 a']],
    ['on two others', [clipe('a', 0, 4), clipe('b', 3, 7), clipe('c', 4, 6)], ['b 3–4 a', 'c 4–6 b']],
    ['a little', [clipe('a', 0, 4), clipe('b', 3.7, 7)], []],
    ['a short one', [clipe('a', 0, 4), clipe('b', 2, 2.3), clipe('c', 4, 6)], ['b 2–2.3 a']],
    ['a transition', [clipe('a', 0, 4, dissolve(2)), clipe('b', 2, 7)], []],
    ['on the start of another', [clipe('a', 0, 2, dissolve(1.6)), clipe('b', 0, 3)], ['b 0–2 a']],
    ['more than a transition', [clipe('a', 0, 6, dissolve(2)), clipe('b', 2, 9)], ['b 2–4 a']],
    [
      'into the one behind, not into a clip that ends before',
      [clipe('a', 0, 4, dissolve(1)), clipe('b', 2, 3.8), clipe('c', 3, 7)],
      ['b 2–3.8 a'],
    ],
    [
      'both divided where the transition begins and ends',
      [...dividido(clipe('a', 0, 4, dissolve(1)), 3), ...dividido(clipe('b', 3, 7), 4)],
      [],
    ],
    ['one that goes on over another', [...dividido(clipe('a', 0, 6), 3), clipe('b', 2, 5)], ['b 2–5 a']],
  ];
  for (const [nome, clipes, esperados] of casos) {
    const lidos = encobertosNaTrilha({ clipes }).map(
      (um) => `${um.clipe.caminho} ${um.clipe.inicio}–${um.ate} ${um.por[0]!.caminho}`,
    );
    assert.deepEqual(lidos, esperados, nome);
  }
});
