// The colours and the shape of footage as people have it, judged by the numbers that reach the encoder.

import assert from 'node:assert/strict';
import { copyFile, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { RE_IMAGEM } from '../comum/midia.ts';
import { FILTROS_COR } from '../motor/lib/clipe/filtros.ts';
import { miniatura } from '../motor/lib/mesa/miniaturas.ts';
import { argumentosProxy } from '../motor/lib/mesa/proxy/argumentos.ts';
import { sondar as capacidades } from '../motor/lib/programas/capacidades.ts';
import { exec } from '../motor/lib/programas/ff.ts';
import { matrizDe } from '../motor/lib/programas/leitura-de-cor.ts';
import { novoLixo } from '../motor/lib/sistema/lixo.ts';
import { rodarComLotes } from '../motor/quobrin/renderizar/lotes.ts';
import { preparar } from './filme.ts';
import { heic } from './heic.ts';
import { midia, pastaDeTeste, video } from './midia.ts';
import { FORMULA, P3, perfil, porPerfil } from './perfil-de-cor.ts';

/**
 * The frame is square while the card is twice as wide as high. Fitted whole, the card takes rows
 * 24 to 71 of the 96 and leaves bars above and below. Filled by cropping, it loses a quarter of
 * its width at either side. The places in QUARTOS lie inside their own quarter in both cases.
 */
const LADO = 96;
/**
 * At 30 frames a second, a clip of PASSO seconds has three frames, so its middle one has a
 * neighbour on both sides. The reader in exibir counts on that three.
 */
const FPS = 30;
/** Seconds of each clip: three frames. */
const PASSO = 0.1;

/** The quarters of the test card. Dark and light show a wrong range, the others a wrong matrix. */
const QUARTOS = [
  { rgb: [12, 12, 12], x: 0.3, y: 0.38 },
  { rgb: [243, 243, 243], x: 0.7, y: 0.38 },
  { rgb: [48, 160, 80], x: 0.3, y: 0.62 },
  { rgb: [200, 80, 50], x: 0.7, y: 0.62 },
];

/** The card, twice as wide as high. With `furo`, its light quarter is see-through. */
async function cartao(nome: string, args: readonly string[], furo = false): Promise<string> {
  // Raw pixels have no header, so the size and pixel format given to ffmpeg below must match what
  // is written here.
  const cru = join(pastaDeTeste(), `${nome}.rgba`);
  const pixels = Array.from({ length: 128 * 64 }, (_, i) => {
    // Column and row choose the quarter: pixel 4166 is at column 70 of row 32, which gives 1 + 2 =
    // 3, the last colour of QUARTOS.
    const quarto = (i % 128 < 64 ? 0 : 1) + (i < 128 * 32 ? 0 : 2);
    return [...QUARTOS[quarto]!.rgb, furo && quarto === 1 ? 0 : 255];
  });
  await writeFile(cru, Uint8Array.from(pixels.flat()));
  // The arguments come after the input, so they describe the output: its filters, labels and
  // codec.
  return midia(nome, ['-f', 'rawvideo', '-pix_fmt', 'rgba', '-s', '128x64', '-i', cru, ...args]);
}

/** Four frames whose numbers follow this matrix and range. */
function emYuv(matriz: string, faixa: string, pix: string, tamanho = '128:64'): string[] {
  // Matrix and range are spelled out, so the numbers do not depend on ffmpeg's defaults.
  // Nearest-neighbour scaling keeps the quarters from mixing at their edges.
  const converter = `scale=${tamanho}:flags=neighbor+accurate_rnd:out_color_matrix=${matriz}:out_range=${faixa}`;
  // The filter sets the numbers, while this option writes the label that tells a reader how to
  // take them. Both come from the same argument, so they agree.
  return ['-vf', `${converter},format=${pix},loop=3:1`, '-color_range', faixa];
}

/**
 * Hardly any loss in coding, so that a difference of more than four levels comes from a conversion
 * and not from compression.
 */
const H264 = ['-c:v', 'libx264', '-preset', 'ultrafast', '-qp', '1'];
/**
 * The label has to name the matrix that emYuv was given: smpte170m has the same coefficients as
 * bt601.
 */
const [HD, SD] = [
  ['-colorspace', 'bt709'],
  ['-colorspace', 'smpte170m'],
] as const;
const UMA = ['-frames:v', '1'];
/**
 * The card has few colours, so its own palette holds them. Without dithering each quarter stays
 * flat, and one pixel can speak for it.
 */
const PALETA = ['-vf', 'split[a][b];[a]palettegen[p];[b][p]paletteuse=dither=none'];

/**
 * The key is also the file name: its extension chooses the container, and the first test asks by
 * it whether the source is a still image. Labels and numbers agree in each entry, so a wrong
 * colour comes from the reading side.
 */
const FONTES: Record<string, string[]> = {
  'hd.mp4': [...emYuv('bt709', 'tv', 'yuv420p'), ...HD, ...H264],
  'sd.mp4': [...emYuv('bt601', 'tv', 'yuv420p'), ...SD, ...H264],
  'hd-full.mp4': [...emYuv('bt709', 'pc', 'yuvj420p'), ...HD, ...H264],
  'sd-full.mp4': [...emYuv('bt601', 'pc', 'yuvj420p'), ...SD, ...H264],
  // Here only a label tells the range, not the pixel format.
  'hd-full-10-bits.mkv': [...emYuv('bt709', 'pc', 'yuv420p10le'), ...HD, '-c:v', 'ffv1'],
  'motion-jpeg.avi': [...emYuv('bt601', 'pc', 'yuvj422p'), '-c:v', 'mjpeg', '-q:v', '1'],
  'rgb.mov': ['-vf', 'format=rgb24,loop=3:1', '-c:v', 'png'],
  'photo.jpg': [...emYuv('bt601', 'pc', 'yuvj420p'), '-q:v', '1', ...UMA],
  'lossy.webp': [...emYuv('bt601', 'tv', 'yuv420p'), '-quality', '100', ...UMA],
  'palette.png': PALETA,
};

/** Stored as a square, shown twice as wide. */
const LARGO = [...emYuv('bt709', 'tv', 'yuv420p', '64:64'), ...HD, ...H264, '-aspect', '2'];

/** None of them should change a colour of the card. */
const TRATAMENTOS: Record<string, object> = {
  plain: {},
  graded: { cor: { exposicao: 0.001 } },
  keyed: { chroma: { cor: '#0000FF', similaridade: 0.05, suavidade: 0 } },
  frozen: { congelar: PASSO },
  reversed: { reverso: true },
};

/** Red, green and blue in the middle frame of a clip, at a place told in fractions of the frame. */
type Leitor = (clipe: number, x?: number, y?: number) => number[];

/** Reads the film as a player does: limited range and Rec.709, whatever ffmpeg knows of the frames. */
async function exibir(projeto: object, { pix = 'yuv420p', emLotes = false } = {}): Promise<Leitor> {
  const quadro = { L: LADO, A: LADO };
  const { entradas, partes, rotuloVideo, canos } = await preparar({ fps: FPS, ...projeto }, quadro, {
    pix,
    tags709: true,
    semAudio: true,
    // Each batch is one more program to start.
    ...(!emLotes && { limites: { grafo: 99, lotes: 99 } }),
  });
  // With yuv444p the three planes have equal size, which the index arithmetic below needs. Ten-bit
  // frames come down to eight bits here too, and nearest-neighbour scaling repeats the colour
  // samples instead of blending them.
  const grafo = [...partes, `[${rotuloVideo}]scale=flags=neighbor,format=yuv444p[lido]`].join(';');
  const lixo = novoLixo();
  const cru = await lixo.temporario('qb-cores', '.yuv');
  const { fim } = await rodarComLotes(
    [
      ...['-v', 'error', '-filter_complex_threads', '1', ...entradas, '-filter_complex', grafo],
      ...['-map', '[lido]', '-f', 'rawvideo', cru],
    ],
    canos,
    { lixo },
  );
  // Checked before the file is read, so that a failed run shows ffmpeg's own message instead of
  // wrong colours.
  assert.equal(fim.status, 0, fim.stderr);
  const planos = await readFile(cru);
  // The bytes are in memory by now, so the reader returned below goes on working after its file is
  // gone.
  await lixo.esvaziar();
  return (clipe, x = 0.5, y = 0.5) => {
    // Counts planes, then rows, then columns. Clip 2 at x 0.5, y 0.1 has its middle frame at 7;
    // its luma is plane 21, row 9, column 48, which is byte (21 * 96 + 9) * 96 + 48 = 194448.
    const em = (plano: number): number =>
      planos[(((clipe * 3 + 1) * 3 + plano) * LADO + Math.floor(y * LADO)) * LADO + Math.floor(x * LADO)]!;
    // Limited range puts black at 16 and white at 235, and colourless at 128. A luma of 235 with
    // both others at 128 becomes 1, 0, 0, which the next step turns into white.
    const [luz, u, v] = [(em(0) - 16) / 219, (em(1) - 128) / 224, (em(2) - 128) / 224];
    // These are the Rec.709 coefficients. Values outside 0 to 1 are clipped, since rounding in the
    // film can push pure colours a little past the ends.
    return [luz + 1.5748 * v, luz - 0.1873 * u - 0.4681 * v, luz + 1.8556 * u].map((canal) =>
      Math.round(255 * Math.min(1, Math.max(0, canal))),
    );
  };
}

/**
 * Lays the clips end to end, so that a clip's place in the list is the number its reader takes. A
 * clip's own fields come last and win: a piece with its own saida keeps it.
 */
const trilha = (clipes: readonly object[], resto: object = {}): object => ({
  tipo: 'video',
  clipes: clipes.map((clipe, i) => ({ inicio: i * PASSO, saida: PASSO, ...clipe })),
  ...resto,
});

/** Nothing when the colour is within four levels of the expected one. */
function desvio(caso: string, visto: readonly number[], esperado: readonly number[]): string[] {
  // Beyond the end of the film the reader gives NaN, and NaN <= 4 is false, so a film that is too
  // short counts as a deviation instead of passing.
  const perto = esperado.every((canal, i) => Math.abs(canal - visto[i]!) <= 4);
  // A list instead of an assertion lets a test gather the deviations of a whole film and show them
  // together.
  return perto ? [] : [`${caso}: ${visto} for ${esperado}`];
}

const desviosDoCartao = (caso: string, ler: Leitor, clipe: number): string[] =>
  QUARTOS.flatMap(({ rgb, x, y }) => desvio(caso, ler(clipe, x, y), rgb));

/**
 * As large as the frame, so it fills it without bars and can serve as a plain background.
 */
const lisa = (cor: string): Promise<string> =>
  video({ imagem: `color=c=${cor}`, largura: LADO, altura: LADO, tom: 0 });

for (const encaixe of ['cortar', 'barras', 'desfoque']) {
  // The cases share one film, so that neighbours with other matrices and ranges are joined in it.
  // Position i in casos is clip i of the reader.
  test(`every source keeps its colours under every treatment, fitted by "${encaixe}"`, async () => {
    const casos = [];
    for (const [nome, args] of Object.entries(FONTES)) {
      const caminho = await cartao(nome, args);
      // Stills and reversals are made before the fit, each by a run of its own; a photo has neither.
      const todos = encaixe === 'cortar' && !RE_IMAGEM.test(nome);
      // Otherwise only the first three treatments run, so the order of TRATAMENTOS matters: frozen
      // and reversed must stay at its end.
      for (const [tratado, tratamento] of Object.entries(TRATAMENTOS).slice(0, todos ? undefined : 3))
        casos.push({ caso: `${nome}, ${tratado}`, caminho, ...tratamento });
    }
    // Only the fit with bars leaves the limits to the renderer, so that rendering in batches is
    // held to the same colours.
    const ler = await exibir({ encaixe, trilhas: [trilha(casos)] }, { emLotes: encaixe === 'barras' });
    // At y 0.1 the reader looks at row 9, well above the picture's first row, 24. The other two
    // fits have no black there to look for.
    const desvios = casos.flatMap(({ caso }, i) => [
      ...desviosDoCartao(caso, ler, i),
      ...(encaixe === 'barras' ? desvio(`bar of ${caso}`, ler(i, 0.5, 0.1), [0, 0, 0]) : []),
    ]);
    assert.deepEqual(desvios, []);
  });
}

test('bars stay black beside a picture that is graded, cleaned or given a look, wherever the camera moves', async () => {
  // Fitted into the frame it is 51 pixels high, and not every filter takes odd sides.
  const caminho = await cartao('odd.mp4', [...emYuv('bt601', 'tv', 'yuv420p', '128:68'), ...SD, ...H264]);
  // The curve lifts black to a fifth, about 51 of 255. A grade that also reached the bars would be
  // far outside the four levels allowed.
  const claro = { cor: { brilho: 0.3, curvaM: '0/0.2 1/1' } };
  // Zoom, turn, pan, chroma key, vignette and cleaning each get a clip, and so does each entry of
  // FILTROS_COR: a filter added there is tested without a change here.
  const casos = [
    { ...claro, chaves: [{ t: 0, escala: 1.2, rotacao: 3 }] },
    { ...claro, movimento: 'panBaixo' },
    { ...claro, chroma: { cor: '#0000FF', similaridade: 0.05 } },
    { cor: { sombras: { r: 1, g: 0.5, b: 1 } }, vinheta: 0.3 },
    { limparIA: 1, vinheta: 1 },
    ...Object.keys(FILTROS_COR).map((filtro) => ({ filtro })),
  ].map((clipe) => ({ caminho, ...clipe }));
  const ler = await exibir({ encaixe: 'barras', trilhas: [trilha(casos)] });
  // Rows 3, 9 and 92 lie in the upper and lower bars. The cases have no names, so the clip itself
  // is printed as the label.
  const desvios = casos.flatMap((clipe, i) =>
    [0.04, 0.1, 0.96].flatMap((y) => desvio(JSON.stringify(clipe), ler(i, 0.5, y), [0, 0, 0])),
  );
  assert.deepEqual(desvios, []);
  // The picture itself has its grade.
  assert.ok(ler(0, 0.3, 0.38).every((canal) => canal > 100));
});

// FFmpeg 7 settles on one range for all clips that are joined: above, the neighbours would hide this fault.
test('a film of full-range video alone comes out in limited range', async () => {
  const caminho = await cartao('hd-full.mp4', FONTES['hd-full.mp4']!);
  // One clip from one source: there is no other input from which the film could get its range.
  const ler = await exibir({ encaixe: 'cortar', trilhas: [trilha([{ caminho }])] });
  assert.deepEqual(desviosDoCartao('alone', ler, 0), []);
});

test('proxies and thumbnails have the colours and the shape of their source', async () => {
  const desvios: string[] = [];
  for (const nome of ['hd-full.mp4', 'motion-jpeg.avi', 'palette.png', 'wide.mp4']) {
    // wide.mp4 is not in FONTES, so it falls back to LARGO, whose stored shape differs from the
    // shown one.
    const entrada = await cartao(nome, FONTES[nome] ?? LARGO);
    const saida = `${entrada}.proxy.mp4`;
    await exec(argumentosProxy({ entrada, saida, matriz: await matrizDe(entrada) }));
    // The proxy is read as limited Rec.709 whatever its labels say, as exibir reads a film. For
    // the thumbnail only the matrix is set, and its range is left to what ffmpeg finds in the
    // file.
    const lidos = [
      { caso: `proxy of ${nome}`, arquivo: saida, como: 'in_color_matrix=bt709:in_range=tv' },
      { caso: `thumbnail of ${nome}`, arquivo: await miniatura(entrada), como: 'in_color_matrix=bt601' },
    ];
    for (const { caso, arquivo, como } of lidos) {
      // Ten pixels high, and as wide as it is shown.
      const reduzir = `scale=round(10*dar):10:flags=neighbor+accurate_rnd+full_chroma_int:${como},format=rgb24`;
      // Raw pixels come through standard output, so they are asked for as bytes: decoding them as
      // text would change them.
      const pontos = await exec(
        ['-v', 'error', '-i', arquivo, '-vf', reduzir, ...UMA, '-f', 'rawvideo', '-'],
        { encoding: 'buffer' },
      );
      // A row of ten pixels in each of three channels makes 30, so the quotient is the width. A
      // card shown at 2:1 gives 600 bytes and 20; one squeezed into a square would give 10.
      assert.equal(pontos.length / 30, 20, caso);
      for (const { rgb, x, y } of QUARTOS) {
        // Rows 2 and 7 are in the middle of the upper and lower halves. For the first quarter this
        // is 3 * (2 * 20 + 6) = 138, the red byte of its pixel.
        const i = 3 * ((y < 0.5 ? 2 : 7) * 20 + Math.floor(x * 20));
        desvios.push(...desvio(caso, [...pontos.subarray(i, i + 3)], rgb));
      }
    }
  }
  assert.deepEqual(desvios, []);
});

test('a watermark keeps its colours, and a palette its holes', async () => {
  const fundo = trilha([{ caminho: await lisa('black') }]);
  for (const nome of ['photo.jpg', 'palette.png']) {
    // Centred and as wide as the frame, the mark lies where a card fitted with bars would, so the
    // places of QUARTOS hold for it too.
    const marca = { arquivo: await cartao(nome, FONTES[nome]!), posicao: 'centro', tamanho: 1, opacidade: 1 };
    assert.deepEqual(desviosDoCartao(nome, await exibir({ marca, trilhas: [fundo] }), 0), []);
  }
  const furada = trilha([{ caminho: await cartao('holes.png', PALETA, true) }]);
  const ler = await exibir({
    encaixe: 'cortar',
    trilhas: [trilha([{ caminho: await lisa('gray') }]), furada],
  });
  // The see-through quarter is the light one: filled in, it would read 243, while a real hole lets
  // the grey track behind it through.
  assert.deepEqual(desvio('hole', ler(0, 0.7, 0.38), [128, 128, 128]), []);
  assert.deepEqual(desvio('beside it', ler(0, 0.3, 0.62), [48, 160, 80]), []);
});

test('a film with an alpha plane keeps its holes under every treatment', async () => {
  // The pixel format, or the palette for the GIF, carries the alpha plane. PALETA[1] is the filter
  // text without its option, so the loop can go in front of it.
  const fontes = {
    'title.mov': ['-vf', 'loop=3:1,format=yuva444p10le', '-c:v', 'prores_ks', '-profile:v', '4444'],
    'title.webm': ['-vf', 'loop=3:1,format=yuva420p', '-c:v', 'libvpx-vp9', '-lossless', '1'],
    'sticker.gif': ['-vf', `loop=3:1,${PALETA[1]}`],
  };
  const casos = [];
  for (const [nome, args] of Object.entries(fontes)) {
    const caminho = await cartao(nome, args, true);
    // All five treatments here, since a freeze or a reversal could lose the alpha plane as easily
    // as a filter could.
    for (const [tratado, tratamento] of Object.entries(TRATAMENTOS))
      casos.push({ caso: `${nome}, ${tratado}`, caminho, ...tratamento });
  }
  const cinza = await lisa('gray');
  // One grey clip under each case, with the same start and length, so there is grey behind the
  // hole at each reading.
  const fundo = trilha(casos.map(() => ({ caminho: cinza })));
  const ler = await exibir({ encaixe: 'cortar', trilhas: [fundo, trilha(casos)] });
  const desvios = casos.flatMap(({ caso }, i) => [
    ...desvio(`hole of ${caso}`, ler(i, 0.7, 0.38), [128, 128, 128]),
    ...desvio(`beside it, ${caso}`, ler(i, 0.3, 0.62), [48, 160, 80]),
  ]);
  assert.deepEqual(desvios, []);
});

/** A wide picture in one colour, of every kind that people have; with `furo` its left half is see-through. */
const FIGURAS: Record<string, string[]> = {
  'photo.jpg': ['-pix_fmt', 'yuvj420p', '-q:v', '1', ...UMA],
  'phone.jpg': ['-pix_fmt', 'yuvj420p', '-q:v', '1', ...UMA],
  'screenshot.png': UMA,
  'palette.png': [...PALETA, ...UMA],
  'page.webp': ['-lossless', '1', ...UMA],
  'loop.gif': ['-vf', `loop=3:1,${PALETA[1]}`],
  // Browsers say that there is an alpha plane, whether or not there is one.
  'recorded.webm': ['-vf', 'loop=3:1,format=yuva420p', '-c:v', 'libvpx', '-auto-alt-ref', '0', '-b:v', '9M'],
};

test('a picture without holes stands on its blurred copy, and nothing stands around one with holes', async () => {
  // The same in the colours of screens and of phones.
  const [claro, escuro] = [0xc0, 0xae];
  const desenhar = async (nome: string, furo: boolean) => {
    // The expression gt(X,W/2) is 1 in the right half and 0 in the left, so alpha is 255 on the
    // right and 0 on the left. The colour stays the same under the hole.
    const furar = furo ? `,geq=r=${claro}:g=${claro}:b=${claro}:a='255*gt(X,W/2)'` : '';
    const desenho = `color=0xC0C0C0:s=128x64:r=30:d=0.1,format=rgba${furar}`;
    // The prefix keeps the pictures with and without a hole in separate files, though both use the
    // same key of FIGURAS.
    const caminho = await midia(`${furo}-${nome}`, ['-f', 'lavfi', '-i', desenho, ...FIGURAS[nome]!]);
    return { caso: `${nome}${furo ? ' with a hole' : ''}`, caminho, furo };
  };
  const nomes = Object.keys(FIGURAS);
  // JPEG has no alpha plane, so those names are left out of the cases with holes.
  const casos = await Promise.all([
    ...nomes.map((nome) => desenhar(nome, false)),
    ...nomes.filter((nome) => !nome.endsWith('.jpg')).map((nome) => desenhar(nome, true)),
  ]);
  // phone.jpg is encoded exactly like photo.jpg, and this profile alone sets them apart. It has to
  // be in place before the first film reads the file.
  await porPerfil(casos.find(({ caso }) => caso === 'phone.jpg')!.caminho, perfil(P3, FORMULA));
  // A version such as 7.1 is read as 7. Where none is found the result is NaN, the comparison
  // fails, and the HEIC case is left out.
  if (Number.parseInt((await capacidades()).versao ?? '', 10) >= 7) {
    const foto = { azulejos: ['0xC0C0C0', '0xC0C0C0'], colunas: 2, tamanho: [128, 64], cores: 12 } as const;
    casos.push({ caso: 'phone.heic', caminho: await heic('phone.heic', foto), furo: false });
  }
  const cinza = await lisa('gray');
  const fala = trilha(casos.map(() => ({ caminho: cinza })));
  const desvios: string[] = [];
  // The last value is what a hole should show: black when nothing is below, 128 over the grey
  // track.
  for (const [onde, abaixo, atras] of [
    ['alone', [], 0],
    ['over a talk', [fala], 128],
  ] as const) {
    const ler = await exibir({ encaixe: 'desfoque', trilhas: [...abaixo, trilha(casos)] });
    // The places are the solid right half, the left half that may be a hole, and row 9 outside the
    // picture. There a whole picture shows its darker blurred copy, while one with holes shows
    // only what is behind.
    for (const [i, { caso, furo }] of casos.entries())
      for (const [x, y, luz] of [
        [0.7, 0.5, claro],
        [0.3, 0.5, furo ? atras : claro],
        [0.7, 0.1, furo ? atras : escuro],
      ] as const)
        desvios.push(...desvio(`${caso} ${onde}, at ${x}, ${y}`, ler(i, x, y), [luz, luz, luz]));
  }
  assert.deepEqual(desvios, []);
});

test('pixels that are not square, and a name like a numbered sequence, give the picture as it is shown', async () => {
  // If the stored square were shown as it is, it would fill the frame, and the bar looked for at y
  // 0.2 would be missing.
  const largo = await cartao('wide.mp4', LARGO);
  // For ffmpeg, %d in an image name stands for a running number. The card is made under a plain
  // name and copied, because the pattern would count when writing as well.
  const numerada = join(pastaDeTeste(), '100%d.png');
  await copyFile(await cartao('plain.png', []), numerada);
  const casos = [
    ...Object.entries(TRATAMENTOS).map(([caso, tratamento]) => ({ caso, caminho: largo, ...tratamento })),
    { caso: '100%d.png', caminho: numerada },
  ];
  const ler = await exibir({ encaixe: 'barras', trilhas: [trilha(casos)] });
  const desvios = casos.flatMap(({ caso }, i) => [
    ...desviosDoCartao(caso, ler, i),
    ...desvio(`bar, ${caso}`, ler(i, 0.7, 0.2), [0, 0, 0]),
  ]);
  assert.deepEqual(desvios, []);
});

test("a clip shows at the smaller of its track's opacity and its own", async () => {
  const caminho = await lisa('white');
  // Pieces that follow each other in one file, which are otherwise drawn as one.
  const pedacos = (opacidades: number[]): object[] =>
    opacidades.map((opacidade, i) => ({ caminho, entrada: i * PASSO, saida: (i + 1) * PASSO, opacidade }));
  // White over black makes the level 255 times the opacity. A track at 0.4 and a piece at 0.8 give
  // 102, the smaller; multiplied they would give 82.
  const casos = [
    { daTrilha: 1, proprias: [1, 0.5, 0, 1], vistos: [255, 128, 0, 255] },
    { daTrilha: 1, proprias: [0.6, 1, 0.2], vistos: [153, 255, 51] },
    { daTrilha: 0.4, proprias: [1, 0.8, 0.2], vistos: [102, 102, 51] },
  ];
  for (const { daTrilha, proprias, vistos } of casos) {
    const ler = await exibir({ trilhas: [trilha(pedacos(proprias), { opacidade: daTrilha })] });
    assert.deepEqual(
      vistos.flatMap((luz, i) => desvio(`${proprias}`, ler(i), [luz, luz, luz])),
      [],
    );
  }
});

test('the bar of the transition has one colour in eight bits and in ten', async () => {
  const caminho = await lisa('black');
  // The transition takes the last 0.2 of the first clip's 0.3 seconds, which are frames 3 to 8.
  const clipes = [
    { caminho, saida: 0.3, transicao: 'barra', transicaoDuracao: 0.2 },
    { caminho, inicio: 0.3, saida: 0.3 },
  ];
  for (const pix of ['yuv420p', 'yuv422p10le']) {
    // The first clip is longer than PASSO, so the reader's number is no longer a clip: 2 stands
    // for frame 2 * 3 + 1 = 7, four after the transition's first.
    const ler = await exibir({ trilhas: [trilha(clipes)] }, { pix });
    // Four of the transition's six frames have passed.
    assert.deepEqual(desvio(pix, ler(2, 4 / 6), [255, 184, 255]), []);
  }
});
