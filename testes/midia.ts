// Makes small sample media on the fly: each file once per process, in a folder that goes with it. The
// plain samples are made once for a whole run of the tests, and each process gets a copy.

import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { copyFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { exigirPrograma } from '../motor/lib/sistema/processo.ts';
import { type Fazer, feitoUmaVez } from '../motor/lib/sistema/uma-vez.ts';

let pasta: string | undefined;
const feitas = new Map<string, Promise<string>>();

/** A fresh folder for this test process, removed at its end. */
export function pastaDeTeste(): string {
  if (!pasta) {
    const nova = mkdtempSync(join(tmpdir(), 'qb-midia-'));
    process.on('exit', () => rmSync(nova, { recursive: true, force: true, maxRetries: 5 }));
    pasta = nova;
  }
  return pasta;
}

/** What ffmpeg writes to `nome` for these arguments (everything between the program and the output). */
export function midia(nome: string, args: readonly string[]): Promise<string> {
  return umaPorProcesso(nome, args, (arquivo) => gerar(args, arquivo));
}

/** Like `midia`, for arguments that read no file and write only one. Tests may change their copy. */
export function midiaComum(nome: string, args: readonly string[]): Promise<string> {
  const { QUOBRIN_AMOSTRAS: amostras, PATH } = process.env;
  if (!amostras) return midia(nome, args);
  // The search path is part of the name because some tests put an ffmpeg of their own on it.
  const resumo = createHash('sha1')
    .update(JSON.stringify([args, PATH]))
    .digest('hex');
  return umaPorProcesso(nome, args, async (arquivo) => {
    const original = await feitoUmaVez(join(amostras, `${resumo}-${nome}`), (novo) => gerar(args, novo));
    await copyFile(original, arquivo);
  });
}

function umaPorProcesso(nome: string, args: readonly string[], fazer: Fazer): Promise<string> {
  const chave = JSON.stringify([nome, args]);
  let feita = feitas.get(chave);
  if (!feita) {
    const arquivo = join(pastaDeTeste(), `${feitas.size}-${nome}`);
    feita = fazer(arquivo).then(() => arquivo);
    feitas.set(chave, feita);
  }
  return feita;
}

function gerar(args: readonly string[], arquivo: string): Promise<unknown> {
  return exigirPrograma('ffmpeg', ['-v', 'error', '-y', ...args, arquivo]);
}

export type Amostra = {
  segundos?: number;
  largura?: number;
  altura?: number;
  fps?: number;
  /** An lavfi picture source without size, rate and length: "color=c=red", "testsrc2", … */
  imagem?: string;
  /** Hertz of a sine; 0 for a file without sound. */
  tom?: number;
};

/** A small H.264 clip with a sine, 1 s of 270×480 at 30 frames a second unless asked otherwise. */
export function video(amostra: Amostra = {}): Promise<string> {
  const { segundos = 1, largura = 270, altura = 480, fps = 30, imagem = 'testsrc2', tom = 440 } = amostra;
  const separador = imagem.includes('=') ? ':' : '=';
  const som = tom ? ['-f', 'lavfi', '-i', `sine=f=${tom}:r=48000:d=${segundos}`, '-c:a', 'aac'] : [];
  return midiaComum('clipe.mp4', [
    ...['-f', 'lavfi', '-i', `${imagem}${separador}s=${largura}x${altura}:r=${fps}:d=${segundos}`],
    ...som,
    ...['-c:v', 'libx264', '-preset', 'ultrafast', '-crf', '12', '-pix_fmt', 'yuv420p'],
  ]);
}

/** One second of a sine, mono. */
export function som(): Promise<string> {
  return midiaComum('som.wav', ['-f', 'lavfi', '-i', 'sine=f=440:r=48000:d=1']);
}

/** The sound as a song that carries a cover picture. */
export async function comCapa(nome: string, musica: string): Promise<string> {
  const capa = ['-map', '0', '-map', '1', '-c:v', 'mjpeg', '-disposition:v', 'attached_pic'];
  return midia(nome, ['-i', musica, '-i', await foto(), ...capa]);
}

/** A square of 320 pixels. */
export function foto(): Promise<string> {
  return midiaComum('foto.png', ['-f', 'lavfi', '-i', 'testsrc2=s=320x320', '-frames:v', '1']);
}

/**
 * The bytes of an MP4 with a quarter turn in the track header's display matrix, which is what a phone writes. ffmpeg's own
 * option for it changed between versions.
 */
export function deLado(mp4: Buffer): Buffer {
  const virado = Buffer.from(mp4);
  const matriz = virado.indexOf('tkhd') + 44;
  for (const [i, valor] of [0, 0x10000, 0, -0x10000, 0].entries()) virado.writeInt32BE(valor, matriz + 4 * i);
  return virado;
}
