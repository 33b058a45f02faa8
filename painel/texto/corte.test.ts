/*
 * Checks how struck words become stretches of a file that stay, seconds saved, and captions. A
 * short string of word times is built into one talk with one clip, which most tests vary through
 * the clip's fields, other people's speech or several clips. Results are mostly joined back into
 * strings, so a failure shows the stretches side by side. Nothing is shared between tests but the
 * builder.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cartelasDaFala } from '../../comum/cartelas.ts';
import { type Clipe, normalizarClipe } from '../../comum/projeto.ts';
import { cortesDeTexto, type FalaDoClipe, resumoDoCorte, trechosLocais } from './corte.ts';

/** From "1-2 x2-3": when each word is spoken, with an x before a struck one. The words read p0, p1, … */
function fala(tempos: string, campos: Partial<Clipe> = {}, comVoz?: FalaDoClipe['comVoz']) {
  const ditas = tempos.split(' ');
  // The clip lies at 10 s on the timeline and plays the file from 0 to 10 unless a case overrides
  // it, so file times and timeline times can't be mistaken for each other.
  const clipe = normalizarClipe({ caminho: 'a.mp4', inicio: 10, saida: 10, ...campos });
  return {
    clipe,
    clipes: [clipe],
    comVoz,
    palavras: ditas.map((dita, i) => {
      const [de = 0, ate = 0] = dita.replace('x', '').split('-').map(Number);
      return { texto: `p${i}`, de, ate };
    }),
    mantidas: ditas.map((dita) => (dita.startsWith('x') ? 0 : 1)),
  };
}

test('only struck words go, with the pauses beside them, and the silence at the ends of the file', () => {
  const comVoz = [
    { de: 0.5, ate: 2 },
    { de: 7, ate: 8.5 },
  ];
  // With 0.06 s of slack, striking 3-4 between 2 and 5 cuts from 2.06 to 4.94. Where words nearly
  // touch, half way wins: 6 and 6.04 give 6.02. In the fifth case 1.98-2.06 would stay, but 0.08 s
  // is not above the minimum and is dropped.
  const casos: [tempos: string, campos: Partial<Clipe>, trechos: string, ouvida?: typeof comVoz][] = [
    ['1-2 7-8', {}, '0-10'],
    ['1-2 7-8', {}, '0.44-8.56', comVoz],
    ['1-2 3-4 7-9', { entrada: 0.7, saida: 8 }, '0.7-8', comVoz],
    ['1-2 x3-4 5-6 x6.04-7 7.02-8', {}, '0-2.06 4.94-6.02 7.01-10'],
    ['1-2 x3-4 x5-5.1 5.2-6 x6-7 8-9', { entrada: 1.98, saida: 5.5 }, '5.15-5.5'],
    ['x1-2 3-4 x7-8', {}, '2.94-4.06', comVoz],
    ['1-2 7-8', { saida: null }, '0-8'],
    ['x1-2 x2-3', {}, ''],
  ];
  for (const [tempos, campos, esperados, ouvida] of casos) {
    const trechos = trechosLocais(fala(tempos, campos, ouvida));
    assert.equal(trechos.map(({ inicio, fim }) => `${inicio}-${fim}`).join(' '), esperados, tempos);
  }
});

test('what somebody else says in a pause of this microphone stays', () => {
  const outros = [
    { inicio: 0.5, fim: 2.3 },
    { inicio: 3, fim: 5 },
    { inicio: 8, fim: 9 },
  ];
  // The voice heard here starts at 1 and ends at 7, yet the others widen it to 0.5 and 9, hence
  // the outer 0.44 and 9.06.
  const comVoz = [{ de: 1, ate: 7 }];
  const trechos = trechosLocais({ ...fala('1-2 x6-7', {}, comVoz), outros });
  // Each file hears the end of a word for another while: what is left of "1-2" is nobody's speech.
  assert.equal(trechos.map(({ inicio, fim }) => `${inicio}-${fim}`).join(' '), '0.44-5.06 7.94-9.06');
});

test('what a camera hears between two struck words goes with them, also where its transcript has a hole', () => {
  const outros = [{ inicio: 1, fim: 9 }];
  const soa = [
    { inicio: 1, fim: 5 },
    { inicio: 7, fim: 9 },
  ];
  // In the second case the camera is silent from 5 to 7, so that part of the others' speech stays
  // with its slack. Without `soa` the gap 2-4 can't be put down to the camera and stays too.
  const casos: [tempos: string, soa: typeof soa | undefined, trechos: string][] = [
    ['0-1 x1-2 x4-5 9-10', soa, '0-1 5-10'],
    ['0-1 x1-2 x8-9 9-10', soa, '0-1 4.94-7.06 9-10'],
    ['0-1 x1-2 4-5 x5-9 9-10', soa, '0-1 2-5 9-10'],
    ['0-1 x1-2 x4-9 9-10', undefined, '0-1 2-4 9-10'],
  ];
  for (const [tempos, ouvida, esperados] of casos) {
    const trechos = trechosLocais({ ...fala(tempos), outros, soa: ouvida });
    assert.equal(trechos.map(({ inicio, fim }) => `${inicio}-${fim}`).join(' '), esperados, tempos);
  }
});

test('of the pieces of a talk, only those that say a struck word are cut, and one that says no other goes', () => {
  const pedacos = ['0-2.2', '2.9-4.1', '4.9-8', '8-9'].map((aparo) => {
    const [entrada, saida] = aparo.split('-').map(Number);
    return normalizarClipe({ caminho: 'a.mp4', entrada, saida });
  });
  // The first strike removes 2.06 to 4.94, but the pieces 0-2.2 and 4.9-8 don't play the word 3-4
  // and keep their edges.
  const cortes = cortesDeTexto({ ...fala('1-2 x3-4 5-6 x6.1-7 7.1-8 8-9'), clipes: pedacos });
  assert.deepEqual(
    cortes.map(({ clipe, trechos }) => [
      clipe.entrada,
      ...trechos.map(({ inicio, fim }) => `${inicio}-${fim}`),
    ]),
    [[2.9], [4.9, '4.9-6.05', '7.05-8']],
  );
});

test('the summary counts seconds of the finished video', () => {
  // At double speed the kept 1.12 s and 2.12 s last 1.62 s. The envelope doubles only the first
  // four file seconds played; in reverse these are the file's last, so the longer stretch is
  // halved instead: 1.12 + 1.06 = 2.18.
  const casos: [campos: Partial<Clipe>, soma: string, original: string, economia: string][] = [
    [{ velocidade: 2 }, '1.62', '5.00', '3.38'],
    [{ envelopeVelocidade: '0:2,4:2,4.001:1' }, '2.68', '8.00', '5.32'],
    [{ envelopeVelocidade: '0:2,4:2,4.001:1', reverso: true }, '2.18', '8.00', '5.82'],
  ];
  for (const [campos, ...esperado] of casos) {
    const { soma, original, economia } = resumoDoCorte([fala('1-2 x3-4 7-9', campos, [{ de: 1, ate: 9 }])]);
    assert.deepEqual(
      [soma, original, economia].map((valor) => valor.toFixed(2)),
      esperado,
    );
  }
});

test('captions take the kept words inside the trims in threes, where they are heard', () => {
  const tempos = '0-1.01 1-2 2-3 x3-4 4-5 5-6 6-7 7-8 8-9.5 9.5-10';
  // Only 0.01 s of p0 lies inside the trim, so it is left out, while p8 is shortened to end at 9.
  // In reverse, file second 1 is heard at 18.
  const casos: [campos: Partial<Clipe>, cartelas: string[]][] = [
    [{ velocidade: 2 }, ['10-12 p1 p2 p4', '12-13 p5 p6', '13-14 p7 p8']],
    [{ reverso: true }, ['14-18 p1 p2 p4', '11-14 p5 p6 p7', '10-11 p8']],
  ];
  for (const [campos, esperadas] of casos) {
    const cartelas = cartelasDaFala(fala(tempos, { entrada: 1, saida: 9, ...campos }));
    assert.deepEqual(
      cartelas.map(({ inicio, fim, texto }) => `${inicio}-${fim} ${texto}`),
      esperadas,
    );
  }

  const pedaco = (inicio: number, entrada: number, saida: number) =>
    normalizarClipe({ caminho: 'a.mp4', inicio, entrada, saida });
  // The clips are deliberately out of timeline order; captions still come out in it, and one may
  // span two clips that touch, as p1 and p4 do at 2 s.
  const emPedacos = [pedaco(0, 0, 2), pedaco(20, 8, 10), pedaco(2, 4, 7)];
  assert.deepEqual(
    cartelasDaFala({ ...fala(tempos), clipes: emPedacos }).map(({ inicio, fim, texto }) => [
      inicio,
      fim,
      texto,
    ]),
    [
      [0, 3, 'p0 p1 p4'],
      [3, 5, 'p5 p6'],
      [20, 22, 'p8 p9'],
    ],
  );
});
