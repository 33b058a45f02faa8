/*
 * Checks which clips count as one take or one voice, and how divisions made by hand last through
 * later edits. Clips are built from stretches of a file, and the results are written as letters,
 * indexes or stretches. `dividirTomadaEm` and `juntarTomadas` change marks on the clips
 * themselves, so the order of calls matters, and `pedacosDaTomada` then shows the effect.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Clipe, normalizarClipe } from '../projeto.ts';
import { dividirClipeEm } from './dividir.ts';
import { dividirTomadaEm, juntarTomadas, pedacosDaTomada, pedacosDaVoz } from './mesma-tomada.ts';

test('a take ends where it was divided by hand, and a copy is another one', () => {
  // What each clip plays of its file, in the order of the track, and which of them are one take.
  const casos: [clipes: string, tomadas: string][] = [
    ['0-2 3-5 6-8', 'aaa'],
    ['0-2 3-5 5-8 9-10', 'aabb'],
    ['6-8 0-2 3-5', 'aaa'],
    ['0-2 3-5 0-2 3-5', 'aabb'],
    ['0-2 3-5 3-5 6-8', 'aaba'],
    ['0-2 outro:3-5 6-8', 'aba'],
  ];
  for (const [lugares, tomadas] of casos) {
    // The clips get no start on the timeline, as takes are told by path and stretch of the file.
    // In the fifth case the repeated 3-5 opens a second passage, while 6-8 still fits the first,
    // hence `aaba`.
    const clipes = lugares.split(' ').map((lugar) => {
      const [, caminho = '', entrada, saida] = /^(?:(\w+):)?(\d+)-(\d+)$/.exec(lugar)!;
      return normalizarClipe({ caminho, entrada: Number(entrada), saida: Number(saida) });
    });
    for (const [i, clipe] of clipes.entries()) {
      const pedacos = pedacosDaTomada({ clipes }, clipe);
      // For the third clip of `aaba` both sides read `--b-`: its own letter where a clip shares
      // its take, a dash elsewhere.
      const dela = clipes.map((um) => (pedacos.includes(um) ? tomadas[i] : '-')).join('');
      assert.equal(dela, tomadas.replace(new RegExp(`[^${tomadas[i]}]`, 'g'), '-'), `${lugares}, ${i}`);
    }
  }
});

test('a take can be divided between two pieces, for all that is left of them', () => {
  const clipes = [0, 3, 6, 9].map((entrada, i) =>
    normalizarClipe({ caminho: 'fala', inicio: 2 * i, entrada, saida: entrada + 2 }),
  );
  const tomadas = (): string =>
    clipes.map((clipe) => pedacosDaTomada({ clipes }, clipe).map((um) => clipes.indexOf(um))).join(' ');
  // The calls run in this order on the same clips. Nothing meets at 1, and at 8 a clip ends but
  // none begins; 4.04 is near enough to the seam at 4.
  assert.deepEqual(
    [1, 8, 4.04, 2].map((em) => dividirTomadaEm({ clipes }, em)),
    [false, false, true, true],
  );
  assert.equal(tomadas(), '0 1 2,3 2,3');
  // Read again from its file, and without the piece that began the take.
  clipes.splice(1, 3, ...structuredClone([clipes[1]!, clipes[3]!]).map(normalizarClipe));
  // The last clip still carries the mark 6 from the removed piece, which differs from the mark 3
  // before it, so the two stay apart.
  assert.equal(tomadas(), '0 1 2');
});

test('a take that was divided stays so when its seam is cut out, but not when a mistake is', () => {
  // What an edit does to its three pieces, whether the second one leaves, and what is one take with the first one then.
  const casos: [nome: string, campos: Partial<Clipe>[], sai: boolean, tomada: string][] = [
    ['a pause at the seam', [{ saida: 3 }, { entrada: 5 }], false, '0-3'],
    ['the seam moved', [{ saida: 5 }, { entrada: 5.5 }], false, '0-5'],
    ['a mistake between two divisions', [], true, '0-4 8-12'],
    ['the same, with a look of its own on one side', [{}, {}, { filtro: 'pb' }], true, '0-4'],
  ];
  for (const [nome, campos, sai, tomada] of casos) {
    const clipes = [normalizarClipe({ caminho: 'fala', saida: 12 })];
    for (const em of [4, 8]) {
      clipes.push(dividirClipeEm(clipes.at(-1)!, em));
      // The mark is what keeps the takes apart once an edit opens a gap at the seam.
      assert.ok(dividirTomadaEm({ clipes }, em));
    }
    for (const [i, clipe] of clipes.entries()) Object.assign(clipe, campos[i]);
    if (sai) {
      // This must come before the splice: the take that leaves is what tells `juntarTomadas` to
      // lift the mark behind it.
      juntarTomadas({ clipes }, new Set([clipes[1]!]));
      clipes.splice(1, 1);
    }
    const pedacos = pedacosDaTomada({ clipes }, clipes[0]!);
    assert.equal(pedacos.map(({ entrada, saida }) => `${entrada}-${saida}`).join(' '), tomada, nome);
  }
});

test('a voice is treated as one, whoever has divided it, and an effect goes to its piece alone', () => {
  const voz = (entrada: number, modelo?: string, caminho = 'ana') =>
    normalizarClipe({ caminho, entrada, saida: entrada + 2, audio: modelo ? { modelo } : null });
  const clipes = [voz(0), voz(2), voz(5), voz(7, 'podcast'), voz(9, 'telefone'), voz(11), voz(0, '', 'caio')];
  const tratados = (i: number, modelo?: string): string =>
    pedacosDaVoz({ clipes }, clipes[i]!, modelo)
      .map((um) => clipes.indexOf(um))
      .join('');
  // An effect on either side, the new treatment or the one the clip has, narrows the reach to the
  // take. So clip 0 stays alone when it gets `telefone`, and clip 4 when it loses it.
  assert.deepEqual(
    [tratados(1, 'voz'), tratados(3, 'voz'), tratados(0, 'telefone'), tratados(4, 'nenhum')],
    ['0125', '3', '0', '4'],
  );
});
