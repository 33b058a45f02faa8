// The three programs that make a mask, joined by pipes: ffmpeg decodes the frames, the matte maker answers
// each with a grey plane, and another ffmpeg stores those without loss.

import { spawn } from 'node:child_process';
import { resolve } from 'node:path';
import { pipeline, Readable } from 'node:stream';
import * as ff from '../../programas/ff.ts';
import { linhasDe } from '../../sistema/linhas.ts';

export type PedidoDeMascara = {
  /** The matte maker's path. */
  programa: string;
  arquivo: string;
  modo: string;
  foto: boolean;
  /** The mask's size and rate. */
  l: number;
  a: number;
  fps: number;
};

export type Corrida = {
  falhou: boolean;
  /** Empty when no program told one. */
  causa: string;
  /** The frames that the matte maker was given. */
  decodificados: number;
};

/** A program that says this ended only because the one after it did. */
const CANO_PARTIDO = /Broken pipe|Connection reset by peer/;

/** Resolved once all three programs have ended. `aoContar` is told how many planes have come so far. */
export async function rodarCadeia(
  pedido: PedidoDeMascara,
  saida: string,
  aoContar: (quadros: number) => void,
  sinal?: AbortSignal,
): Promise<Corrida> {
  const { programa, modo, l, a } = pedido;
  const morte = { killSignal: 'SIGKILL', ...(sinal && { signal: sinal }) } as const;
  const codificador = await ff.spawn(argumentosDoCodificador(pedido, saida), {
    ...morte,
    stdio: ['pipe', 'ignore', 'pipe'],
  });
  const fimDoCodificador = ff.fimDe(codificador);
  const recortador = spawn(programa, [modo, `${l}`, `${a}`], morte);
  const fimDoRecortador = ff.fimDe(recortador);

  let bytes = 0;
  // A broken pipe is told by the way in which the programs end.
  pipeline(recortador.stdout, codificador.stdin!, () => {});
  recortador.stdout.on('data', ({ length }: Buffer) => {
    bytes += length;
    aoContar(Math.floor(bytes / (l * a)));
  });

  // The decoder writes straight into the matte maker: its frames are a hundred megabytes for each second.
  const decodificador = await ff
    .spawn(argumentosDoDecodificador(pedido), {
      ...morte,
      stdio: ['ignore', recortador.stdin, 'pipe', 'pipe'],
    })
    // The matte maker has ended already, and its input with it: its own end tells why.
    .catch(() => null);
  // The matte maker sees the end of its input only when this process has closed its copy of the pipe too.
  recortador.stdin.destroy();
  let decodificados = 0;
  const andamento = decodificador?.stdio[3];
  if (andamento instanceof Readable)
    linhasDe(andamento, (linha) => {
      decodificados = Number(/^frame=(\d+)/.exec(linha)?.[1] ?? decodificados);
    });

  const fimDoDecodificador = decodificador ? ff.fimDe(decodificador) : { falhou: true, queixa: '' };
  const fins = await Promise.all([fimDoRecortador, fimDoDecodificador, fimDoCodificador]);
  return { falhou: fins.some(({ falhou }) => falhou), causa: causaDe(fins), decodificados };
}

/** Upright frames at a fixed rate: the mask of a phone's video then lines up with its picture. */
export function argumentosDoDecodificador({ arquivo, foto, l, a, fps }: PedidoDeMascara): string[] {
  const filtros = `${foto ? '' : `fps=${fps},`}scale=${l}:${a}:flags=bilinear,format=bgra`;
  return [
    ...['-v', 'error', '-nostdin', '-progress', 'pipe:3'],
    ...(foto ? ff.semSequencia(arquivo) : ['-an', '-sn', '-dn']),
    ...['-i', resolve(arquivo), '-vf', filtros, ...(foto ? ['-frames:v', '1'] : []), '-f', 'rawvideo', '-'],
  ];
}

/** A lossy codec would put its blocks along the outline of hair. */
export function argumentosDoCodificador({ foto, l, a, fps }: PedidoDeMascara, saida: string): string[] {
  const codec = foto
    ? ['-frames:v', '1', '-f', 'image2', '-update', '1', '-c:v', 'png']
    : ['-c:v', 'ffv1', '-level', '3', '-g', '1'];
  return [
    ...[
      '-v',
      'error',
      '-nostdin',
      '-y',
      '-f',
      'rawvideo',
      '-pix_fmt',
      'gray',
      '-s',
      `${l}x${a}`,
      '-r',
      `${fps}`,
    ],
    ...['-i', '-', ...codec, '-pix_fmt', 'gray', saida],
  ];
}

function causaDe(fins: readonly { queixa: string }[]): string {
  const queixas = fins.map(({ queixa }) => queixa.trim());
  const primeira = queixas.find((queixa) => queixa && !CANO_PARTIDO.test(queixa)) ?? '';
  return primeira.split('\n').slice(-2).join(' ');
}
