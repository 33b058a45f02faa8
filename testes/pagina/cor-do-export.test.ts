// The preview beside the export: one film with a clip for each case, and the same frames as the screen
// shows them.

import assert from 'node:assert/strict';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { COR_PADRAO } from '../../comum/cor.ts';
import { CLIPE_PADRAO } from '../../comum/projeto.ts';
import { exec } from '../../motor/lib/programas/ff.ts';
import { renderizar } from '../../motor/quobrin.ts';
import { midia, pastaDeTeste } from '../midia.ts';
import { abrirAba, apontarNaCurva, botao } from './inspetor.ts';
import { montarEdicao, SEM_MINIATURAS } from './marcados.ts';
import { abrirPagina, nosVideos } from './pagina.ts';
import { mostrar } from './previa-parada.ts';
import { esperarTexto } from './projetos.ts';

/** Eight by four flat patches. The square film shows the four columns in the middle. */
const CARTELA = `
  c04040 40c040 080808 202020 404040 606060 4040c0 c0c040
  40c0c0 c040c0 808080 a0a0a0 c8c8c8 f0f0f0 804020 208040
  204080 e08060 c89078 5878a0 587040 8878b0 60e080 8060e0
  a02060 60a020 a85050 50a060 c0b050 48a0b0 2060a0 e0e0a0`;
/** Patches along a side of the film. */
const LADO = 4;

const LUT = 'lut:Cinema/Azul e laranja.cube';
/**
 * Each point is input/output, from 0 to 1. curvaM deepens the shadows and lifts the lights, and
 * curvaR starts at 0.1, so even black gets some red.
 */
const CURVAS = {
  curvaM: '0/0 0.25/0.15 0.75/0.85 1/1',
  curvaR: '0/0.1 0.5/0.65 1/1',
  curvaG: '0/0 0.5/0.45 1/1',
  curvaB: '0/0 0.5/0.6 1/0.9',
};

/**
 * The same patch must stand at the same place. Without a GPU the browser itself shows a plain video's blue
 * a few levels off, still far less than lies between two patches.
 */
const ENQUADRADOS: Record<string, object> = {
  untouched: {},
  'zoom and shift': { chaves: [{ t: 0, escala: 2, x: 0.25, y: -0.25 }] },
  'zoom half-way, graded': { chaves: [{ t: 0 }, { t: 0.2, escala: 3 }], cor: { exposicao: -1 } },
  rotation: { chaves: [{ t: 0, rotacao: 90 }] },
  stretch: { esticarX: 2 },
  'mirrored, stretched upwards': { espelhar: true, esticarY: 1.5 },
  'quarter-turned': { girar: 90 },
  'end of a ready move': {
    movimento: 'aproximar',
    movimentoForca: 2,
    _parteDoMovimento: { movimento: 'aproximar', de: 0.9, ate: 1 },
  },
  face: { rosto: { chaves: [{ t: 0, x: 0.375, y: 0.5 }] } },
  'face, graded': { rosto: { chaves: [{ t: 0, x: 0.9, y: 0.5 }] }, cor: { exposicao: -1 } },
};

/** Where page and render share the formula. */
const IGUAIS: Record<string, object> = {
  'exposure up': { cor: { exposicao: 0.6 } },
  'exposure down': { cor: { exposicao: -1.5 } },
  'brightness up': { cor: { brilho: 0.2 } },
  'brightness down': { cor: { brilho: -0.1 } },
  levels: { cor: { pretos: 0.08, brancos: 0.9 } },
  tint: { cor: { tint: 0.7 } },
  shadows: { cor: { sombras: { r: -0.15, b: 0.3 } } },
  midtones: { cor: { medios: { g: 0.3, b: -0.2 } } },
  highlights: { cor: { altas: { r: 0.3, b: -0.3 } } },
  'saturation up': { cor: { saturacao: 1.4 } },
  'no saturation': { cor: { saturacao: 0 } },
  curves: { cor: CURVAS },
  LUT: { cor: { lut: LUT } },
  'half a LUT': { cor: { lut: 'lut:Filme/Desbotado.cube', lutForca: 0.5 } },
  vignette: { vinheta: 0.5 },
  'key colour': { chroma: { cor: '#5878a0', similaridade: 0.05, suavidade: 0, despill: false } },
  'log profile': { log: 'slog3' },
  'log profile under a LUT': { log: 'hlg', logExposicao: -0.5, cor: { lut: LUT } },
};

/** Where they differ by design, and only lead the same way. */
const PARECIDOS: Record<string, object> = {
  contrast: { cor: { contraste: 1.4 } },
  gamma: { cor: { gama: 1.5 } },
  temperature: { cor: { temperatura: 0.7 } },
  hue: { cor: { matiz: 60 } },
  vibrance: { cor: { vibrance: 1 } },
  ...Object.fromEntries(
    ['quente', 'frio', 'cinema', 'tealorange', 'vivido', 'pastel', 'vintage', 'pb'].map((filtro) => [
      `look ${filtro}`,
      { filtro },
    ]),
  ),
};

/**
 * The order matters: the index of a case is the place of its clip in the film and of its colours
 * in both results, and "untouched" has to stay first as the base for the comparison of changes.
 * Names must differ across the three tables, or a later case replaces an earlier one.
 */
const CASOS = Object.entries({ ...ENQUADRADOS, ...IGUAIS, ...PARECIDOS });
/** The clip's fields that have no case here, by their reason. */
const SEM_CASO: Record<string, (keyof typeof CLIPE_PADRAO)[]> = {
  'which frame stands there': [
    ...(['caminho', 'inicio', 'entrada', 'saida', 'velocidade', 'envelopeVelocidade'] as const),
    ...(['reverso', 'congelar'] as const),
  ],
  sound: ['volume', 'mudo', 'fadeAudioEntrada', 'fadeAudioSaida', 'audio'],
  'lines on the timeline': ['mostrarEnvVel', 'mostrarChaves'],
  'only in the film, as the guide tells': ['suave', 'limparIA', 'fadeEntrada', 'fadeSaida', 'opacidade'],
  'in enquadramento-do-export.test.ts': ['transicao', 'transicaoDuracao'],
  'in recorte-no-mac.test.ts, which makes the mask': ['recorte'],
};
/** Seconds of each clip, of which the middle frame is compared. */
const DURA = 0.2;
/**
 * With "cortar" the picture fills the frame and loses its sides: the film of two by one becomes
 * 2160 by 1080 behind a square of 1080, which leaves four of the eight columns.
 */
const FILME = {
  formato: '1:1',
  resolucao: '1080p',
  codec: 'h264',
  encaixe: 'cortar',
  nitidez: 0,
  denoise: 0,
};

test('every control of the picture has a case in which the preview is held against the export', () => {
  // A case counts for each field it sets on the clip, and also for each one inside its colour
  // record.
  const comCaso = CASOS.flatMap(([, campos]) => [
    ...Object.keys(campos),
    ...('cor' in campos ? Object.keys(Object(campos.cor)) : []),
  ]);
  const controles = [...Object.keys(COR_PADRAO), ...Object.keys(CLIPE_PADRAO)];
  // The lists must match in both directions. A new field in the default records fails until it
  // gets a case or a reason, and a field with a reason fails once a case covers it.
  assert.deepEqual(
    controles.filter((controle) => !comCaso.includes(controle)).sort(),
    Object.values(SEM_CASO).flat().sort(),
  );
});

test('the preview stands within three levels of the export where they share the formula, and leads the same way elsewhere', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const caminho = await nosVideos(filmarCartela(), 'cartela.mp4');
  // Clips follow each other without a gap: case 0 runs from 0 to 0.2 s, case 1 from 0.2 to 0.4 s.
  const clipes = CASOS.map(([, campos], i) => ({ caminho, inicio: i * DURA, saida: DURA, ...campos }));
  const projeto = {
    ...FILME,
    trilhas: [{ id: 'v', tipo: 'video', clipes }],
  };
  await montarEdicao(pagina, projeto.trilhas, projeto);
  const [exportados, vistos] = await Promise.all([exportar(projeto), ver(pagina)]);

  // Failures are gathered rather than thrown one by one, so a single run names each case that is
  // off.
  const fora = CASOS.flatMap(([nome], i) => {
    if (!(nome in PARECIDOS)) {
      // The worst channel of the worst patch decides. Shared formulas get 3 levels, framing cases
      // 8, since there only the place of a patch is in question.
      const desvio = Math.max(...menos(vistos[i]!, exportados[i]!).map(Math.abs));
      return desvio <= (nome in IGUAIS ? 3 : 8) ? [] : [`${nome}: ${desvio} levels away`];
    }
    // Each side is measured against its own untouched clip, so a constant difference between
    // screen and film drops out and only the direction of the change is compared. If one side does
    // not change at all, the result is NaN, which fails the test below as well.
    const acordo = cosseno(menos(vistos[i]!, vistos[0]!), menos(exportados[i]!, exportados[0]!));
    return acordo > 0.25 ? [] : [`${nome}: the changes agree by ${acordo.toFixed(2)}`];
  });
  assert.deepEqual(fora, []);
});

test('a vignette stands within four levels of the export over the whole frame', async (t) => {
  // JavaScript puts the key "1" before "0.02", as whole-number keys come first in an object. That
  // does no harm, because the clips and the names below are both read from this object in the same
  // order.
  const casos: Record<string, object> = {
    ...Object.fromEntries([0.02, 0.1, 0.5, 1].map((vinheta) => [vinheta, { vinheta }])),
    'under a curve': { vinheta: 0.5, cor: { curvaM: '0/0 0.5/0.5 1/1' } },
    'over one patch that fills the frame': { vinheta: 0.5, chaves: [{ t: 0, escala: 5, x: 1, y: 0.62 }] },
    'over a stretched picture': { vinheta: 0.5, esticarY: 16 / 9 },
  };
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const caminho = await nosVideos(filmarCartela(), 'cartela.mp4');
  const clipes = Object.values(casos).map((campos, i) => ({
    caminho,
    inicio: i * DURA,
    saida: DURA,
    ...campos,
  }));
  const projeto = { ...FILME, formato: '9:16', trilhas: [{ id: 'v', tipo: 'video', clipes }] };
  await montarEdicao(pagina, projeto.trilhas, projeto);
  // No point is near an edge between two patches, where light copy and film differ in sharpness.
  const lado = 16;
  // A grid of 16 by 16 points reaches the corners and the slope of the vignette, which the four by
  // four of the other test would mostly miss. Both calls need the same count and side, or the
  // results don't line up.
  const [exportados, vistos] = await Promise.all([
    exportar(projeto, clipes.length, lado),
    ver(pagina, clipes.length, lado),
  ]);
  const desvios = Object.keys(casos).map((nome, i) => {
    const todos = menos(vistos[i]!, exportados[i]!).map(Math.abs);
    return [nome, Math.max(...todos)] as const;
  });
  // Comparing the filtered list with an empty one prints the names and deviations of the failing
  // cases.
  assert.deepEqual(
    desvios.filter(([, desvio]) => desvio > 4),
    [],
  );
});

test('a curve drawn by hand and a look imported beside one of its name stand within three levels of the export', async (t) => {
  // The first import below is refused on purpose, so an error with 400 must not fail the page.
  const pagina = await abrirPagina(t, { ...SEM_MINIATURAS, errosEsperados: /400/ });
  const caminho = await nosVideos(filmarCartela(), 'cartela.mp4');
  await montarEdicao(pagina, [{ id: 'v', tipo: 'video', clipes: [{ caminho, saida: DURA }] }], FILME);
  await abrirAba(pagina, 'Cor');
  const arquivo = join(pastaDeTeste(), 'Meu.cube');
  const importar = async (tabela: string, resposta: string | RegExp): Promise<void> => {
    // A size of 2 needs 2 × 2 × 2 = 8 rows. The file is written before the button is clicked, as
    // the same path serves for each import.
    await writeFile(arquivo, `LUT_3D_SIZE 2\n${tabela.replaceAll(', ', '\n')}\n`);
    await pagina.getByRole('button', { name: 'Importar', exact: true }).last().click();
    await esperarTexto(pagina, '#aviso', resposta);
  };
  // The path goes in with spaces around it, which the import has to tolerate.
  const pedirCaminho = async (): Promise<void> => {
    await botao(pagina, '+ importar look (.cube)').click();
    await pagina.keyboard.insertText(` ${arquivo} `);
  };

  await pedirCaminho();
  // One row instead of eight is refused. The dialog stays open after that, so the next import
  // needs no new path.
  await importar('0 0 0', /×$/);
  // In a .cube file red changes fastest, so this table gives every colour back unchanged.
  await importar('0 0 0, 1 0 0, 0 1 0, 1 1 0, 0 0 1, 1 0 1, 0 1 1, 1 1 1', 'importado: Meu');
  const vestir = async (look: string): Promise<void> => {
    await pagina.evaluate((look) => {
      const id = window.APP.catalogo?.luts.find(({ nome }) => nome === look)?.id ?? '';
      window.QGAL.TIPOS.looks.aplicar(id);
    }, look);
    await mostrar(pagina, DURA / 2);
  };
  // The first look is worn before the second is imported, so a preview that mixed up the two would
  // show here.
  await vestir('Meu');
  await pedirCaminho();
  // The second row, for pure red, now holds blue: this table swaps red and blue. It comes from the
  // same file name, so it must get a name of its own instead of replacing the first.
  await importar('0 0 0, 0 0 1, 0 1 0, 0 1 1, 1 0 0, 1 0 1, 1 1 0, 1 1 1', 'importado: Meu-2');
  await vestir('Meu 2');

  await pagina.locator('.bloco-topo', { hasText: 'Curvas' }).click();
  await apontarNaCurva(pagina, 0.5, 0.7);
  await pagina.mouse.down();
  await pagina.mouse.up();
  const projeto = await pagina.evaluate(() => window.APP.projeto);
  // One press without a move has put exactly one point between the two ends. Its digits stay open,
  // since they depend on the pixel that was hit.
  assert.match(projeto.trilhas[0]?.clipes[0]?.cor?.curvaM ?? '', /^0\/0 0\.\d+\/0\.\d+ 1\/1$/);
  // The notice has to be gone before ver takes its screenshot, or it could get into the compared
  // picture.
  await pagina.locator('#aviso').waitFor({ state: 'hidden' });
  const [[exportado], [visto]] = await Promise.all([exportar(projeto, 1), ver(pagina, 1)]);
  const desvio = Math.max(...menos(visto!, exportado!).map(Math.abs));
  assert.ok(desvio <= 3, `${desvio} levels away`);
});

async function filmarCartela(): Promise<string> {
  const imagem = join(pastaDeTeste(), 'cartela.ppm');
  // A PPM in binary form: the header gives 8 by 4 pixels, followed by 32 × 3 = 96 bytes, which is
  // the table without its white space.
  await writeFile(imagem, [Buffer.from('P6 8 4 255\n'), Buffer.from(CARTELA.replace(/\s/g, ''), 'hex')]);
  // Nearest neighbour keeps the patches flat and their edges hard: each becomes 135 by 135 pixels.
  const ampliar = 'scale=1080:540:flags=neighbor,format=rgb24';
  // Marked as square, as a camera does: unmarked pixels stay so however the picture is stretched.
  const converter = 'scale=flags=accurate_rnd:out_color_matrix=bt709,format=yuv420p,setsar=1';
  // Half a second is more than the 0.2 s a clip takes. The BT.709 tags must match the matrix used
  // in the conversion, or a player would decode other colours.
  return midia('cartela.mp4', [
    ...['-f', 'lavfi', '-i', 'sine=d=0.5'],
    ...['-loop', '1', '-r', '30', '-t', '0.5', '-i', imagem, '-vf', `${ampliar},${converter}`, '-crf', '4'],
    ...['-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709'],
  ]);
}

/** For each case, red, green and blue at the middle of every patch. */
async function exportar(projeto: object, casos = CASOS.length, lado = LADO): Promise<number[][]> {
  // The number of cases is part of the name, so films with different counts don't overwrite each
  // other.
  const saida = join(pastaDeTeste(), `${casos}-casos.mp4`);
  await renderizar({ ...projeto, saida }, { aviso: () => {} });
  // Six frames make a clip of 0.2 s at 30 frames a second, and the fourth, at 0.1 s, is its
  // middle. For case 1 that is frame 9.
  const filtros = [
    "select='eq(mod(n,6),3)'",
    'scale=flags=accurate_rnd+full_chroma_int,format=gbrp',
    `scale=${lado}:${lado}:flags=neighbor`,
  ];
  // Without passthrough, FFmpeg could repeat frames to fill the gaps left by select, and the bytes
  // would no longer belong to their cases.
  const cru = ['-fps_mode', 'passthrough', '-pix_fmt', 'rgb24', '-f', 'rawvideo', '-'];
  // The output is raw bytes, which decoding as text would damage.
  const niveis = await exec(['-v', 'error', '-i', saida, '-vf', filtros.join(','), ...cru], {
    encoding: 'buffer',
  });
  const porQuadro = lado * lado * 3;
  // For four by four points a frame takes 48 bytes, so case 2 is bytes 96 to 143.
  return Array.from({ length: casos }, (_, i) => [...niveis.subarray(i * porQuadro, (i + 1) * porQuadro)]);
}

/** The same from the screen, where the framing has been applied. */
async function ver(pagina: Page, casos = CASOS.length, porLado = LADO): Promise<number[][]> {
  const vistos: number[][] = [];
  for (let i = 0; i < casos; i++) {
    // The same moment as in the film: 0.1 s for case 0, 0.3 s for case 1. There is one stage, so
    // the cases go one after the other.
    await mostrar(pagina, (i + 0.5) * DURA);
    const foto = await pagina.screenshot({ clip: (await pagina.locator('#quadro').boundingBox())! });
    // This function runs in the page and sees nothing of the test's scope. The picture therefore
    // travels as base64 text, together with the side.
    const ler = async ([base64, lado]: readonly [string, number]): Promise<number[]> => {
      const bytes = Uint8Array.from(atob(base64), (letra) => letra.charCodeAt(0));
      const tinta = new OffscreenCanvas(lado, lado).getContext('2d', { willReadFrequently: true })!;
      // Without smoothing, one pixel is picked for each point, as the neighbour scaling does for
      // the film. An average would mix patches near their edges.
      tinta.imageSmoothingEnabled = false;
      tinta.drawImage(await createImageBitmap(new Blob([bytes])), 0, 0, lado, lado);
      // Canvas data has four bytes a pixel. The alpha byte is dropped, so the list lines up with
      // the rgb24 of the export.
      return [...tinta.getImageData(0, 0, lado, lado).data].filter((_, byte) => byte % 4 < 3);
    };
    vistos.push(await pagina.evaluate(ler, [foto.toString('base64'), porLado] as const));
  }
  return vistos;
}

/**
 * The sign is kept, because cosseno needs the direction; callers that want a distance take the
 * absolute values. Both lists must be of the same length.
 */
const menos = (a: number[], b: number[]): number[] => a.map((nivel, i) => nivel - b[i]!);

/** 1 for two changes that point the same way, 0 for unrelated ones, -1 for opposite ones. */
function cosseno(a: number[], b: number[]): number {
  // The scalar product divided by both lengths: for [3, 0] and [3, 4] that is 9 / 3 / 5 = 0.6. A
  // list of zeros has length 0 and gives NaN.
  return a.reduce((soma, nivel, i) => soma + nivel * b[i]!, 0) / Math.hypot(...a) / Math.hypot(...b);
}
