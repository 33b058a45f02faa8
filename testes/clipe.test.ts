// One real clip through its picture chain and its sound chain, judged by what comes out of ffmpeg.

import assert from 'node:assert/strict';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { duracaoClipe, normalizarClipe } from '../comum/projeto.ts';
import { cadeiaAudio, cadeiaVideo } from '../motor/lib/clipe/filtros.ts';
import { exec, probe } from '../motor/lib/programas/ff.ts';
import { EM_REC709 } from '../motor/lib/programas/grafo.ts';
import { midia, pastaDeTeste, video } from './midia.ts';

/**
 * `L` and `A` are the width and height of the finished frame in pixels. What a case leaves out
 * falls back to the defaults in `filmar`: 128 by 72, the fill "desfoque" and no mask.
 */
type Pedido = { clipe: object; L?: number; A?: number; encaixe?: string; comMascara?: boolean };

type Filme = {
  /** As ffprobe counts them. */
  quadros: number;
  /** Red, green, blue and alpha at a place told in fractions of the frame. */
  pixel: (quadro: number, x: number, y: number) => number[];
  /** 48,000 samples a second. */
  som: Int16Array;
};

const FPS = 30;
/** Of every sample below. */
const INFO = { largura: 128, altura: 72, duracao: 3, temAudio: true };
/**
 * Gives each film its own file name. The tests run side by side in one folder, and `filmes++` is
 * taken in one go between two awaits, so two films can't get the same number.
 */
let filmes = 0;

/** A montage of one clip: its stretch cut at reading, then both chains in one graph. */
async function filmar(
  caminho: string,
  { clipe, L = 128, A = 72, encaixe = 'desfoque', comMascara = false }: Pedido,
): Promise<Filme> {
  // A case that sets no cut reads the first second. The case is spread last, so its own `saida`,
  // as in `CORTE`, wins.
  const pronto = normalizarClipe({ caminho, saida: 1, ...clipe });
  const duracaoFinal = duracaoClipe(pronto);
  // The inputs are numbered in the order of the ffmpeg arguments below: the clip is 0, and the
  // mask, where there is one, is 1.
  const imagem = await cadeiaVideo(pronto, {
    L,
    A,
    fps: FPS,
    encaixe,
    info: INFO,
    duracaoFinal,
    indice: 't0g0_0',
    entradaFfmpeg: 0,
    entradaMascara: comMascara ? 1 : null,
    // Only those two inputs are given to ffmpeg, so a chain that asked for a third would refer to
    // nothing. It fails here, by name, and not as an ffmpeg error.
    novaEntrada: () => assert.fail('no setting here reads another file'),
  });
  const som = cadeiaAudio(pronto, { rotuloFonte: '0:a', info: INFO, offset: 0, duracaoFinal, rotulo: 'a0' });
  assert.ok(som);

  // The list ends in `-i`, so a path has to follow it directly. Being placed before the input,
  // both options cut what is read, in seconds of the source: a cut of 2 s at half the speed still
  // reads 2 s and gives 4. The mask gets the same cut, so that both begin at the same moment.
  const corte = ['-ss', `${pronto.entrada}`, '-t', `${pronto.saida! - pronto.entrada}`, '-i'];
  // A label in a graph can be used only once, hence the split: one copy of the picture goes to the
  // file whose frames are counted, the other one to the raw pixels.
  const grafo = [EM_REC709, ...imagem.partes, `[${imagem.rotulo}]split[filme][pontos]`, som.parte].join(';');
  const base = join(pastaDeTeste(), `filme${filmes++}`);
  // One run writes three outputs, so picture, pixels and sound come from the same pass: a lossless
  // film, mono samples of 16 bits, and RGBA frames on stdout. The last ones are bytes, which
  // decoding as text would spoil; hence the buffer.
  const pontos = await exec(
    [
      ...[
        '-v',
        'error',
        '-threads',
        '1',
        ...corte,
        caminho,
        ...(comMascara ? [...corte, await mascara()] : []),
      ],
      ...['-filter_complex_threads', '1', '-filter_complex', grafo],
      ...['-map', '[filme]', '-c:v', 'ffv1', '-threads', '1', `${base}.mkv`],
      ...['-map', `[${som.rotulo}]`, '-ac', '1', '-f', 's16le', `${base}.pcm`],
      ...['-map', '[pontos]', '-pix_fmt', 'rgba', '-f', 'rawvideo', '-'],
    ],
    { encoding: 'buffer' },
  );
  // Each frame of this ffv1 film is one packet, so packets can be counted without decoding the
  // picture.
  const contagem = await probe(`${base}.mkv`, {
    campos: 'stream=nb_read_packets',
    contar: 'packets',
    como: 'valores',
  });
  // The bytes of the sound are copied into an array of their own first, since a Buffer may be a
  // view into a larger block, and its `buffer` would then hold more than this file.
  return {
    quadros: Number.parseInt(contagem, 10),
    pixel: (quadro, x, y) => {
      // Frames lie one after the other, four bytes a pixel. In a frame of 128 by 72, the middle of
      // frame 1 is (72 + 36) * 128 + 64 = pixel 13,888, at byte 55,552. `x` and `y` have to stay
      // below 1, or the place slips into the next row or frame. Behind the last frame the result
      // is an empty list.
      const i = (quadro * A + Math.floor(y * A)) * L + Math.floor(x * L);
      return [...pontos.subarray(i * 4, i * 4 + 4)];
    },
    som: new Int16Array(new Uint8Array(await readFile(`${base}.pcm`)).buffer),
  };
}

const LETRAS: Readonly<Record<string, readonly number[]>> = {
  M: [255, 0, 255],
  R: [255, 0, 0],
  G: [0, 255, 0],
  B: [0, 0, 255],
  W: [255, 255, 255],
  K: [0, 0, 0],
};

/** The frame as four rows of four letters: the nearest colour, "." where it is transparent. */
function desenho({ pixel }: Filme, quadro: number): string {
  // The centres of the sixteen cells, far from the edges between colours, where scaling and halved
  // chroma mix them. In 128 by 72 that is x = 16, 48, 80, 112 and y = 9, 27, 45, 63.
  const em = [1 / 8, 3 / 8, 5 / 8, 7 / 8];
  return em.map((y) => em.map((x) => letra(pixel(quadro, x, y))).join('')).join(' ');
}

/**
 * A missing pixel has no alpha either, and so reads as transparent.
 */
function letra([r = 0, g = 0, b = 0, alfa = 0]: number[]): string {
  // Alpha is judged first, because the colour under a transparent pixel means nothing.
  if (alfa < 64) return '.';
  // The straight distance in RGB: from (200, 20, 10) to red it is about 59.
  const longe = ([x = 0, y = 0, z = 0]: readonly number[]): number => Math.hypot(r - x, g - y, b - z);
  const [nome, cor] = Object.entries(LETRAS).sort(([, a], [, b]) => longe(a) - longe(b))[0]!;
  // Two letters are at least 255 apart, so within 110 of one no other can be meant. The pixel
  // (200, 20, 10) becomes "R", while a middle grey is some 220 from both black and white and
  // becomes "?", which no drawing expects.
  return longe(cor) < 110 ? nome : '?';
}

/** One second of a still picture in letters: "MRGM MRGM MBWM MBWM". */
const letras = (): Promise<string> =>
  midia('letras.mp4', [
    ...['-f', 'lavfi', '-i'],
    `color=magenta:s=128x72:r=${FPS}:d=1,format=gbrp,drawbox=32:0:32:36:red:fill,drawbox=64:0:32:36:lime:fill,` +
      'drawbox=32:36:32:36:blue:fill,drawbox=64:36:32:36:white:fill,scale=out_color_matrix=bt709',
    ...['-f', 'lavfi', '-i', 'sine=d=1', '-pix_fmt', 'yuv420p'],
  ]);

/** White keeps: the left half in the first half of the second, then the right half. */
const mascara = (): Promise<string> =>
  midia('mascara.mkv', [
    ...['-f', 'lavfi', '-i'],
    `color=black:s=128x72:r=${FPS}:d=1,format=gray,drawbox=0:0:64:72:white:fill:enable='lt(t,0.5)',` +
      "drawbox=64:0:64:72:white:fill:enable='gte(t,0.5)'",
    ...['-c:v', 'ffv1'],
  ]);

/**
 * Spread into a case, it stands the frame upright. With bars, the picture is 72 wide and 40.5 high
 * and spans y = 43.75 to 84.25; of the sampled rows 16, 48, 80 and 112 only the middle two meet
 * it, hence "KKKK MRGM MBWM KKKK". Cut to fill, it is about 228 wide and only its middle third
 * shows, hence "RRGG" and "BBWW".
 */
const EM_PE = { L: 72, A: 128 };

/** From the left edge to the right one. */
const ROSTO = {
  chaves: [
    { t: 0, x: 0, y: 0.5 },
    { t: 0.9, x: 1, y: 0.5 },
  ],
};

/** `primeiro` and `ultimo` are the frames at both ends of the clip; one alone stands for both. */
const GEOMETRIA: (Pedido & { nome: string; primeiro: string; ultimo?: string; quadros?: number })[] = [
  { nome: 'a plain clip', clipe: {}, primeiro: 'MRGM MRGM MBWM MBWM' },
  { nome: 'mirror', clipe: { espelhar: true }, primeiro: 'MGRM MGRM MWBM MWBM' },
  {
    nome: 'a quarter turn that fills the frame, with no crop left for a followed face',
    clipe: { girar: 90, rosto: ROSTO },
    ...EM_PE,
    primeiro: 'MMMM BBRR WWGG MMMM',
  },
  { nome: 'three quarter turns', clipe: { girar: 270 }, ...EM_PE, primeiro: 'MMMM GGWW RRBB MMMM' },
  { nome: 'half a turn', clipe: { girar: 180 }, primeiro: 'MWBM MWBM MGRM MGRM' },
  { nome: 'stretch', clipe: { esticarX: 2 }, encaixe: 'barras', primeiro: 'KKKK MRGM MBWM KKKK' },
  {
    nome: 'a frame filled by cutting',
    clipe: {},
    ...EM_PE,
    encaixe: 'cortar',
    primeiro: 'RRGG RRGG BBWW BBWW',
  },
  { nome: 'a frame with bars', clipe: {}, ...EM_PE, encaixe: 'barras', primeiro: 'KKKK MRGM MBWM KKKK' },
  { nome: 'a blurred fill', clipe: {}, L: 144, A: 256, primeiro: 'RRGG MRGM MBWM BBWW' },
  {
    nome: 'a zoom',
    clipe: { movimento: 'aproximar', movimentoForca: 2 },
    primeiro: 'MRGM MRGM MBWM MBWM',
    ultimo: 'RRGG RRGG BBWW BBWW',
  },
  {
    nome: 'a pan',
    clipe: { movimento: 'panDireita', movimentoForca: 2 },
    primeiro: 'MMRR MMRR MMBB MMBB',
    ultimo: 'GGMM GGMM WWMM WWMM',
  },
  {
    nome: 'keyframes that zoom and fade away, at half the speed',
    clipe: {
      velocidade: 0.5,
      chaves: [
        { t: 0, escala: 2 },
        { t: 2, escala: 1, opacidade: 0 },
      ],
    },
    quadros: 60,
    primeiro: 'RRGG RRGG BBWW BBWW',
    ultimo: '.... .... .... ....',
  },
  {
    nome: 'a key colour, and the fill of its frame',
    clipe: { chroma: { cor: '#00FF00' } },
    ...EM_PE,
    primeiro: '.... MR.M MBWM ....',
  },
  {
    nome: 'a cut-out that is mirrored and turned in time with its picture',
    clipe: { espelhar: true, reverso: true, recorte: {} },
    comMascara: true,
    primeiro: 'MG.. MG.. MW.. MW..',
    ultimo: '..RM ..RM ..BM ..BM',
  },
  {
    nome: 'a face that is followed',
    clipe: { rosto: ROSTO },
    ...EM_PE,
    primeiro: 'MMMR MMMR MMMB MMMB',
    ultimo: 'GMMM GMMM WMMM WMMM',
  },
  {
    nome: 'a face that is followed backwards',
    clipe: { reverso: true, rosto: ROSTO },
    ...EM_PE,
    primeiro: 'GMMM GMMM WMMM WMMM',
    ultimo: 'MMMR MMMR MMMB MMMB',
  },
  { nome: 'clean-up', clipe: { limparIA: 0.55 }, primeiro: 'MRGM MRGM MBWM MBWM' },
  {
    nome: 'a fade in',
    clipe: { fadeEntrada: 0.5 },
    primeiro: 'KKKK KKKK KKKK KKKK',
    ultimo: 'MRGM MRGM MBWM MBWM',
  },
  {
    nome: 'a fade out',
    clipe: { fadeSaida: 0.5 },
    primeiro: 'MRGM MRGM MBWM MBWM',
    ultimo: 'KKKK KKKK KKKK KKKK',
  },
];

// At most four cases run at a time, each with an ffmpeg of its own.
test('geometry, alpha and fades of a clip', { concurrency: 4 }, async (t) => {
  // The subtests have to be awaited together, since a parent test that ends cancels those still
  // running. What isn't named in the pattern, such as `clipe`, `L` or `encaixe`, goes on to
  // `filmar` as it stands.
  await Promise.all(
    GEOMETRIA.map(({ nome, primeiro, ultimo = primeiro, quadros = FPS, ...pedido }) =>
      t.test(nome, async () => {
        const filme = await filmar(await letras(), pedido);
        // The count comes first: a frame that doesn't exist reads as "....", just what the clip
        // that fades away expects at its end.
        assert.equal(filme.quadros, quadros);
        assert.equal(desenho(filme, 0), primeiro);
        assert.equal(desenho(filme, quadros - 1), ultimo);
      }),
    ),
  );
});

/** A table that turns every colour into its opposite. */
async function negativo(): Promise<string> {
  const arquivo = join(pastaDeTeste(), 'negativo.cube');
  // A .cube table lists its colours with red changing fastest, then green, then blue. Counting
  // down from 7 writes the opposite of each corner: the first line, for black, is "1 1 1", and the
  // second, for red, is "0 1 1", which is cyan.
  const linhas = [7, 6, 5, 4, 3, 2, 1, 0].map((n) => `${n & 1} ${(n >> 1) & 1} ${n >> 2}`);
  await writeFile(arquivo, ['LUT_3D_SIZE 2', ...linhas, ''].join('\n'));
  return arquivo;
}

test('colour of a clip', { concurrency: 4 }, async (t) => {
  // `centro` is the value that red, green and blue should all have. For the table at half
  // strength, 0x40 is 64, its opposite is 191, and halfway between them lies about 128. Both calls
  // of `negativo` end while this list is built, so the table isn't written again while a film
  // reads it.
  const casos: { nome: string; cor?: string; clipe: object; centro: number; canto?: number }[] = [
    { nome: 'camera log', clipe: { log: 'slog3' }, centro: 164 },
    { nome: 'camera log that is left raw', clipe: { log: 'bruto' }, centro: 128 },
    { nome: 'a stop of exposure', clipe: { cor: { exposicao: 1 } }, centro: 175 },
    {
      nome: 'a table at half its strength',
      cor: '0x404040',
      clipe: { cor: { lut: await negativo(), lutForca: 0.5 } },
      centro: 128,
    },
    { nome: 'a look without colour', cor: 'red', clipe: { filtro: 'pb' }, centro: 47 },
    {
      nome: 'a look without colour over corrected colours',
      clipe: {
        filtro: 'pb',
        log: 'slog3',
        cor: { temperatura: 0.4, curvaB: '0/0.3 1/1', lut: await negativo(), lutForca: 0.2 },
      },
      centro: 151,
    },
    { nome: 'a vignette', clipe: { vinheta: 1 }, centro: 128, canto: 0 },
  ];
  await Promise.all(
    casos.map(({ nome, cor = '0x808080', clipe, centro, canto = centro }) =>
      t.test(nome, async () => {
        const cheio = await video({ imagem: `color=c=${cor}`, largura: 128, altura: 72 });
        const filme = await filmar(cheio, { clipe, encaixe: 'cortar' });
        // Also guards the measurement below: without a frame 15 there would be no distances, and
        // `Math.max()` of nothing is -Infinity, which passes.
        assert.equal(filme.quadros, FPS);
        // From the middle of the second, the centre and the top left corner, without alpha.
        const medidos = [filme.pixel(15, 0.5, 0.5), filme.pixel(15, 0, 0)].map((rgba) => rgba.slice(0, 3));
        // Six distances, three for each place. As all channels are held against one number, a tint
        // fails as well as a wrong brightness: (128, 128, 133) in place of 128 is 5 off.
        const longe = medidos.flatMap((rgb, i) => rgb.map((v) => Math.abs(v - (i ? canto : centro))));
        assert.ok(Math.max(...longe) <= 4, `${medidos.join(' and ')} in place of ${centro} and ${canto}`);
      }),
    ),
  );
});

/** A white flash and a beep that last 0.2 s and begin 0.6 s after the cut. */
const CORTE = { entrada: 0.5, saida: 2.5 };
const claquete = (): Promise<string> => {
  // The product is 1 only where both conditions hold. Picture and sound share this expression, so
  // they start together in the source, and any distance between them later comes from the chains.
  const quando = 'gte(t,1.1)*lt(t,1.3)';
  const clarao = `drawbox=0:0:128:72:white:fill:enable='${quando}'`;
  return midia('claquete.mp4', [
    ...['-f', 'lavfi', '-i', `color=black:s=128x72:r=${FPS}:d=3,${clarao}`],
    ...['-f', 'lavfi', '-i', `aevalsrc='0.5*sin(2000*PI*t)*${quando}':s=48000:d=3`],
    ...['-pix_fmt', 'yuv420p'],
  ]);
};

/** `claro` is the first bright frame. */
const TEMPOS: { nome: string; clipe: object; quadros: number; claro: number }[] = [
  { nome: 'as recorded', clipe: {}, quadros: 60, claro: 18 },
  { nome: 'half the speed', clipe: { velocidade: 0.5 }, quadros: 120, claro: 36 },
  { nome: 'half the speed, smooth', clipe: { velocidade: 0.5, suave: true }, quadros: 120, claro: 36 },
  { nome: 'a quarter of the speed', clipe: { velocidade: 0.25 }, quadros: 240, claro: 72 },
  { nome: 'three times the speed', clipe: { velocidade: 3 }, quadros: 20, claro: 6 },
  { nome: 'backwards', clipe: { reverso: true }, quadros: 60, claro: 36 },
  // The first second lasts 2·ln 2, the other one two.
  { nome: 'a ramp', clipe: { envelopeVelocidade: '0:1,1:0.5' }, quadros: 102, claro: 21 },
  {
    nome: 'a smooth ramp backwards',
    clipe: { reverso: true, suave: true, envelopeVelocidade: '0:1,1:0.5' },
    quadros: 102,
    claro: 54,
  },
];

test('picture and sound of a clip stay together', { concurrency: 4 }, async (t) => {
  await Promise.all(
    TEMPOS.map(({ nome, clipe, quadros, claro }) =>
      t.test(nome, async () => {
        // The flash runs from 0.6 to 0.8 s of a cut of 2 s. As recorded that is frame 18;
        // backwards it starts at 2 - 0.8 = 1.2 s, frame 36. The ramp reaches 0.6 s after -2·ln 0.7
        // = 0.71 s, about frame 21. Backwards, the ramp acts on the picture already turned round:
        // 2·ln 2 + 0.2 / 0.5 = 1.79 s, about frame 54.
        const filme = await filmar(await claquete(), { clipe: { ...CORTE, ...clipe }, encaixe: 'cortar' });
        const clarao = primeiroClaro(filme);
        assert.deepEqual({ quadros: filme.quadros, claro: clarao }, { quadros, claro });
        // In frames, to be compared with the flash; one frame, a thirtieth of a second, is allowed
        // between them.
        const som = inicioDoSom(filme) * FPS;
        assert.ok(
          Math.abs(som - clarao) <= 1,
          `the beep starts at frame ${som.toFixed(2)}, the flash at ${clarao}`,
        );
      }),
    ),
  );
});

function primeiroClaro({ quadros, pixel }: Filme): number {
  // The source is black and white, so red alone tells the brightness. Without a bright frame the
  // result is -1.
  return Array.from({ length: quadros }, (_, i) => pixel(i, 0.5, 0.5)[0] ?? 0).findIndex((luz) => luz > 128);
}

/** In seconds. */
function inicioDoSom({ som }: Filme): number {
  // The threshold is relative, so that a chain that changes the loudness doesn't move the start,
  // and faint noise before the beep doesn't count. With a peak of 16,000, the first sample beyond
  // 4,000 counts; at index 28,800 it gives 0.6 s.
  const pico = som.reduce((maior, valor) => Math.max(maior, Math.abs(valor)), 0);
  return som.findIndex((valor) => Math.abs(valor) > pico / 4) / 48000;
}
