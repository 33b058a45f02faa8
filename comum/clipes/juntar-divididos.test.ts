/*
 * Divides clips with `dividirClipeEm`, changes some halves, and checks what `semDivisoes` gives
 * back. A split shortens the clip it is given and returns the rest, so a row of pieces comes from
 * dividing the last one again. The last test covers the map of groups, which `semDivisoes` fills
 * and `grupoDe` reads afterwards.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Clipe, normalizarClipe } from '../projeto.ts';
import { dividirClipeEm } from './dividir.ts';
import { grupoDe, semDivisoes } from './juntar-divididos.ts';

const clipe = (campos: object = {}): Clipe => normalizarClipe({ caminho: 'a.mp4', saida: 6, ...campos });

test('only what a split alone has made is taken back', () => {
  // The cut at 2 falls between the keyframes at 0.5 and 3. The second half counts from the cut, so
  // its keyframes at 1 and 3 become 3 and 5 again when joined.
  const chaves = [{ t: 0.5 }, { t: 3, escala: 2, curva: 'sair' }, { t: 5, x: 0.1 }];
  const retas = chaves.map((uma) => ({ ...uma, curva: 'linear' }));
  const casos: [nome: string, inteiro: object, primeira: object, segunda: object, restam: number][] = [
    ['nothing since', {}, {}, {}, 1],
    ['the second half was moved', {}, {}, { inicio: 2.1 }, 2],
    ['it was trimmed', {}, {}, { entrada: 2.1 }, 2],
    ['it has another speed', {}, {}, { velocidade: 2 }, 2],
    ['it has another look', {}, {}, { filtro: 'pb' }, 2],
    ['the first one fades out', {}, { fadeSaida: 1 }, {}, 2],
    ['a transition joins them', {}, { transicao: 'fade' }, {}, 2],
    ['a ready move goes on over the cut', { movimento: 'aproximar' }, {}, {}, 1],
    ['each has got a ready move of its own', {}, { movimento: 'aproximar' }, { movimento: 'aproximar' }, 2],
    ['keyframes go on over the cut', { chaves }, {}, {}, 1],
    ['an even movement goes on over the cut', { chaves: retas }, {}, {}, 1],
    ['one half is enlarged since', { chaves }, {}, { chaves: [{ t: 0, escala: 3 }] }, 2],
    ['both were framed alike since', { chaves: [{ t: 1, x: 0.1 }] }, {}, { chaves: [{ t: 3, x: 0.1 }] }, 1],
    ['a still', { congelar: 4, fadeSaida: 3 }, {}, {}, 1],
    ['two stills of one file', { congelar: 4 }, {}, { entrada: 1 }, 2],
    ['a file of unknown length', { saida: null }, {}, {}, 1],
  ];
  for (const [nome, inteiro, primeira, segunda, restam] of casos) {
    const a = clipe(inteiro);
    const b = dividirClipeEm(a, 2);
    // The changes are laid over the halves after the split, as a later edit would be.
    const clipes = [
      { ...a, ...primeira },
      { ...b, ...segunda },
    ];
    const lidos = semDivisoes({ clipes }, new Map());
    assert.equal(lidos.length, restam, nome);
    // Built anew for comparison, because the split has already changed `a`.
    if (restam === 1) assert.deepEqual(lidos[0]!.chaves, clipe(inteiro).chaves, nome);
  }
});

test('a ramp that was cut again and again is whole', () => {
  const fades = { fadeAudioEntrada: 2, fadeAudioSaida: 3 };
  for (const reverso of [false, true]) {
    const inteiro = clipe({ saida: 5, envelopeVelocidade: '0:1,1:2.5,2:0.6', reverso, ...fades });
    const clipes = [{ ...inteiro }];
    // Cuts are seconds of the timeline and must rise, since the last piece is the one divided. The
    // fade-in of 2 seconds runs over the first two cuts.
    for (const corte of [0.8, 1.866, 3.433]) clipes.push(dividirClipeEm(clipes.at(-1)!, corte));
    const [junto, ...outros] = semDivisoes({ clipes }, new Map());
    const { entrada, saida, fadeAudioEntrada, fadeAudioSaida } = junto!;
    assert.deepEqual([entrada, saida, fadeAudioEntrada, fadeAudioSaida, outros], [0, 5, 2, 3, []]);
  }
});

test('slow motion in pieces shorter than a clip may be is whole once the project was read again', () => {
  for (const reverso of [false, true]) {
    const clipes = [clipe({ entrada: 1, saida: 2, velocidade: 0.25, reverso })];
    for (const corte of [1, 1.3, 1.6]) clipes.push(dividirClipeEm(clipes.at(-1)!, corte));
    // At a quarter of the speed, 0.3 seconds on the timeline are 0.075 of the file. Normalizing
    // lengthens such a piece past the start of its neighbour, and `semDivisoes` must set that end
    // back before it can join them.
    const lidos = semDivisoes({ clipes: clipes.map(normalizarClipe) }, new Map());
    assert.deepEqual(
      lidos.map(({ entrada, saida }) => [entrada, saida]),
      [[1, 2]],
    );
  }
});

test('a film that stays in two pieces keeps the link to its sound, which is whole again', () => {
  const grupos = new Map<string, string>();
  const metades = [clipe({ saida: 2, grupo: 'g1' }), clipe({ inicio: 2, entrada: 2, grupo: 'g2' })];
  // Joining records that g2 became g1. The film's halves still carry their old groups, and
  // `grupoDe` leads both to g1.
  const [som] = semDivisoes({ clipes: metades }, grupos);
  assert.deepEqual(
    [som!, ...metades].map((um) => grupoDe(um, grupos)),
    ['g1', 'g1', 'g1'],
  );
});
