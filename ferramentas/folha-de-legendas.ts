// Draws the contact sheet of all caption animations, three moments of each: while the first word comes
// in, in the middle, and at the last word. For the eye, after every change to a caption.
//
//   node dist/ferramentas/folha-de-legendas.js [sheet.png] [effect]

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ANIMACOES_INTEIRAS, ESTILOS } from '../comum/legendas.ts';
import type { Cartela } from '../comum/projeto/tipos.ts';
import { TEXTO_PADRAO } from '../comum/projeto.ts';
import { camadasDaCartela } from '../motor/lib/letras/legenda-animada.ts';
import { gerar } from '../motor/lib/letras/texto.ts';
import { exec } from '../motor/lib/programas/ff.ts';

const [L, A, FPS] = [640, 360, 30];
/**
 * In seconds, turned into frame numbers further down: 0.62 * 30 = 18.6 gives frame 19, and 2.4
 * gives 72. Each must lie before the 3 seconds at which the background ends, or its cell stays
 * empty.
 */
const MOMENTOS = [0.62, 1.45, 2.4];
const PALAVRAS = [
  { texto: 'Você', de: 0.5, ate: 0.9 },
  { texto: 'não', de: 1, ate: 1.2 },
  { texto: 'esqueça', de: 1.25, ate: 1.9 },
  { texto: 'já', de: 2, ate: 2.5 },
];

const [, , destino = 'legendas.png', sfx = 'nenhum'] = process.argv;
const animacoes = [...ANIMACOES_INTEIRAS, ...Object.keys(ESTILOS)];
const pasta = await mkdtemp(join(tmpdir(), 'qb-folha-'));
try {
  // The strips are made at once and end in any order. The number in the file name, not the moment
  // of writing, decides the place on the sheet, and it must start where `-start_number` does.
  await Promise.all(animacoes.map((animacao, i) => tira(animacao, join(pasta, `${100 + i}.png`))));
  const colunas = 2;
  // Rows are rounded up, so that an odd count still fits: 7 animations take 2x4 cells, the last
  // one empty.
  const folha = `tile=${colunas}x${Math.ceil(animacoes.length / colunas)}:padding=6`;
  await exec([
    ...['-v', 'error', '-y', '-framerate', '1', '-start_number', '100', '-i', join(pasta, '%d.png')],
    ...['-vf', folha, '-frames:v', '1', '-update', '1', destino],
  ]);
} finally {
  await rm(pasta, { recursive: true });
}
console.log(`${animacoes.length} animações em ${destino}`);

/** The moments of one animation side by side, with its name. */
async function tira(animacao: string, arquivo: string): Promise<void> {
  const entradas = ['-f', 'lavfi', '-t', '3', '-i', `color=c=0x4a6070:s=${L}x${A}:r=${FPS}`];
  let quantas = 0;
  // Gives the index by which the filters address the new input. The background is input 0, so the
  // first call returns 1. Each call must add exactly one `-i`, or all later indexes point to the
  // wrong input.
  const novaEntrada = (args: string[]): number => {
    entradas.push(...args);
    quantas += 1;
    return quantas;
  };
  const nome = await gerar(animacao, L, A, { posicao: 'topo', tamanho: 0.5 });
  const titulo = novaEntrada(['-i', nome.arquivo]);
  const cartela: Cartela = {
    ...TEXTO_PADRAO,
    texto: PALAVRAS.map(({ texto }) => texto).join(' '),
    inicio: 0,
    fim: 2.8,
    animacao,
    sfx,
    palavras: PALAVRAS,
  };
  const inteira = ANIMACOES_INTEIRAS.some((id) => id === animacao);
  // `entradaAtual` has to be the label that the first of `partes` writes, since the caption is
  // laid over that picture.
  const palco = { L, A, fps: FPS, novaEntrada, entradaAtual: 'palco', contador: 0 };
  const montagem = inteira
    ? await cartelaInteira(cartela, novaEntrada)
    : await camadasDaCartela(cartela, palco);
  if (!montagem) throw new Error(`a animação ${animacao} não desenhou nada`);
  // Gives `eq(n,19)+eq(n,44)+eq(n,72)`, which is zero, and so drops the frame, everywhere but at
  // the three moments. `tile` then joins these into one picture.
  const escolha = MOMENTOS.map((momento) => `eq(n,${Math.round(momento * FPS)})`).join('+');
  const partes = [
    `[0:v][${titulo}:v]overlay=12:8[palco]`,
    ...montagem.partes,
    `[${montagem.rotulo}]select='${escolha}',scale=${L / 2}:-1,tile=${MOMENTOS.length}x1[tira]`,
  ];
  await exec([
    ...['-v', 'error', '-y', ...entradas, '-filter_complex', partes.join(';')],
    ...['-map', '[tira]', '-frames:v', '1', '-update', '1', arquivo],
  ]);
}

/** The animations without words, as the render applies them, on a clock short enough for the sheet. */
async function cartelaInteira(cartela: Cartela, novaEntrada: (args: string[]) => number) {
  const imagem = await gerar(cartela.texto, L, A, cartela);
  // Looped into a video, because a still image has a single frame and the filters below need time
  // to pass.
  const entrada = novaEntrada(['-loop', '1', '-framerate', `${FPS}`, '-t', '3', '-i', imagem.arquivo]);
  const filtros: Record<string, string> = {
    surgir: ',fade=t=in:st=0.4:d=0.35:alpha=1',
    maquina: ",geq=r='r(X,Y)':g='g(X,Y)':b='b(X,Y)':a='if(lt(X,W*min(1,T/1.7)),alpha(X,Y),0)'",
  };
  // The text starts 40 pixels low at 0.4 s and rests from 0.75 s on. Frame 19, at 0.633 s, catches
  // it about 13 pixels below its place. The inner quotes keep the commas from ending the filter.
  const y = cartela.animacao === 'subir' ? `'${imagem.y}+40*(1-min(1,(t-0.4)/0.35))'` : imagem.y;
  return {
    partes: [
      `[${entrada}:v]format=rgba${filtros[cartela.animacao] ?? ''}[imagem]`,
      `[palco][imagem]overlay=${imagem.x}:${y}[pronta]`,
    ],
    rotulo: 'pronta',
  };
}
