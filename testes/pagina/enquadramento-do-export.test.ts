// The stage's framing beside the export's: for each fit, one small film with a clip of a chart for each case.

import assert from 'node:assert/strict';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { renderizar } from '../../motor/quobrin.ts';
import { midia, pastaDeTeste } from '../midia.ts';
import { puxar, selecionarClipe } from './alcas.ts';
import { LADO, ler } from './lado-a-lado.ts';
import { montarEdicao, SEM_MINIATURAS } from './marcados.ts';
import { abrirPagina, nosVideos } from './pagina.ts';
import { mostrar } from './previa-parada.ts';

/**
 * Names the one case that has no fields of its own: its zoom comes from dragging in the page, so
 * the loop has to recognise it by this key. Two spellings would leave the clip unzoomed and the
 * case would prove nothing.
 */
const COM_AS_ALCAS = 'zoomed with the handles';

/** The keyframes of a clip are for a frame of this shape. */
const feitas = (proporcao: number, encaixe = 'cortar') => ({ _quadroDasChaves: { proporcao, encaixe } });

/**
 * These seven cases run under all three fits. Insertion order matters, because a case's position
 * becomes its clip's index on the timeline, in the screenshots and in the film.
 */
const EM_TODO_ENCAIXE: Record<string, object> = {
  mirrored: { espelhar: true },
  'quarter-turned': { girar: 90 },
  stretched: { esticarX: 1.6, esticarY: 0.8 },
  'all three, zoomed and graded': {
    espelhar: true,
    girar: 270,
    esticarY: 0.6,
    chaves: [{ t: 0, escala: 1.1, x: 0.04 }],
    cor: { curvaM: '0/0 0.5/0.51 1/1' },
  },
  'zoomed for another frame': { chaves: [{ t: 0, escala: 2.4, x: 0.1 }], ...feitas(16 / 9, 'barras') },
  'keyed, and put aside past its edge': {
    chroma: { cor: '#32E632', similaridade: 0.1, suavidade: 0, despill: false },
    chaves: [{ t: 0, escala: 1.2, x: 0.4, y: -0.4 }],
    ...feitas(9 / 16, 'seguir'),
  },
  'a ready move from where the picture stands, turned': {
    movimento: 'panDireita',
    movimentoForca: 1.6,
    chaves: [{ t: 0, escala: 1.3, x: 0.05, rotacao: 30 }],
    ...feitas(9 / 16),
  },
};

/**
 * Added for 'cortar' alone, which brings that test to 23 clips. Where two keys stand at 0 and 0.1
 * s, the compared frame at 1/30 s falls between them, so the interpolation is compared too.
 */
const CAMERAS: Record<string, object> = {
  'the side that the frame cuts off': { chaves: [{ t: 0, x: 0.16 }], ...feitas(9 / 16) },
  'its other side, from close by, quarter-turned': {
    girar: 90,
    chaves: [{ t: 0, escala: 1.2, x: -0.9 }],
    ...feitas(9 / 16),
  },
  'on the way to a side': {
    chaves: [
      { t: 0, x: -0.16 },
      { t: 0.1, x: 0.16 },
    ],
    ...feitas(9 / 16),
  },
  [COM_AS_ALCAS]: {},
  'scaled below 1': { chaves: [{ t: 0, escala: 0.5, x: 0.2 }] },
  'shifted past the edge': { chaves: [{ t: 0, escala: 1.5, x: 0.9, y: -0.9 }] },
  'shifted and turned': { chaves: [{ t: 0, escala: 1.6, x: 0.2, y: -0.1, rotacao: 25 }] },
  'keys over a ready move': { chaves: [{ t: 0 }, { t: 0.1, escala: 2 }], movimento: 'panCima' },
  'the end of a ready move, in a piece of its clip': {
    movimento: 'panEsquerda',
    movimentoForca: 1.8,
    _parteDoMovimento: { movimento: 'panEsquerda', de: 0.7, ate: 1 },
  },
  'a face, quarter-turned': { girar: 90, esticarX: 1.2, rosto: { chaves: [{ t: 0, x: 0.4, y: 0.5 }] } },
  ...Object.fromEntries(
    ['aproximar', 'afastar', 'panDireita', 'panEsquerda', 'panCima', 'panBaixo'].map((movimento) => [
      movimento,
      { movimento, movimentoForca: 1.8, chaves: [{ t: 0 }] },
    ]),
  ),
};

/** Frames of each clip. The second is compared: at the middle one, opposite moves look alike. */
const QUADROS = 4;
/**
 * Together with QUADROS it sets a clip's length: 4 / 30, about 0.133 s. The chart's default 0.3 s
 * covers that.
 */
const FPS = 30;
/** Pixels. With the one that an edge cuts, they make 1 % of the frame. */
const FOLGA = 1;

/** The chart has a colour for each quarter, chequered light and dark. */
const QUARTOS = ['100', '010', '001', '110'];
/**
 * Turns a quarter's three digits into levels: '110' gives 230, 230, 50 when light and 150, 150, 50
 * when dark. Unlit channels stay at 50, so no square is as black as the bars.
 */
const corDaCasa = (quarto: string, clara: boolean): number[] =>
  [...quarto].map((aceso) => (aceso === '0' ? 50 : clara ? 230 : 150));
/** The bars and the light squares are compared: a blurred fill can take the colour of a dark square. */
const CORES = [[0, 0, 0], ...QUARTOS.map((quarto) => corDaCasa(quarto, true))];

for (const encaixe of ['cortar', 'barras', 'desfoque']) {
  test(`stage and exported frame agree within 1 % of the frame: ${encaixe}`, async (t) => {
    const casos = Object.entries({ ...EM_TODO_ENCAIXE, ...(encaixe === 'cortar' ? CAMERAS : {}) });
    const pagina = await abrirPagina(t, SEM_MINIATURAS);
    const caminho = await nosVideos(filmarCartela(), `xadrez-${encaixe}.mp4`);
    const dura = QUADROS / FPS;
    // Clips lie end to end, so clip i covers the film's frames 4i to 4i + 3. A case's own fields
    // are spread last.
    const clipes = casos.map(([, campos], i) => ({ caminho, inicio: i * dura, saida: dura, ...campos }));
    const ajustes = { encaixe, resolucao: '1080p', fps: FPS, codec: 'h264', nitidez: 0, denoise: 0 };
    await montarEdicao(pagina, [{ id: 'v', tipo: 'video', clipes }], ajustes);

    const vistos: Buffer[] = [];
    for (const [i, [nome]] of casos.entries()) {
      // One frame past the clip's start: for clip 2 that is 8/30 + 1/30 s, frame 9, the same frame
      // that the select filter below takes from the film.
      await mostrar(pagina, i * dura + 1 / FPS);
      if (nome === COM_AS_ALCAS) await ampliarComAsAlcas(pagina, i);
      // The blurred fill has a video element of its own, which may still be seeking when the main
      // picture is ready.
      if (encaixe === 'desfoque') await pagina.waitForFunction(fundoPronto);
      vistos.push(await pagina.screenshot({ clip: (await pagina.locator('#quadro').boundingBox())! }));
    }
    const saida = join(pastaDeTeste(), `${encaixe}.mp4`);
    // Read after the loop, because the dragging there changes the project. Taken earlier, the
    // export would lack the zoom that the screenshot shows.
    const projeto = JSON.parse(await pagina.evaluate(() => JSON.stringify(window.APP.projeto)));
    await renderizar({ ...projeto, saida }, { aviso: () => {} });
    // The screenshots go in as one stream of images, in the order of the cases, so picture i
    // belongs to case i. The 'null' filter passes them on unchanged.
    const noPalco = await ler(['-f', 'image2pipe', '-i', '-'], 'null', Buffer.concat(vistos));
    // Keeps frames 1, 5, 9 and so on, one for each clip, so that index i means the same case here
    // as among the screenshots.
    const noFilme = await ler(['-i', saida], `select='eq(mod(n,${QUADROS}),1)'`);

    const fora = casos.flatMap(([nome], i) => {
      const [visto, exportado] = [imagem(noPalco, i), imagem(noFilme, i)];
      const { comparados, errados } = comparar(visto, exportado);
      // The minimum of 2000 points keeps an empty comparison from passing: a film without any
      // chart colour would have no errors, but nothing compared either.
      if (errados || comparados < 2000) return [`${nome}: ${errados} of ${comparados} points differ`];
      // The two fills differ in blur and brightness, but show the same quarters in their corners.
      return encaixe !== 'desfoque' || cantos(visto) === cantos(exportado)
        ? []
        : [`${nome}: the fill differs`];
    });
    assert.deepEqual(fora, []);
  });
}

test('near the end of a transition the incoming clip has its own place on the stage, as in the film', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  // One chart is tall and the other wide, so an incoming clip drawn with the outgoing one's
  // geometry would land elsewhere. Both last 1.4 s, beyond the 1.3 s used.
  const [alta, larga] = await Promise.all([
    nosVideos(filmarCartela(1.4), 'alta.mp4'),
    nosVideos(filmarCartela(1.4, '640:360'), 'larga.mp4'),
  ]);
  const clipes = [
    { caminho: alta, saida: 1.3, girar: 90, transicao: 'fade', transicaoDuracao: 1 },
    { caminho: larga, inicio: 0.3, saida: 1.3, espelhar: true, chaves: [{ t: 0, escala: 1.3, x: 0.1 }] },
  ];
  // The clips overlap from 0.3 to 1.3 s, which is the whole fade. Frame 39 would be at 1.3 s, so
  // 38 is the last one inside it, when the incoming clip covers nearly everything.
  const ultimo = Math.round(1.3 * FPS) - 1;
  const fora: string[] = [];
  for (const encaixe of ['cortar', 'barras', 'desfoque']) {
    const ajustes = { encaixe, resolucao: '1080p', fps: FPS, codec: 'h264', nitidez: 0, denoise: 0 };
    await montarEdicao(pagina, [{ id: 'v', tipo: 'video', clipes }], ajustes);
    await mostrar(pagina, ultimo / FPS);
    const foto = await pagina.screenshot({ clip: (await pagina.locator('#quadro').boundingBox())! });
    const saida = join(pastaDeTeste(), `transicao-${encaixe}.mp4`);
    const projeto = JSON.parse(await pagina.evaluate(() => JSON.stringify(window.APP.projeto)));
    await renderizar({ ...projeto, saida }, { aviso: () => {} });
    const visto = imagem(await ler(['-f', 'image2pipe', '-i', '-'], 'null', foto), 0);
    const exportado = imagem(await ler(['-i', saida], `select='eq(n,${ultimo})'`), 0);
    const { comparados, errados } = comparar(visto, exportado);
    if (errados || comparados < 2000) fora.push(`${encaixe}: ${errados} of ${comparados} points differ`);
    if (cantos(visto) !== cantos(exportado)) fora.push(`${encaixe}: the fill differs`);
  }
  assert.deepEqual(fora, []);
});

async function filmarCartela(segundos = 0.3, tamanho = '384:512'): Promise<string> {
  const [colunas, linhas] = [6, 8];
  // Column 3 onwards adds 1 to the quarter and row 4 onwards adds 2. Square (4, 5) is therefore
  // quarter 3, '110', and dark because 4 + 5 is odd.
  const casas = Array.from({ length: colunas * linhas }, (_, i) => {
    const [x, y] = [i % colunas, Math.floor(i / colunas)];
    return corDaCasa(QUARTOS[Number(x >= colunas / 2) + 2 * Number(y >= linhas / 2)]!, (x + y) % 2 === 0);
  });
  const desenho = join(pastaDeTeste(), 'xadrez.ppm');
  await writeFile(desenho, [Buffer.from(`P6 ${colunas} ${linhas} 255\n`), Buffer.from(casas.flat())]);
  // Nearest-neighbour scaling keeps the squares' edges hard; at 384 by 512 each source pixel
  // becomes 64 by 64. The bt709 matrix must match the colour tags written below, or decoders would
  // shift the colours.
  const filtros = `scale=${tamanho}:flags=neighbor,format=rgb24,scale=out_color_matrix=bt709,format=yuv420p`;
  return midia('xadrez.mp4', [
    ...['-loop', '1', '-r', String(FPS), '-t', String(segundos), '-i', desenho, '-vf', filtros, '-crf', '4'],
    ...['-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709'],
  ]);
}

async function ampliarComAsAlcas(pagina: Page, indice: number): Promise<void> {
  await selecionarClipe(pagina, indice);
  await puxar(pagina, '[data-canto="ne"]', 90, -10);
  await puxar(pagina, '#gizmo', 40, 15);
  const escala = await pagina.evaluate((i) => {
    // The selection is dropped before the caller takes its screenshot.
    window.selecionar(null);
    return window.APP.projeto.trilhas[0]!.clipes[i]!.chaves?.[0]?.escala;
  }, indice);
  // A missing keyframe fails here as well: Number(undefined) is NaN, and NaN > 1.15 is false.
  assert.ok(Number(escala) > 1.15);
}

/**
 * Runs inside the page, so it can't use anything from this module. During a seek the element may
 * still hold its old frame, hence the second condition.
 */
function fundoPronto(): boolean {
  const fundo = document.querySelector<HTMLVideoElement>('#video-fundo')!;
  return fundo.readyState >= fundo.HAVE_CURRENT_DATA && !fundo.seeking;
}

/** Red, green and blue at a point. */
type Imagem = (x: number, y: number) => number[];

function imagem(niveis: Buffer, indice: number): Imagem {
  return (x, y) => {
    // Pictures follow one another as rows of LADO pixels with three bytes each; picture 1 starts
    // at byte LADO * LADO * 3.
    const byte = ((indice * LADO + y) * LADO + x) * 3;
    return [...niveis.subarray(byte, byte + 3)];
  };
}

/** Wherever the film shows one colour of the chart for 1 % all around, the stage must show that colour. */
function comparar(visto: Imagem, exportado: Imagem): { comparados: number; errados: number } {
  const perto = (a: number[], b: number[], niveis: number): boolean =>
    a.every((nivel, canal) => Math.abs(nivel - b[canal]!) <= niveis);
  const conta = { comparados: 0, errados: 0 };
  const redor = [-FOLGA, 0, FOLGA];
  // Starting one pixel in keeps the neighbours read below inside the picture.
  for (let y = FOLGA; y < LADO - FOLGA; y++) {
    for (let x = FOLGA; x < LADO - FOLGA; x++) {
      const centro = exportado(x, y);
      const cor = CORES.find((uma) => perto(uma, centro, 7));
      // All nine pixels around the point must have the colour, so points on the edge of a square
      // drop out and a shift of one pixel is forgiven.
      if (!cor || !redor.every((dx) => redor.every((dy) => perto(cor, exportado(x + dx, y + dy), 7))))
        continue;
      conta.comparados += 1;
      // The stage gets a wider tolerance than the film, yet 40 is half the 80 levels between light
      // and dark, so a dark square can't pass for a light one.
      if (!perto(cor, visto(x, y), 40)) conta.errados += 1;
    }
  }
  return conta;
}

/** The channels that are lit near each corner. */
function cantos(quadro: Imagem): string {
  const beiras = [10, LADO - 10];
  // Measured against the brightest channel, so brightness cancels out: 200, 190, 40 and 100, 95,
  // 20 both give '110'. Pure black gives '000', since 0 is not greater than 0.
  const acesos = (cor: number[]): string =>
    cor.map((nivel) => Number(nivel > 0.6 * Math.max(...cor))).join('');
  return beiras.flatMap((y) => beiras.map((x) => acesos(quadro(x, y)))).join(' ');
}
