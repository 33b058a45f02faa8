// Titles, captions and the watermark on the stage, beside the same moments of the export.

import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { exec } from '../../motor/lib/programas/ff.ts';
import { renderizar } from '../../motor/quobrin.ts';
import { midia, pastaDeTeste } from '../midia.ts';
import { montarEdicao } from './marcados.ts';
import { abrirPagina, nosVideos } from './pagina.ts';
import { levarAgulha, mostrar } from './previa-parada.ts';

/**
 * Times are worked out from whole frames divided by this, so that the stage and the film are
 * compared at the same frame.
 */
const FPS = 24;
/** Frames of a card, and the one that is compared. Every frame with words on it is costly to export. */
const DA_LEGENDA = { quadros: 8, visto: 6 };
/** A title has come in by then, and not begun to fade. */
const DO_TITULO = { quadros: 18, visto: 10 };
/** Both pictures are read at this size, and may differ by 2 % of it. */
const [L, A] = [360, 360];
/**
 * At 360 pixels a side this is 7.2, so an edge may be seven pixels off.
 */
const TOLERANCIA = 0.02;

const TEXTO = 'Você nunca mais esquece isto';
/** The third word is spoken from 0.04 s to 0.28 s. */
const cronometrar = (falado: string) =>
  falado.split(' ').map((texto, i) => {
    // Each word takes two neighbouring times, and its end is the start of the next: the third one
    // (i = 2) gets 0.04 and 0.28. Six times serve five words at most; a sixth would have no end.
    const [de, ate] = [0, 0.02, 0.04, 0.28, 0.3, 0.33].slice(i);
    return { texto, de, ate };
  });
const PALAVRAS = cronometrar(TEXTO);

/** Wider than its line. */
const COMPRIDA = [{ texto: 'Responsabilidade', de: 0, ate: 0.3 }];

/**
 * Each entry holds just what differs from the common card built in the test. Without `palavras` of
 * its own it gets the five timed words of `TEXTO`.
 */
const LEGENDAS: object[] = [
  { animacao: 'karaoke', posicao: 'baixo', palavras: cronometrar('זה עולה 50 שקלים.') },
  { animacao: 'impacto', posicao: 'topo' },
  { animacao: 'vultren', deslocaX: 0.05, deslocaY: -0.2, sfx: 'orbita' },
  { animacao: 'capsula', posicao: 'topo', tamanho: 1.7 },
  { animacao: 'tarja', posicao: 'baixo', maiusculas: false, palavras: cronometrar('🎉 Só você→nós sabemos') },
  { animacao: 'acumular', posicao: 'baixo', tamanho: 1.4, deslocaX: -0.04 },
  { animacao: 'girar', tamanho: 0.6, fonte: '' },
  { animacao: 'impacto', palavras: COMPRIDA },
  { animacao: 'salto', tamanho: 1.8, palavras: COMPRIDA },
];
/**
 * `palavras: null` takes the common timed words away, which leaves a text that was typed. The
 * entries without it keep those words and differ in style alone.
 */
const TITULOS: object[] = [
  { animacao: 'surgir', posicao: 'topo', tamanho: 1.6 },
  { palavras: null, texto: 'Inconstitucionalissimamente ✨', tamanho: 1.5 },
  { animacao: 'subir', posicao: 'baixo', estilo: 'sombra', deslocaX: 0.03, deslocaY: 0.1 },
  { palavras: null, texto: '初心者向け 動画編集を楽にする三つのコツ、教えます！' },
  { palavras: null, texto: '\n300 g de arroz\n2 ovos\n\nVela rosa por R$ 39,90\n', posicao: 'baixo' },
  { palavras: null, texto: 'Duas linhas\nde um arquivo', origem: 'srt' },
  // Nobody says them: they light up all the same, in the lines that were typed.
  { animacao: 'salto', palavras: null, texto: '300 g de arroz\n2 ovos\n1 cebola', posicao: 'topo' },
  { animacao: 'karaoke', palavras: null, texto: 'Você nunca mais\nesquece', posicao: 'nenhures' },
];

const CASOS = [...LEGENDAS, ...TITULOS];

/** One card after the other. `visto` counts frames from the start of the film. */
const TEMPOS = [...LEGENDAS.map(() => DA_LEGENDA), ...TITULOS.map(() => DO_TITULO)].map((um, i, todos) => {
  const de = todos.slice(0, i).reduce((soma, { quadros }) => soma + quadros, 0);
  return { inicio: de / FPS, fim: (de + um.quadros) / FPS, visto: de + um.visto };
});

type Cor = readonly [number, number, number];
/**
 * `lit word` is the `corAtiva` of the cards and `logo` the red of the image made below. They lie
 * far enough from each other and from the blue background to be told apart.
 */
const CORES: Record<string, Cor> = { words: [255, 255, 255], 'lit word': [0, 255, 0], logo: [255, 0, 0] };

test('stage and export show the same words and the logo at seventeen moments, within 2 % of the frame', async (t) => {
  const pagina = await abrirPagina(t);
  const fundo = midia('azul.mp4', ['-f', 'lavfi', '-i', `color=0x203080:s=90x90:r=${FPS}:d=8`]);
  // A red block of 40x20 inside a transparent canvas of 80x60: the empty rim must count towards
  // size and place on both sides. The rim is white, so a lost alpha channel would show up in the
  // bounds of the words.
  const logo = midia('logo.png', [
    ...['-f', 'lavfi', '-i', 'color=red:s=40x20,format=rgba,pad=80:60:20:20:color=white@0', '-frames:v', '1'],
  ]);
  const fonte = await pagina.evaluate(() => window.APP.catalogo!.fontes[0]!.id);
  // `campos` is spread last, so whatever a case names wins over the common values.
  const textos = CASOS.map((campos, i) => ({
    texto: TEXTO,
    inicio: TEMPOS[i]!.inicio,
    fim: TEMPOS[i]!.fim,
    palavras: PALAVRAS,
    fonte,
    corAtiva: '#00FF00',
    ...campos,
  }));
  // The texts must not take on the clip's framing; the last one stands over a gap.
  const vao = TEMPOS.at(-1)!;
  // The clip ends where the last text starts and the next one begins where that text ends, which
  // leaves the gap between two clips.
  const clipe = {
    caminho: await nosVideos(fundo, 'azul.mp4'),
    saida: vao.inicio,
    espelhar: true,
    esticarX: 1.5,
  };
  const trilhas = [
    { id: 'v', tipo: 'video', clipes: [clipe, { caminho: clipe.caminho, inicio: vao.fim, saida: 0.2 }] },
    { id: 't', tipo: 'texto', clipes: [], textos },
  ] as const;
  await montarEdicao(pagina, trilhas, {
    formato: '1:1',
    resolucao: '1080p',
    fps: FPS,
    codec: 'h264',
    nitidez: 0,
    denoise: 0,
    marca: { arquivo: await nosVideos(logo, 'logo.png'), tamanho: 0.3, margem: 0, opacidade: 1 },
  });
  // A picture taken before the logo and the font have loaded would show neither, and differ from
  // the film for that reason alone.
  await pagina.waitForFunction(
    () => window.EFEITOS.marcaImg?.complete && [...document.fonts].some(({ family }) => family === 'qbf-0'),
  );

  const vistos: Buffer[] = [];
  for (const tempo of TEMPOS) {
    // `vao` is the very object in `TEMPOS`, so the comparison picks the one moment without a clip
    // under it, which is reached in another way.
    await (tempo === vao ? levarAgulha : mostrar)(pagina, tempo.visto / FPS);
    vistos.push(await pagina.screenshot({ clip: (await pagina.locator('#quadro').boundingBox())! }));
  }
  const saida = join(pastaDeTeste(), 'textos.mp4');
  // The film is made from the page's own project, as plain data, so both sides start from the same
  // values.
  const projeto = JSON.parse(await pagina.evaluate(() => JSON.stringify(window.APP.projeto)));
  await renderizar({ ...projeto, saida }, { aviso: () => {} });
  const noPalco = await ler(['-f', 'image2pipe', '-i', '-'], 'null', Buffer.concat(vistos));
  // `visto` grows from card to card, so the chosen frames come out in the order of `CASOS`, and
  // picture i belongs to case i on both sides.
  const noFilme = await ler(
    ['-i', saida],
    `select='${TEMPOS.map(({ visto }) => `eq(n,${visto})`).join('+')}'`,
  );

  // Gathers the differences of all cases and colours before asserting, so that one run names every
  // case that is off.
  const fora = CASOS.flatMap((caso, i) =>
    Object.entries(CORES).flatMap(([nome, cor]) => {
      const [visto, exportado] = [limites(noPalco, i, cor), limites(noFilme, i, cor)];
      return iguais(visto, exportado)
        ? []
        : [`${nome} of ${JSON.stringify(caso)}: ${visto} on the stage, ${exportado} in the film`];
    }),
  );
  assert.deepEqual(fora, []);
  // Two empty pictures would also count as equal. These numbers, in the order of `CORES`, make
  // sure that the film does show words in 14 cases, a lit word in 11 and the logo in all 17.
  assert.deepEqual(
    Object.values(CORES).map((cor) => CASOS.filter((_, i) => limites(noFilme, i, cor).length).length),
    [14, 11, 17],
  );
});

// Looks at each entrance a few frames after its card begins, while the word is still moving. The
// green of the lit word is what gets measured.
test('a word comes on at the same places on the stage as in the film, upright and wide', async (t) => {
  const pagina = await abrirPagina(t);
  const azul = midia('azul.mp4', ['-f', 'lavfi', '-i', `color=0x203080:s=90x90:r=${FPS}:d=5`]);
  const caminho = await nosVideos(azul, 'azul.mp4');
  const animacoes = ['queda', 'gigante', 'deslizar', 'pop', 'onda', 'elastico', 'cinema'];
  const daCartela = 8;
  const vistosDeCada = [1, 2, 4, 6];
  const textos = animacoes.map((animacao, i) => ({
    texto: 'Isto muda tudo',
    // At another part of a frame in each card.
    palavras: ['Isto', 'muda', 'tudo'].map((palavra, n) => ({
      texto: palavra,
      de: 0.3 * n + i / animacoes.length / FPS,
      ate: 1,
    })),
    posicao: 'centro',
    corAtiva: '#00FF00',
    animacao,
    inicio: (i * daCartela) / FPS,
    fim: ((i + 1) * daCartela) / FPS,
  }));
  // Frame numbers from the start of the film: four frames into the third card is 2 * 8 + 4 = 20.
  const momentos = animacoes.flatMap((animacao, i) =>
    vistosDeCada.map((n) => ({ nome: `${animacao} after ${n} frames`, quadro: i * daCartela + n })),
  );
  const fora: string[] = [];
  for (const formato of ['9:16', '16:9']) {
    const trilhas = [
      { id: 'v', tipo: 'video', clipes: [{ caminho, saida: textos.at(-1)!.fim }] },
      { id: 't', tipo: 'texto', clipes: [], textos },
    ];
    const ajustes = { formato, encaixe: 'cortar', resolucao: '1080p', fps: FPS, codec: 'h264', nitidez: 0 };
    await montarEdicao(pagina, trilhas, ajustes);
    const vistos: Buffer[] = [];
    for (const { quadro } of momentos) {
      await mostrar(pagina, quadro / FPS);
      vistos.push(await pagina.screenshot({ clip: (await pagina.locator('#quadro').boundingBox())! }));
    }
    // The colon of the format is replaced because some systems do not allow it in a file name.
    const saida = join(pastaDeTeste(), `entradas-${formato.replace(':', 'x')}.mp4`);
    const projeto = JSON.parse(await pagina.evaluate(() => JSON.stringify(window.APP.projeto)));
    await renderizar({ ...projeto, saida }, { aviso: () => {} });
    const noPalco = await ler(['-f', 'image2pipe', '-i', '-'], 'null', Buffer.concat(vistos));
    const escolhidos = momentos.map(({ quadro }) => `eq(n,${quadro})`).join('+');
    const noFilme = await ler(['-i', saida], `select='${escolhidos}'`);
    for (const [i, { nome }] of momentos.entries()) {
      const [visto, exportado] = [noPalco, noFilme].map((um) => limites(um, i, CORES['lit word']!));
      if (!iguais(visto!, exportado!))
        fora.push(`${formato}, ${nome}: ${visto} on the stage, ${exportado} in the film`);
    }
  }
  assert.deepEqual(fora, []);
});

/**
 * Returns the pictures as raw bytes, one after the other, with 360 * 360 * 3 = 388800 bytes each.
 * Pictures of any shape are squeezed into that square, so positions can be compared as fractions.
 */
function ler(entrada: string[], filtro: string, input?: Buffer): Promise<Buffer> {
  // `passthrough` writes just the frames that were selected; a constant rate would fill the gaps
  // between them with repeats.
  const cru = ['-fps_mode', 'passthrough', '-pix_fmt', 'rgb24', '-f', 'rawvideo', '-'];
  return exec(
    ['-v', 'error', ...entrada, '-vf', `${filtro},format=gbrp,scale=${L}:${A}:flags=area`, ...cru],
    {
      encoding: 'buffer',
      ...(input && { input }),
    },
  );
}

/**
 * The lengths differ when one side shows the colour and the other does not, which counts as a
 * difference. Two empty lists are equal.
 */
function iguais(visto: readonly number[], exportado: readonly number[]): boolean {
  return (
    visto.length === exportado.length &&
    exportado.every((lado, n) => Math.abs(lado - visto[n]!) <= TOLERANCIA)
  );
}

/** Left, right, top and bottom of all that has a colour, as fractions of the frame; none where nothing has. */
function limites(quadros: Buffer, indice: number, cor: Cor): number[] {
  const [xs, ys] = [new Set<number>(), new Set<number>()];
  for (let ponto = 0; ponto < L * A; ponto++) {
    // Three bytes a pixel, after the whole pictures that come before: picture 1 begins at byte
    // 388800.
    const byte = (indice * L * A + ponto) * 3;
    // Each channel may be 70 off, which lets in softened edges: a green pixel needs at least 185
    // of green and at most 70 of red and of blue.
    if (cor.some((nivel, canal) => Math.abs(quadros[byte + canal]! - nivel) > 70)) continue;
    xs.add((ponto % L) / L);
    ys.add(Math.floor(ponto / L) / A);
  }
  // The check for an empty set is needed because `Math.min` and `Math.max` of nothing give
  // infinities.
  return xs.size ? [xs, ys].flatMap((eixo) => [Math.min(...eixo), Math.max(...eixo)]) : [];
}
