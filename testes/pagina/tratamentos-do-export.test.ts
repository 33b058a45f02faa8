// Whole frames of the stage beside the same frames of the film: bars beside a treated picture, HDR footage,
// captions of one word, and a text over the end card.

import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { renderizar } from '../../motor/quobrin.ts';
import { midia, pastaDeTeste } from '../midia.ts';
import { quadros } from './bancada.ts';
import { abrirAba } from './inspetor.ts';
import { LADO, ler } from './lado-a-lado.ts';
import { montarEdicao, SEM_MINIATURAS } from './marcados.ts';
import { abrirPagina, nosVideos } from './pagina.ts';
import { levarAgulha, mostrar } from './previa-parada.ts';

const FPS = 30;
/** A point may lie 1 % of the frame away, and differ by four levels. */
const [FOLGA, NIVEIS] = [0.01 * LADO, 4];

/** A part of the frame's height, from 0 at the top to 1. */
type Faixa = readonly [de: number, ate: number];
const BARRA: Faixa = [0, 0.24];
const ABAIXO_DA_MARCA: Faixa = [0.66, 1];

const DESLIGADO = 'HDR, switched off';

/**
 * `so` is the part that is compared, for a treatment that the stage shows otherwise or not at all. HDR footage
 * has the table of its `perfil`, null for none.
 */
const CLIPES: Record<string, { clipe: object; so?: Faixa; perfil?: string | null }> = {
  'brightness beside bars': { clipe: { cor: { brilho: 0.1 } } },
  'a curve, zoomed and turned': {
    clipe: { cor: { curvaM: '0/0.2 1/0.9' }, chaves: [{ t: 0, escala: 1.2, rotacao: 10 }] },
  },
  'a look': { clipe: { filtro: 'vintage' }, so: BARRA },
  'a vignette': { clipe: { vinheta: 0.5 }, so: BARRA },
  'clean-up': { clipe: { limparIA: 1 }, so: BARRA },
  'HDR, nobody chose': { clipe: { log: 'nenhum' }, perfil: 'hlg' },
  'HDR, its own profile': { clipe: { log: 'hlg' }, perfil: 'hlg' },
  // The person chooses so in the inspector.
  [DESLIGADO]: { clipe: { log: 'hlg' }, perfil: null },
};
/** Frames of each clip, and the one that is compared. */
const DO_CLIPE = { quadros: 6, visto: 3 };

/** Frames from the end of those clips on. The last picture ends at `FIM`, and the end card follows. */
const TEXTOS: { inicio: number; fim: number; vistos: number[]; so?: Faixa }[] = [
  // Two words as they are spoken: each comes in over a third of its time, and then stands.
  { inicio: 0, fim: 9, vistos: [1, 3, 7] },
  { inicio: 9, fim: 18, vistos: [16] },
  // Long enough to fade away for 0.3 s.
  { inicio: 18, fim: 48, vistos: [38, 43] },
  { inicio: 50, fim: 75, vistos: [68], so: ABAIXO_DA_MARCA },
];
const FIM = 60;

test('stage and film show the same frames within four levels and 1 % of the frame', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const [comum, hdr] = [await nosVideos(filmar(), 'cinzas.mp4'), await nosVideos(filmar(HLG), 'hlg.mp4')];
  const depois = Object.keys(CLIPES).length * DO_CLIPE.quadros;
  const clipes = Object.values(CLIPES).map(({ clipe, perfil }, i) => ({
    caminho: perfil === undefined ? comum : hdr,
    inicio: (i * DO_CLIPE.quadros) / FPS,
    saida: DO_CLIPE.quadros / FPS,
    ...clipe,
  }));
  clipes.push({ caminho: comum, inicio: depois / FPS, saida: FIM / FPS });
  // In the black of the lower bar only the letters show, and not their outline.
  const textos = TEXTOS.map(({ inicio, fim }) => ({
    texto: 'III',
    tamanho: 2.5,
    posicao: 'baixo',
    deslocaY: 0.12,
    animacao: 'surgir',
    inicio: (depois + inicio) / FPS,
    fim: (depois + fim) / FPS,
  }));
  const ajustes = { formato: '1:1', encaixe: 'barras', resolucao: '1080p', fps: FPS, codec: 'h264' };
  await montarEdicao(
    pagina,
    [
      { id: 'v', tipo: 'video', clipes },
      { id: 't', tipo: 'texto', clipes: [], textos },
    ],
    { ...ajustes, nitidez: 0, denoise: 0 },
  );

  await abrirAba(pagina, 'Cor', Object.keys(CLIPES).indexOf(DESLIGADO));
  await pagina.locator('.bloco-topo', { hasText: 'Perfil da câmera' }).click();
  await pagina.getByRole('combobox', { name: 'Perfil' }).selectOption('Rec.709 (já corrigido)');
  // Without the handles of a selected clip.
  await pagina.evaluate(() => window.selecionar(null));

  const casos = [
    ...Object.entries(CLIPES).map(([nome, { so, perfil }], i) => ({
      nome,
      so,
      perfil,
      quadro: i * DO_CLIPE.quadros + DO_CLIPE.visto,
    })),
    ...TEXTOS.flatMap(({ vistos, so }, i) =>
      vistos.map((visto) => ({
        nome: `text ${i}, frame ${visto}`,
        so,
        perfil: null,
        quadro: depois + visto,
      })),
    ),
  ];
  const vistos: Buffer[] = [];
  for (const { quadro, perfil } of casos) {
    const levar = quadro < depois + FIM ? mostrar : levarAgulha;
    await levar(pagina, quadro / FPS);
    if (perfil) await pagina.waitForFunction((id) => window.EFEITOS.lutTecCarregada?.startsWith(id), perfil);
    await quadros(pagina);
    vistos.push(await pagina.screenshot({ clip: (await pagina.locator('#quadro').boundingBox())! }));
  }
  const saida = join(pastaDeTeste(), 'tratamentos.mp4');
  const projeto = JSON.parse(await pagina.evaluate(() => JSON.stringify(window.APP.projeto)));
  await renderizar({ ...projeto, saida }, { aviso: () => {}, cartelaFinal: true });
  const noPalco = await ler(['-f', 'image2pipe', '-i', '-'], 'null', Buffer.concat(vistos));
  const noFilme = await ler(
    ['-i', saida],
    `select='${casos.map(({ quadro }) => `eq(n,${quadro})`).join('+')}'`,
  );

  const fora = casos.flatMap(({ nome, so }, i) => {
    const [palco, filme] = [noPalco, noFilme].map((todos) => imagem(todos, i));
    const quantos = diferentes(palco!, filme!, so);
    return quantos ? [`${nome}: ${quantos} points differ`] : [];
  });
  assert.deepEqual(fora, []);
});

/** In red, from nothing on the left to all on the right. Where it is see-through it has another colour. */
const RAMPA =
  "color=s=320x320:r=30:d=0.4,format=rgba,geq=r='200*gt(X,W/4)':g='60*gt(X,W/4)':b=40:a='clip(255*(2*X/W-0.5),0,255)'";

test('through a logo and a title the stage shows the film below them, as the export does', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const fazer = (nome: string, ...como: string[]) =>
    nosVideos(midia(nome, ['-f', 'lavfi', '-i', RAMPA, ...como]), nome);
  const logo = await fazer('logo.png', '-frames:v', '1');
  const casos: Record<string, { caminho: string; [campo: string]: unknown }> = {
    'a logo': { caminho: logo },
    'a faint logo': { caminho: logo, opacidade: 0.5 },
    'a logo, zoomed and brighter': { caminho: logo, chaves: [{ t: 0, escala: 1.5 }], cor: { brilho: 0.1 } },
    'a title': { caminho: await fazer('titulo.mov', '-c:v', 'qtrle') },
    'a title for browsers': {
      caminho: await fazer(
        'titulo.webm',
        '-c:v',
        'libvpx-vp9',
        '-pix_fmt',
        'yuva420p',
        '-crf',
        '4',
        '-b:v',
        '0',
      ),
    },
  };
  const clipes = Object.values(casos).map((clipe, i) => ({
    inicio: (i * DO_CLIPE.quadros) / FPS,
    saida: DO_CLIPE.quadros / FPS,
    ...clipe,
  }));
  const palestra = { caminho: await nosVideos(filmar(), 'cinzas.mp4'), saida: 2 };
  const ajustes = { formato: '1:1', encaixe: 'barras', resolucao: '1080p', fps: FPS, codec: 'h264' };
  await montarEdicao(
    pagina,
    [
      { id: 'v', tipo: 'video', clipes: [palestra] },
      { id: 'cima', tipo: 'video', clipes },
    ],
    { ...ajustes, nitidez: 0, denoise: 0 },
  );
  const vistos: Buffer[] = [];
  for (const [i, { caminho }] of clipes.entries()) {
    await mostrar(pagina, (i * DO_CLIPE.quadros + DO_CLIPE.visto) / FPS);
    await pagina.waitForFunction((f) => {
      const videos = ['#video-cima', '#video-mascara'].map(
        (id) => document.querySelector<HTMLVideoElement>(id)!,
      );
      return (
        !document.querySelector<HTMLElement>('#tela-cima')!.hidden &&
        videos.every((v) => v.src.includes(encodeURIComponent(f)) && v.readyState > 1 && !v.seeking)
      );
    }, caminho);
    await quadros(pagina);
    vistos.push(await pagina.screenshot({ clip: (await pagina.locator('#quadro').boundingBox())! }));
  }
  const saida = join(pastaDeTeste(), 'furos.mp4');
  const projeto = JSON.parse(await pagina.evaluate(() => JSON.stringify(window.APP.projeto)));
  await renderizar({ ...projeto, saida }, { aviso: () => {} });
  const noPalco = await ler(['-f', 'image2pipe', '-i', '-'], 'null', Buffer.concat(vistos));
  const noFilme = await ler(['-i', saida], `select='eq(mod(n,${DO_CLIPE.quadros}),${DO_CLIPE.visto})'`);
  const fora = Object.keys(casos).flatMap((nome, i) => {
    const quantos = diferentes(imagem(noPalco, i), imagem(noFilme, i));
    return quantos ? [`${nome}: ${quantos} points differ`] : [];
  });
  assert.deepEqual(fora, []);
});

const REC709 = { matriz: 'bt709', primarias: 'bt709', curva: 'bt709' };
const HLG = { matriz: 'bt2020nc', primarias: 'bt2020', curva: 'arib-std-b67' };

/** Eight greys, twice as wide as high. */
function filmar({ matriz, primarias, curva } = REC709): Promise<string> {
  const cinzas = `color=s=640x320:r=${FPS}:d=2.2,format=gray,geq=lum='32+24*floor(X/80)'`;
  // FFmpeg 5 takes the labels from the options, FFmpeg 7 from the frames.
  const nosQuadros = `setparams=colorspace=${matriz}:color_primaries=${primarias}:color_trc=${curva}`;
  return midia(`cinzas-${curva}.mp4`, [
    ...['-f', 'lavfi', '-i', cinzas, '-vf', `scale=out_range=tv,format=yuv420p,${nosQuadros}`, '-crf', '4'],
    ...['-colorspace', matriz, '-color_primaries', primarias, '-color_trc', curva],
  ]);
}

const BYTES = LADO * LADO * 3;
const imagem = (todos: Buffer, i: number): Buffer => todos.subarray(i * BYTES, (i + 1) * BYTES);

/** The points of either picture whose levels the other one doesn't reach anywhere near them. */
function diferentes(a: Buffer, b: Buffer, [de, ate]: Faixa = [0, 1]): number {
  const lado = [-FOLGA, 0, FOLGA];
  const vizinhos = lado.flatMap((dy) => lado.map((dx) => (dy * LADO + dx) * 3));
  const alcanca = (byte: number, uma: Buffer, outra: Buffer): boolean => {
    const perto = vizinhos.map((passo) => outra[byte + passo]!);
    return uma[byte]! >= Math.min(...perto) - NIVEIS && uma[byte]! <= Math.max(...perto) + NIVEIS;
  };
  let quantos = 0;
  for (let y = Math.max(FOLGA, de * LADO); y < Math.min(LADO - FOLGA, ate * LADO); y++)
    for (let x = FOLGA; x < LADO - FOLGA; x++) {
      const ponto = (Math.floor(y) * LADO + x) * 3;
      const iguais = [0, 1, 2].every((c) => alcanca(ponto + c, a, b) && alcanca(ponto + c, b, a));
      if (!iguais) quantos += 1;
    }
  return quantos;
}
