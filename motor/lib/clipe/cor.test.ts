/*
 * Tests the colour chain on two levels: as filter text and as rendered pixels. The text tests turn
 * a colour record into filters and compare the strings, without running them. Two further tests
 * expect `bloco` to reject, once for text in a field and once for a LUT that is no use. The last
 * one joins the blocks of all its cases into a single graph, runs FFmpeg once and reads one pixel
 * for each case.
 */
import assert from 'node:assert/strict';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Cor } from '../../../comum/projeto/tipos.ts';
import { midia, pastaDeTeste } from '../../../testes/midia.ts';
import { exec } from '../programas/ff.ts';
import { bloco, COR_PADRAO, cadeiaBase, cadeiaFinal } from './cor.ts';

/**
 * There is no `novaEntrada` here, so a LUT that is an image is refused with this place. The `id`
 * ends up in the inner pads, such as `cA0`.
 */
const lugar = { entrada: 'enq0', saida: 'cor0', id: 0 };

/** A record as it may stand in a project file, whatever its fields hold. */
const cor = (campos: object): Partial<Cor> => JSON.parse(JSON.stringify(campos));

/** A LUT that swaps red and blue, as an image. */
const HALD = [
  '-f',
  'lavfi',
  '-i',
  'haldclutsrc=4,format=rgb24,colorchannelmixer=0:0:1:0:0:1:0:0:1:0:0',
  '-frames:v',
  '1',
];

/** The same as text, after `cabeca`; under a name that a filter graph would trip over. */
async function trocaEmTexto(nome: string, cabeca: string): Promise<string> {
  const arquivo = join(pastaDeTeste(), `${nome} d'água, [2].cube`);
  // In a .cube file red runs fastest: the second row is pure red and gives `0 0 1`, blue. Two
  // points a side are enough, as a swap is linear between the corners.
  await writeFile(arquivo, `${cabeca}\n0 0 0\n0 0 1\n0 1 0\n0 1 1\n1 0 0\n1 0 1\n1 1 0\n1 1 1\n`);
  return arquivo;
}

// A tint of -9 is limited before it is spread over the channels: 1, 0.6 and 0.5 keep the
// proportions that 0.4 has with 0.100, 0.060 and 0.050.
test('only what was moved becomes a filter', () => {
  const casos: [object, string | null][] = [
    [COR_PADRAO, null],
    [{ temperatura: 0.5 }, 'colortemperature=temperature=5200:mix=1:pl=0.7'],
    [{ tint: 0.4 }, 'colorbalance=gm=-0.100:gh=-0.060:rm=0.050:bm=0.050'],
    [
      { pretos: 0.7 },
      'format=rgb24|rgba|rgb48le|rgba64le,colorlevels=rimin=0.5:gimin=0.5:bimin=0.5:rimax=1:gimax=1:bimax=1',
    ],
    [{ sombras: { r: 0.2 } }, 'colorbalance=rs=0.200:gs=0.000:bs=0.000'],
    [{ gama: '1.2', contraste: null }, 'eq=contrast=1:gamma=1.2'],
    [
      { curvaG: '1/1 0/0.1', curvaM: '0/0 0.5/0.6 1/1', curvaB: ' ' },
      "curves=m='0/0 0.5/0.6 1/1':g='0/0.1 1/1'",
    ],
    [{ matiz: 0.005 }, null],
    [{ matiz: 0.02 }, 'hue=h=0.02:s=1.000'],
    [{ vibrance: -0.5 }, 'vibrance=intensity=-0.500:rbal=1:gbal=1:bbal=1:alternate=0'],
    // ffmpeg would refuse these.
    [{ temperatura: 9 }, 'colortemperature=temperature=1000:mix=1:pl=0.7'],
    [{ tint: -9 }, 'colorbalance=gm=1.000:gh=0.600:rm=-0.500:bm=-0.500'],
    [{ altas: { b: 7 } }, 'colorbalance=rh=0.000:gh=0.000:bh=1.000'],
    [{ vibrance: 9 }, 'vibrance=intensity=2.000:rbal=1:gbal=1:bbal=1:alternate=0'],
  ];
  // The finish is asked only if the correction gives nothing, so each record here may move just
  // one of the two; null means that neither has a filter.
  for (const [campos, filtro] of casos)
    assert.equal(cadeiaBase(cor(campos)) ?? cadeiaFinal(cor(campos)), filtro, JSON.stringify(campos));
});

test('the block leads from pad to pad, with the LUT between correction and finish', async () => {
  const lut = join(pastaDeTeste(), 'look.3dl');
  // An empty file will do, since only the text of the graph is compared, but it has to exist.
  await writeFile(lut, '');
  const filtro = `lut3d=file=${lut}:interp=tetrahedral`;
  // In the blend the LUT's branch comes first, because the opacity is the share of the first
  // input. A strength of 0.9995 counts as full and needs no split.
  const casos: [object, string[]][] = [
    [{}, ['[enq0]null[cor0]']],
    [{ brilho: 0.1, saturacao: 1.2 }, ['[enq0]eq=brightness=0.100,hue=h=0.00:s=1.200[cor0]']],
    [{ lut, lutForca: 0.9995, brilho: 0.1 }, [`[enq0]eq=brightness=0.100,${filtro}[cor0]`]],
    [
      { lut, lutForca: 0.5, brilho: 0.1, saturacao: 1.2 },
      [
        '[enq0]eq=brightness=0.100,split=2[cA0][cB0]',
        `[cB0]${filtro}[cL0]`,
        '[cL0][cA0]blend=all_mode=normal:all_opacity=0.500[cM0]',
        '[cM0]hue=h=0.00:s=1.200[cor0]',
      ],
    ],
  ];
  for (const [campos, linhas] of casos) assert.deepEqual(await bloco(cor(campos), lugar), linhas);
});

test('text from a project never becomes a filter: the block refuses it by the name of its field', async () => {
  // It begins with a valid number, so reading just the leading digits would let it through. The
  // curve gets it without these three characters, behind points that are valid.
  const filtro = "0.1',metadata=mode=print:file=x,null='";
  const casos: [string, object][] = [
    ['cor.brilho', { brilho: filtro }],
    ['cor.pretos', { pretos: filtro }],
    ['cor.matiz', { matiz: filtro }],
    ['cor.medios.g', { medios: { g: filtro } }],
    ['cor.curvaR', { curvaR: `0/0 1/1${filtro.slice(3)}` }],
    ['cor.lutForca', { lut: await midia('hald.png', HALD), lutForca: filtro }],
  ];
  // A pattern is matched against the error as a string, hence the `Error: ` in front. In the last
  // case the strength must be refused before the missing extra input is.
  for (const [campo, campos] of casos)
    await assert.rejects(bloco(cor(campos), lugar), new RegExp(`^Error: ${campo}=`));
});

test('a LUT that can’t be used stops the render, also when all else is neutral', async () => {
  // The side of a Hald image is a cube number, 64 or 125 for instance; 100 is none.
  const foto = await midia('foto.png', ['-f', 'lavfi', '-i', 'color=s=100x100', '-frames:v', '1']);
  const casos: [string, RegExp][] = [
    ['Sumiu', /^Error: LUT não encontrada: Sumiu — use o caminho completo de um \.cube/],
    [await midia('hald.png', HALD), /precisa de uma entrada extra no grafo/],
    [foto, /não é uma Hald CLUT/],
  ];
  for (const [lut, motivo] of casos) {
    const ctx = lut === foto ? { ...lugar, novaEntrada: () => 1 } : lugar;
    await assert.rejects(bloco({ ...COR_PADRAO, lut }, ctx), motivo);
  }
});

test('each stage changes the colour as it says, also in 10 bits', async () => {
  const hald = await midia('hald.png', HALD);
  const lut = await trocaEmTexto('troca', 'LUT_3D_SIZE 2');
  const deOutroPrograma = await trocaEmTexto('outra', 'lut_3d_size 2\nLUT_3D_INPUT_RANGE 0.0 1.0');
  const curvas = join(pastaDeTeste(), 'negativo.cube');
  await writeFile(curvas, 'LUT_1D_SIZE 2\n1 1 1\n0 0 0\n');

  const cinza = [118, 118, 118] as const;
  const laranja = [200, 100, 50] as const;
  type Rgb = readonly [number, number, number];
  // Brightness 0.1 adds 25.5 to a luma of limited range, which is 25.5 * 255 / 219 = 30 in RGB:
  // 118 becomes 148. The unsorted curve has two points at 0.5, of which the first counts: 255 -
  // 118 = 137. A quarter of the LUT takes red from 200 to 0.75 * 200 + 0.25 * 50 = 163.
  const casos: [Rgb, object, Rgb][] = [
    // Twice the light, not twice the value.
    [cinza, { exposicao: 1 }, [161, 161, 161]],
    [cinza, { brilho: 0.1 }, [148, 148, 148]],
    [cinza, { pretos: 0.2, brancos: 0.8 }, [112, 112, 112]],
    [cinza, { curvaM: '0.5/0.5 0/1 0.5/0.9 1/0' }, [137, 137, 137]],
    [cinza, { curvaR: '0.5/1' }, [255, 118, 118]],
    [[120, 50, 0], { medios: { r: 0.1, b: -0.1 } }, [138, 50, 0]],
    [laranja, { saturacao: 0 }, [125, 125, 125]],
    [laranja, { lut }, [50, 100, 200]],
    [laranja, { lut, lutForca: 0.25 }, [163, 100, 88]],
    [laranja, { lut, lutForca: 0 }, laranja],
    [laranja, { lut: hald }, [50, 100, 200]],
    [laranja, { lut: hald, lutForca: 0.25 }, [163, 100, 88]],
    [laranja, { lut: deOutroPrograma }, [50, 100, 200]],
    [laranja, { lut: curvas }, [55, 155, 205]],
  ];

  // The second is what a phone's film is after its conversion from HDR.
  const feitos = ['yuv444p', 'gbrp10le'].flatMap((formato) =>
    casos.map((caso) => [formato, ...caso] as const),
  );
  const entradas: string[] = [];
  // Counts on two arguments for each input: after the first the length is 2 and the index 0, after
  // the second 4 and 1.
  const novaEntrada = (args: string[]): number => entradas.push(...args) / 2 - 1;
  const blocos = await Promise.all(
    feitos.map(async ([formato, fonte, campos], i) => [
      `color=s=16x16:d=0.1:c=0x${Buffer.from(fonte).toString('hex')},format=${formato}[f${i}]`,
      ...(await bloco(cor(campos), { entrada: `f${i}`, saida: `p${i}`, id: i, novaEntrada })),
      `[p${i}]format=rgb24[r${i}]`,
    ]),
  );
  const juntas = `${feitos.map((_, i) => `[r${i}]`).join('')}vstack=${feitos.length}`;
  const grafo = [...blocos.flat(), juntas].join(';');
  const saida = ['-frames:v', '1', '-f', 'rawvideo', '-pix_fmt', 'rgb24', '-'];
  const bytes = await exec(['-v', 'error', ...entradas, '-filter_complex', grafo, ...saida], {
    encoding: 'buffer',
  });
  for (const [i, [formato, , campos, esperada]] of feitos.entries()) {
    // Squares of 16 by 16 lie below each other, three bytes a pixel. For the second, this is row
    // 24 and column 8: byte 1176.
    const meio = (i * 16 + 8) * 16 * 3 + 8 * 3;
    const achada = [...bytes.subarray(meio, meio + 3)];
    const perto = achada.every((canal, c) => Math.abs(canal - esperada[c]!) <= 3);
    assert.ok(perto, `${formato} ${JSON.stringify(campos)}: ${achada} is not ${esperada}`);
  }
});
