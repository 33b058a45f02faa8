/*
 * Checks the scope calculations on tiny samples whose results can be worked out by hand. `amostra`
 * builds opaque pixels, and `acesos` lists each pixel of a trace that has alpha, so a stray dot
 * fails a test just as a missing one does.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { alturasDosNiveis, type Pixels, RGB, tracoDaOnda, tracoDoVetor } from './sinal.ts';

type Rgb = [number, number, number];

/**
 * The colours fill rows of `l`, so their count must be a multiple of it.
 */
function amostra(l: number, ...cores: Rgb[]): Pixels {
  return { dados: Uint8ClampedArray.from(cores.flatMap((cor) => [...cor, 255])), l, a: cores.length / l };
}

/** The pixels that hold a trace, as "x,y: r g b". */
function acesos({ dados, l, a }: Pixels): string[] {
  return Array.from({ length: l * a }, (_, i) => i)
    .filter((i) => dados[i * 4 + 3])
    .map((i) => `${i % l},${Math.floor(i / l)}: ${dados.subarray(i * 4, i * 4 + 3).join(' ')}`);
}

test('the channels of a histogram share one peak, which black and white stay out of', () => {
  // Green's two 9s set the peak of 2; three blacks in red and four whites in blue exceed it and
  // are capped at 1.
  const quadro = amostra(4, [0, 9, 255], [0, 9, 255], [0, 1, 255], [5, 254, 255]);
  const alturas = alturasDosNiveis(quadro, RGB).map((niveis) =>
    [...niveis.entries()].filter(([, altura]) => altura),
  );
  // biome-ignore format: a table
  assert.deepEqual(alturas, [[[0, 1], [5, 0.5]], [[1, 0.5], [9, 1], [254, 0.5]], [[255, 1]]]);
});

test("a waveform's gain follows the height of the sample, down to a floor", () => {
  for (const [altura, ganho] of [
    [100, 26],
    [135, 19],
    [427, 14],
  ] as const) {
    // Green's luma is 0.7152 of white, hence row 28 of 0 to 100; the blacks pile up on row 100
    // until the byte stops at 255.
    const coluna = amostra(1, [0, 255, 0], ...Array<Rgb>(altura - 1).fill([0, 0, 0]));
    assert.deepEqual(acesos(tracoDaOnda(coluna, 80, 101, 'luma')), [
      `0,28: ${ganho} ${ganho} ${ganho}`,
      '0,100: 255 255 255',
    ]);
  }
});

test('a parade shows the whole width of the frame in each third', () => {
  const traco = tracoDaOnda(amostra(2, [255, 0, 51], [0, 255, 102]), 93, 11, 'parade');
  // biome-ignore format: a row of the trace on each line
  assert.deepEqual(acesos(traco), [
    '0,0: 255 0 0', '46,0: 0 255 0',
    '77,6: 0 0 255',
    '61,8: 0 0 255',
    '15,10: 255 0 0', '31,10: 0 255 0',
  ]);
});

test('what a vignette dims beside the picture leaves no trace', () => {
  const [vista, inteira] = [amostra(2, [30, 60, 90], [0, 0, 0]), amostra(1, [30, 60, 90])];
  // The second pixel's alpha, now under the 250 that counts as picture.
  vista.dados[7] = 128;
  assert.deepEqual(alturasDosNiveis(vista, RGB), alturasDosNiveis(inteira, RGB));
  assert.deepEqual(tracoDoVetor(vista, 80, 60), tracoDoVetor(inteira, 80, 60));
  assert.equal(acesos(tracoDaOnda(vista, 80, 60, 'luma')).length, 1);
});

test("greys add up at the vectorscope's centre", () => {
  // Each dot spans 39.2 to 40.8 across, covering 0.64 of four pixels; two dots give 1.28 × 0.14 ×
  // 64, stored as 11.
  const traco = tracoDoVetor(amostra(2, [30, 30, 30], [200, 200, 200]), 80, 60);
  assert.deepEqual(
    acesos(traco),
    ['39,29', '40,29', '39,30', '40,30'].map((lugar) => `${lugar}: 11 40 37`),
  );
});
