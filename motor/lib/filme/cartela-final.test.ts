/*
 * Checks the end card from its measures to its place in a project. `medidas` is tested as plain
 * arithmetic, `gerar` by reading back the pixels that FFmpeg drew, and `anexar` by what it changes
 * in the project it is given. The tests of `anexar` go through `comCartela`, which draws a real
 * image of 64×64 and collects the paths registered for deletion.
 */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { exec } from '../programas/ff.ts';
import { anexar, gerar, medidas } from './cartela-final.ts';
import { normalizar, type Projeto } from './projeto.ts';

test('the card keeps its proportions in every format', () => {
  // After the frame come the logotype's width and height, then size and top of each text line. For
  // 1080×1920: 0.46 × 1080 gives 497, and 497 × 501 / 2071 gives 120. The text is 0.034 × 1080, so
  // 37, and its top is 960 - 60 - 1.8 × 37, so 833. In all these formats the width decides; half
  // the height would only do so in a frame about 4.5 times as wide as high.
  const casos: [L: number, A: number, ...esperado: number[]][] = [
    [1080, 1920, 497, 120, 37, 833, 30, 1057],
    [1920, 1080, 883, 214, 37, 366, 30, 684],
    [1080, 1080, 497, 120, 37, 413, 30, 637],
    [1080, 1350, 497, 120, 37, 548, 30, 772],
    [2560, 1080, 1178, 285, 37, 331, 30, 720],
    [2160, 3840, 994, 240, 73, 1669, 58, 2113],
    [3840, 2160, 1766, 427, 73, 735, 58, 1367],
  ];
  for (const [L, A, ...esperado] of casos) {
    const { largura, altura, linhas } = medidas(L, A);
    assert.deepEqual([largura, altura, ...linhas.flatMap((l) => [l.tamanho, l.topo])], esperado, `${L}×${A}`);
  }
});

test('the card shows the logotype between two lines of text, on black', async () => {
  const destino = await gerar({ L: 1080, A: 1920, destino: join(pastaDeTeste(), 'cartela.png') });
  // One pixel for each row of the middle half, where all of it stands.
  const filtro = 'format=gray,crop=iw/2:ih,lutyuv=val*8,scale=1:ih:flags=area';
  // Raw gray is one byte for each pixel, so with a width of 1 the index in the buffer is the row.
  // The brightening by 8 comes before the averaging, or rows with little text would sink into the
  // black.
  const saida = ['-vf', filtro, '-pix_fmt', 'gray', '-f', 'rawvideo', '-'];
  const linhas = await exec(['-v', 'error', '-i', destino, ...saida], { encoding: 'buffer' });
  assert.equal(linhas.length, 1920);
  const claras = [...linhas.keys()].filter((y) => linhas[y]! > 2);
  // A top is a bright row under a dark one. The logotype's is 960 - 60 = 900.
  const topos = claras.filter((y) => linhas[y - 1]! <= 2);
  // FFmpeg versions don't agree on where a text's top is.
  assert.deepEqual(
    topos.map((y, i) => Math.abs(y - [833, 900, 1057][i]!) < 12),
    [true, true, true],
    `${topos}`,
  );
  // FFmpeg can't write into a folder that doesn't exist, and `gerar` must then fail instead of
  // returning a path without an image.
  await assert.rejects(gerar({ L: 64, A: 64, destino: join(pastaDeTeste(), 'nenhuma', 'x.png') }));
});

const projeto = (dados: Record<string, unknown>): Projeto => normalizar({ versao: 2, fps: 30, ...dados });
const clipe = (inicio: number, saida: number, mais = {}) => ({ caminho: '/a.mp4', inicio, saida, ...mais });

async function comCartela(copia: Projeto) {
  const criados: string[] = [];
  // Makes `anexar` fall back on the length that the clip itself records, since no /a.mp4 is there
  // to measure.
  const duracaoDe = async (): Promise<number> => Promise.reject(new Error('unreadable'));
  const registrar = async (arquivo: string): Promise<string> => {
    criados.push(arquivo);
    return arquivo;
  };
  const lugar = await anexar(copia, { L: 64, A: 64, duracaoDe, lixo: { registrar } });
  return { lugar, criados };
}

test('the card follows the last picture on a whole frame, and sounds and texts reach into it and no further', async () => {
  const copia = projeto({
    trilhas: [
      { tipo: 'video', clipes: [clipe(0, 2, { transicao: 'fade' }), clipe(2, 1.51, { transicao: 'fade' })] },
      { tipo: 'audio', clipes: [clipe(0, 30)] },
      {
        tipo: 'texto',
        textos: [
          { texto: 'trimmed in the middle', inicio: 1, fim: 9, origem: 'legenda' },
          { texto: 'b', inicio: 1, fim: 2 },
          { texto: 'trimmed off', inicio: 5, fim: 6, origem: 'legenda' },
        ],
      },
    ],
  });
  // The picture ends at 3.51, which is frame 105.3 at 30 fps; rounded to frame 105, the card
  // begins at 3.5. The 30 s of audio don't move it.
  const { lugar, criados } = await comCartela(copia);
  assert.deepEqual(lugar, { inicio: 3.5, duracao: 1 });
  const [video, , texto] = copia.trilhas;
  // Only the clip that touches the card loses its transition. The first one ends well before 3.5
  // and keeps its fade.
  assert.deepEqual(
    video!.clipes.map(({ inicio, transicao }) => [inicio, transicao]),
    [
      [0, 'fade'],
      [2, 'corte'],
      [3.5, 'corte'],
    ],
  );
  const { caminho, saida, congelar, cartelaFinal } = video!.clipes[2]!;
  assert.deepEqual([[caminho], saida, congelar, cartelaFinal], [criados, 1, 1, true]);
  // The card ends at 4.5: the first caption is cut there, the one that begins at 5 is dropped, and
  // "b" was over already.
  assert.deepEqual(
    texto!.textos.map(({ fim }) => fim),
    [4.5, 2],
  );

  // Credits are read to their end, also those that begin over the picture. A watermark is only cut off.
  for (const [filme, comeca, cartela] of [
    [8, 8, 12],
    [8, 7, 12],
    [8, 2, 8],
    [4, 0, 4],
  ] as const) {
    // With a film of 8 s, a title counts as credits when it begins at the film's end, or after
    // second 3 and lasts beyond 9. One from second 2 doesn't delay the card. In the film of 4 s
    // that limit is held at 0, so a title there from the very start doesn't either.
    const comTitulo = projeto({
      trilhas: [
        { tipo: 'video', clipes: [clipe(0, filme)] },
        { tipo: 'texto', textos: [{ texto: 'title', inicio: comeca, fim: 12 }] },
      ],
    });
    assert.deepEqual((await comCartela(comTitulo)).lugar, { inicio: cartela, duracao: 1 });
  }
});

test('a card that was asked for is seen whole, whatever its neighbours look like', async () => {
  // The number is the index of the track that gets the card: the first video track that has clips,
  // is visible and is fully opaque. Where none qualifies, as in the second case, a new track is
  // added. A clip's own opacity doesn't matter, as the card is a clip of its own.
  const casos: [trilhas: Record<string, unknown>[], daCartela: number][] = [
    [[{ oculta: true }, {}], 1],
    [[{ opacidade: 0.5 }], 1],
    [[{ clipes: [clipe(0, 1, { opacidade: 0.5 })] }], 0],
    [[{ clipes: [] }, {}], 1],
  ];
  for (const [trilhas, daCartela] of casos) {
    const copia = projeto({ trilhas: trilhas.map((t) => ({ tipo: 'video', clipes: [clipe(0, 1)], ...t })) });
    await comCartela(copia);
    const achada = copia.trilhas.findIndex(({ clipes }) => clipes.some((c) => c.cartelaFinal));
    assert.equal(achada, daCartela, JSON.stringify(trilhas));
  }
});

test('there is no card without a film to end, nor on a transparent background', async () => {
  const semFilme = [{ tipo: 'video' }, { tipo: 'audio', clipes: [clipe(0, 1)] }];
  const comFilme = [{ tipo: 'video', clipes: [clipe(0, 1)] }];
  for (const dados of [{ trilhas: semFilme }, { trilhas: comFilme, fundoTransparente: true }]) {
    const copia = projeto(dados);
    // `anexar` changes the project in place, so a copy is needed to show that it gave up before
    // touching anything.
    const antes = structuredClone(copia);
    assert.deepEqual(await comCartela(copia), { lugar: null, criados: [] });
    assert.deepEqual(copia, antes);
  }
});
