// What a render costs beside what ffmpeg alone would take, and what many clips cost in memory and time.

import { link, mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import { exec } from '../../motor/lib/programas/ff.ts';
import { rodarPrograma } from '../../motor/lib/sistema/processo.ts';
import { renderizar } from '../../motor/quobrin.ts';
import { midia, pastaDeTeste, video } from '../midia.ts';
import { type Medida, tempo } from './medida.ts';

export const RENDER: readonly Medida[] = [
  { nome: 'filme simples de 60 s', unidade: 'vezes o ffmpeg sozinho', meta: 1.15, medir: comparar },
  {
    nome: 'memória para 200 pedaços de um arquivo em 1080p',
    unidade: 'MB',
    meta: 1500,
    medir: memoriaDosCortes,
  },
  {
    nome: 'memória para 20 s de 80 arquivos',
    unidade: 'MB',
    // Shares its render with the time measure below, through custos.
    medir: async () => (await custoDeArquivos(80)).mb,
  },
  { nome: 'tempo para 20 s de 80 arquivos', unidade: 'vezes o de 2 arquivos', medir: compararArquivos },
  { nome: 'memória para 20 s de 300 arquivos', unidade: 'MB', medir: () => memoriaDe(deArquivos(300)) },
  {
    nome: 'memória para 100 pedaços embaralhados de 2 gravações',
    unidade: 'MB',
    medir: () => memoriaDe(embaralhados()),
  },
  { nome: 'memória para 100 pedaços com movimento', unidade: 'MB', medir: () => memoriaDe(comMovimento()) },
];

const gravacao = (tom: number): Promise<string> =>
  video({ segundos: 30, largura: 1080, altura: 1920, imagem: 'testsrc2', tom });

/** The same two clips of 30 s, joined and encoded by the same encoder. */
async function comparar(): Promise<number> {
  const arquivos = await Promise.all([300, 600].map(gravacao));
  const aMao = [
    ...['-y', '-v', 'error', ...arquivos.flatMap((arquivo) => ['-i', arquivo])],
    ...['-filter_complex', '[0:v][0:a][1:v][1:a]concat=n=2:v=1:a=1[v][a]', '-map', '[v]', '-map', '[a]'],
    ...['-c:v', 'libx264', '-preset', 'veryfast', '-b:v', '12M', '-pix_fmt', 'yuv420p'],
    ...['-c:a', 'aac', '-b:a', '192k', '-movflags', '+faststart', join(pastaDeTeste(), 'a-mao.mp4')],
  ];
  // Each recording lasts 30 s, so the second clip starts at 30, just where the first ends, as in
  // the concat made by hand.
  const clipes = arquivos.map((caminho, i) => ({ caminho, inicio: 30 * i }));
  return (await tempo('', () => filmar(clipes)).medir()) / (await tempo('', () => exec(aMao)).medir());
}

async function memoriaDosCortes(): Promise<number> {
  const caminho = await gravacao(300);
  // Pieces of 0.12 s laid end to end, while the source advances 0.15 s for each, so 0.03 s is
  // skipped at every cut and no two neighbours can be read as one. The last piece starts at 23.88
  // s and reads from 29.85 to 29.97, still inside the 30 s recording.
  const clipes = Array.from({ length: 200 }, (_, i) => ({
    caminho,
    inicio: i * 0.12,
    entrada: i * 0.15,
    saida: i * 0.15 + 0.12,
  }));
  return memoriaDe(clipes);
}

/** Lies across the upright film, which fills the rest with its blur; a keyframe each second, as phones write. */
const deitada = (): Promise<string> =>
  midia('deitada.mp4', [
    ...['-f', 'lavfi', '-i', 'testsrc2=s=1920x1080:r=30:d=12', '-f', 'lavfi', '-i', 'sine=r=48000:d=12'],
    ...['-c:v', 'libx264', '-preset', 'veryfast', '-g', '30', '-pix_fmt', 'yuv420p'],
  ]);

/** Twenty seconds with one look, in equal pieces of one recording under so many names. */
async function pedacos(
  quantos: number,
  arquivos: number,
  entradaDe: (i: number) => number,
): Promise<object[]> {
  // A fresh folder on every call, since link fails when the name already exists.
  const [original, pasta] = [await deitada(), await mkdtemp(join(pastaDeTeste(), 'nomes-'))];
  const nome = (i: number): string => join(pasta, `${i % arquivos}.mp4`);
  // Hard links give each name the same bytes without copying them. They work only within one file
  // system.
  await Promise.all(Array.from({ length: arquivos }, (_, i) => link(original, nome(i))));
  const dura = 20 / quantos;
  return Array.from({ length: quantos }, (_, i) => ({
    caminho: nome(i),
    inicio: i * dura,
    entrada: entradaDe(i),
    saida: entradaDe(i) + dura,
    filtro: 'cinema',
  }));
}

/**
 * One file per piece. The start in the source cycles through 0, 0.25, 0.5 and 0.75 s. With 80
 * files a piece lasts 0.25 s; with 2 it lasts 10 s and ends at 10.25 at the latest, within the 12
 * s recording.
 */
const deArquivos = (quantos: number): Promise<object[]> => pedacos(quantos, quantos, (i) => (i % 4) / 4);

/**
 * Neighbouring pieces come from different files and from far apart in them: the starts run 0, 7.4,
 * 4.8, 2.2 and so on. As 37 and 50 share no factor, 50 different starts pass before the order
 * repeats. The latest is 9.8 s, and with 0.2 s per piece it ends at 10.
 */
const embaralhados = (): Promise<object[]> => pedacos(100, 2, (i) => ((i * 37) % 50) / 5);

async function comMovimento(): Promise<object[]> {
  // The two files alternate and each is read in order: pieces 0 and 1 start at 0, pieces 2 and 3
  // at 0.2, up to 9.8 s.
  const clipes = await pedacos(100, 2, (i) => Math.floor(i / 2) / 5);
  return clipes.map((clipe) => ({ ...clipe, movimento: 'aproximar' }));
}

type Custo = { mb: number; ms: number };

/**
 * Holds the promise and not its result, so a second request for the same number of files joins a
 * render that is still running. A failed render stays here as well, and fails for whoever asks
 * next.
 */
const custos = new Map<number, Promise<Custo>>();

/** One render gives both figures: a median of several would take many minutes. */
function custoDeArquivos(quantos: number): Promise<Custo> {
  const custo = custos.get(quantos) ?? custoDe(deArquivos(quantos));
  custos.set(quantos, custo);
  return custo;
}

async function compararArquivos(): Promise<number> {
  // The second render starts only when the first has ended. Together they would count each other's
  // processes and write to the same output.
  return (await custoDeArquivos(80)).ms / (await custoDeArquivos(2)).ms;
}

async function memoriaDe(pedidos: object[] | Promise<object[]>): Promise<number> {
  return (await custoDe(pedidos)).mb;
}

/** The most that all processes of the render hold at one time, this one included, and how long it takes. */
async function custoDe(pedidos: object[] | Promise<object[]>): Promise<Custo> {
  // The clips, and the media behind them, are ready before the clock and the sampling start.
  const clipes = await pedidos;
  let pico = 0;
  // Looks five times a second, so a shorter peak may slip by. Node gives its own size in bytes and
  // ps in kilobytes; both become megabytes before they are added.
  const olhar = async (): Promise<void> => {
    const agora = (await memoriaDosFilhos()) + process.memoryUsage.rss() / 2 ** 20;
    pico = Math.max(pico, agora);
  };
  const relogio = setInterval(() => void olhar(), 200);
  const inicio = performance.now();
  await filmar(clipes);
  clearInterval(relogio);
  return { mb: pico, ms: performance.now() - inicio };
}

async function memoriaDosFilhos(): Promise<number> {
  const { stdout } = await rodarPrograma('ps', ['-A', '-o', 'ppid=,rss=']);
  const processos = stdout.split('\n').map((linha) => linha.trim().split(/\s+/).map(Number));
  // Direct children of this process only. The empty last line of the output turns into a parent of
  // 0, which never matches.
  const dos = processos.filter(([pai]) => pai === process.pid);
  return dos.reduce((total, [, kb = 0]) => total + kb, 0) / 1024;
}

/**
 * Writes to the same file each time, so renders must follow one another.
 */
function filmar(clipes: object[]): Promise<unknown> {
  const projeto = { formato: '9:16', resolucao: '1080p', codec: 'h264', trilhas: [{ clipes }] };
  return renderizar(projeto, { saida: join(pastaDeTeste(), 'medida.mp4'), aviso: () => {} });
}
