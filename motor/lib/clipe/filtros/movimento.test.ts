/*
 * Runs `camera`'s filters through a real ffmpeg and judges the view by the pixels that come out.
 * `quadros` draws a synthetic picture, sends it through the filters and returns a reader of single
 * pixels, from which each test works out where the view lies. Keyframed places, the evenness of
 * slow moves and full turns are tested, the turns by both ways of placing the picture.
 */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { normalizarClipe } from '../../../../comum/projeto.ts';
import { pastaDeTeste } from '../../../../testes/midia.ts';
import { exec } from '../../programas/ff.ts';
import { EM_REC709 } from '../../programas/grafo.ts';
import { argumentosDoGrafo } from '../../programas/passar-grafo.ts';
import { camera } from './movimento.ts';

const L = 90;
const A = 160;
const FPS = 10;
let grafos = 0;

type Quadros = (quadro: number, x: number, y: number) => number[];

/** The frames of a picture, drawn by `geq` at the size in which the camera wants it. */
async function quadros(clipe: object, duracaoFinal: number, desenho: string, exata = true): Promise<Quadros> {
  // Twice the film's size in the same shape: `cortar` has nothing to cut off, and a view at scale
  // 2 still finds a pixel of the file for each of the film, in a frame of 180x320.
  const info = { largura: 2 * L, altura: 2 * A, duracao: duracaoFinal };
  const ctx = { L, A, fps: FPS, encaixe: 'cortar', info, duracaoFinal };
  // With `cedo` true the rate filter stands in `antes`, which is left out here because `color`
  // already delivers `FPS`.
  const { quadro, filtros } = camera(normalizarClipe(clipe), ctx, true, exata);
  const fonte = `color=s=${quadro.join('x')}:r=${FPS}:d=${duracaoFinal},format=gbrp,geq=${desenho}`;
  const linhas = [EM_REC709, [fonte, ...filtros, 'format=rgb24'].join(',')];
  const grafo = await argumentosDoGrafo(linhas, join(pastaDeTeste(), `camera${grafos++}`));
  const pontos = await exec(['-v', 'error', ...grafo, '-f', 'rawvideo', '-'], { encoding: 'buffer' });
  // One frame lost or doubled on the way would shift all later offsets, so the length is checked
  // before any pixel is read.
  assert.equal(pontos.length, duracaoFinal * FPS * L * A * 3);
  return (quadro, x, y) => {
    const i = ((quadro * A + y) * L + x) * 3;
    return [...pontos.subarray(i, i + 3)];
  };
}

/** Red is the column and green the row of the film's frame at scale 1. */
const MAPA = `r='X*${L}/W+50':g='Y*${A}/H+50':b=200`;

test('the view is where its keyframes put it, still, moving and along a list of hundreds', async () => {
  const muitas = Array.from({ length: 300 }, (_, i) => ({ t: 1 + i / 300, escala: 2, x: 0.25 - i / 600 }));
  const movida = await quadros(
    { chaves: [{ t: 0, escala: 1.3 }, { t: 0.9, escala: 1.3 }, ...muitas] },
    2,
    MAPA,
  );
  // A `y` of 9 points far below the picture. At scale 2 the view is 80 rows high and stops at the
  // lower edge, rows 80 to 160, hence the middle at 120.
  const parada = await quadros({ chaves: [{ t: 0, escala: 2, x: 0.25, y: 9 }] }, 1, MAPA);
  // At 1.3 the frame shows 69 of 90 columns and 123 of 160 rows; at 2, the half around a moving centre.
  const casos: [Quadros, quadro: number, x: number, y: number, coluna: number, linha: number][] = [
    [movida, 0, 0, 0, 10, 18],
    [movida, 0, 89, 159, 79, 141],
    [movida, 10, 45, 80, 56, 80],
    [movida, 19, 45, 80, 36, 80],
    [parada, 5, 45, 80, 56, 120],
  ];
  for (const [cor, quadro, x, y, coluna, linha] of casos) {
    const [r = 0, g = 0] = cor(quadro, x, y);
    assert.ok(
      Math.abs(r - 50 - coluna) <= 2 && Math.abs(g - 50 - linha) <= 2,
      `frame ${quadro}: ${r - 50}, ${g - 50}`,
    );
  }
});

test('a slow move takes equal steps between the pixels', async () => {
  const casos: object[] = [
    { movimento: 'aproximar' },
    { movimento: 'panDireita' },
    {
      chaves: [
        { t: 0, x: -0.05, escala: 1.2, curva: 'linear' },
        { t: 4, x: 0.05, escala: 1.2 },
      ],
    },
  ];
  for (const clipe of casos) {
    // One edge, a third of the way in.
    const desenho = ['r', 'g', 'b'].map((cor) => `${cor}='255*gte(X,W*0.3)'`).join(':');
    const cor = await quadros(clipe, 4, desenho);
    // Dark columns count 1 and a half-lit one about 0.5, so the sum gives the edge's place in
    // fractions of a pixel.
    const borda = (quadro: number): number =>
      Array.from({ length: L }, (_, x) => 1 - cor(quadro, x, 80)[1]! / 255).reduce((a, b) => a + b);
    const lugares = Array.from({ length: 40 }, (_, quadro) => borda(quadro));
    const passos = lugares.slice(1).map((lugar, i) => lugar - lugares[i]!);
    const medio = (lugares.at(-1)! - lugares[0]!) / passos.length;
    // A camera that stood still would have no tremor at all and pass the next check.
    assert.ok(Math.abs(medio) > 0.05, `${JSON.stringify(clipe)}: ${medio}`);
    // The keyframed move shifts the edge by 9 pixels in 40 frames, about 0.225 each. Steps of
    // whole pixels would stray from that by up to 0.775.
    const tremor = Math.max(...passos.map((passo) => Math.abs(passo - medio)));
    assert.ok(tremor < 0.2, `${JSON.stringify(clipe)} trembles by ${tremor} pixels`);
  }
});

for (const exata of [true, false])
  test(`a picture turns clockwise without a black corner at any angle${exata ? '' : ', also by whole pixels'}`, async () => {
    // 360 degrees in 36 frames make 10 for each, so frame 9 has turned by 90.
    const chaves = [
      { t: 0, curva: 'linear' },
      { t: 3.6, rotacao: 360 },
    ];
    const cor = await quadros({ chaves }, 3.6, MAPA, exata);
    for (let quadro = 0; quadro < 36; quadro++) {
      for (let y = 0; y < A; y++) {
        for (let x = 0; x < L; x++) {
          // `MAPA` paints blue 200 everywhere, so a lower value means that something from outside
          // the picture has been mixed in.
          assert.ok(cor(quadro, x, y)[2]! > 180, `black at ${x}, ${y} of frame ${quadro}`);
        }
      }
    }
    const linhas = [0, L - 1].map((x) => cor(9, x, A / 2)[1]!);
    assert.ok(linhas[0]! > linhas[1]!, 'after a quarter turn the lower rows lie on the left');
  });
