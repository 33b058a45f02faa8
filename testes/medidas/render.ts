// What a render costs beside what ffmpeg alone would take, and how much memory the cuts of a talk need.

import { join } from 'node:path';
import { exec } from '../../motor/lib/programas/ff.ts';
import { rodarPrograma } from '../../motor/lib/sistema/processo.ts';
import { renderizar } from '../../motor/quobrin.ts';
import { pastaDeTeste, video } from '../midia.ts';
import { type Medida, tempo } from './medida.ts';

export const RENDER: readonly Medida[] = [
  { nome: 'filme simples de 60 s', unidade: 'vezes o ffmpeg sozinho', medir: comparar },
  { nome: 'memória para 200 pedaços de um arquivo em 1080p', unidade: 'MB', medir: memoriaDosCortes },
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
  const clipes = arquivos.map((caminho, i) => ({ caminho, inicio: 30 * i }));
  return (await tempo('', () => filmar(clipes)).medir()) / (await tempo('', () => exec(aMao)).medir());
}

async function memoriaDosCortes(): Promise<number> {
  const caminho = await gravacao(300);
  const clipes = Array.from({ length: 200 }, (_, i) => ({
    ...{ caminho, inicio: i * 0.12, entrada: i * 0.15, saida: i * 0.15 + 0.12 },
  }));
  let pico = 0;
  const olhar = async (): Promise<void> => {
    pico = Math.max(pico, await memoriaDosFilhos());
  };
  const relogio = setInterval(() => void olhar(), 200);
  await filmar(clipes);
  clearInterval(relogio);
  return pico;
}

async function memoriaDosFilhos(): Promise<number> {
  const { stdout } = await rodarPrograma('ps', ['-A', '-o', 'ppid=,rss=']);
  const processos = stdout.split('\n').map((linha) => linha.trim().split(/\s+/).map(Number));
  const dos = processos.filter(([pai]) => pai === process.pid);
  return dos.reduce((total, [, kb = 0]) => total + kb, 0) / 1024;
}

function filmar(clipes: object[]): Promise<unknown> {
  const projeto = { formato: '9:16', resolucao: '1080p', codec: 'h264', trilhas: [{ clipes }] };
  return renderizar(projeto, { saida: join(pastaDeTeste(), 'medida.mp4'), aviso: () => {} });
}
