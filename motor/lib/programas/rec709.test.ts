/*
 * Sends one green through the filter chain of a clip, for every pairing of five kinds of source
 * with four settings, and compares the colour that comes out. All pairings run in a single ffmpeg
 * graph, stacked into one frame, whose raw RGB bytes are then read at the middle of each tile.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe } from '../../../comum/projeto.ts';
import { cadeiaVideo } from '../clipe/filtros/imagem.ts';
import { exec } from './ff.ts';
import { EM_REC709 } from './grafo.ts';

const VERDE = [40, 170, 90] as const;

/** The same green as files hold it. */
const fonte = (matriz: string, rotulo: string): string =>
  `scale=flags=bicubic:out_color_matrix=${matriz},format=yuv420p,setparams=colorspace=${rotulo}`;
/**
 * `filtro` makes the picture with its label, `matriz` is what the chain is told about it. The two
 * differ for the sources without labels, and null stands for RGB.
 */
const FONTES = [
  { nome: 'a camera', filtro: fonte('bt709', 'bt709'), matriz: 'bt709' },
  { nome: 'a screen recording without labels', filtro: fonte('bt709', 'unknown'), matriz: 'bt709' },
  { nome: 'a browser', filtro: fonte('bt601', 'smpte170m'), matriz: 'smpte170m' },
  { nome: 'an old film without labels', filtro: fonte('bt601', 'unknown'), matriz: 'smpte170m' },
  { nome: 'an animation in RGB', filtro: 'null', matriz: null },
];

/** Each works in RGB at another place of the chain. */
const AJUSTES = [
  {},
  { cor: { curvaM: '0/0 0.5/0.5 1/1' } },
  { cor: { curvaM: '0/0 0.5/0.5 1/1', saturacao: 1.002 } },
  { chroma: { cor: '#0000FF', similaridade: 0.01 } },
];

test('a colour stays the same whatever its file is and whichever filters it meets', async () => {
  const casos = FONTES.flatMap((daFonte) => AJUSTES.map((ajuste) => ({ ...daFonte, ajuste })));
  const lado = { L: 32, A: 32, fps: 10, encaixe: 'desfoque', duracaoFinal: 0.3 };
  const linhas = await Promise.all(
    casos.map(async ({ filtro, matriz, ajuste }, i) => {
      const { partes, rotulo } = await cadeiaVideo(normalizarClipe(ajuste), {
        ...lado,
        indice: `${i}`,
        rotuloFonte: `f${i}`,
        info: { largura: 64, altura: 32, duracao: 0.3, matriz },
        novaEntrada: () => assert.fail('no setting here reads another file'),
      });
      const cor = Buffer.from(VERDE).toString('hex');
      return [
        `color=0x${cor}:s=64x32:r=10:d=0.3,format=gbrp,${filtro}[f${i}]`,
        ...partes,
        `[${rotulo}]null[p${i}]`,
      ];
    }),
  );
  // Stacked in the order of `casos`, so that tile `i` begins at row `i * 32`.
  const juntas = `${casos.map((_, i) => `[p${i}]`).join('')}vstack=${casos.length},setparams=colorspace=bt709`;
  const bytes = await exec(
    [
      ...[
        '-v',
        'error',
        '-filter_complex_threads',
        '1',
        '-filter_complex',
        [EM_REC709, ...linhas.flat(), juntas].join(';'),
      ],
      ...['-frames:v', '1', '-f', 'rawvideo', '-pix_fmt', 'rgb24', '-'],
    ],
    { encoding: 'buffer' },
  );
  for (const [i, { nome, ajuste }] of casos.entries()) {
    // Three bytes a pixel, 32 pixels a row: for `i` = 1 it is row 48, column 16, so byte 48 * 32 *
    // 3 + 48 = 4656.
    const meio = (i * 32 + 16) * 32 * 3 + 16 * 3;
    const achada = [...bytes.subarray(meio, meio + 3)];
    // Leaves room for rounding, not for a wrong matrix: this green stored by BT.601 and read by
    // BT.709 gives about 30, 153, 88.
    const perto = achada.every((canal, c) => Math.abs(canal - VERDE[c]!) <= 4);
    assert.ok(perto, `${nome}, ${JSON.stringify(ajuste)}: ${achada}`);
  }
});
