// Speech recognition for tests: sound that passes for speech, and a whisper-cli that answers what it is told.

import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import type { PalavraCronometrada } from '../comum/projeto/tipos.ts';
import { transcrever } from '../motor/lib/fala/transcricao.ts';
import { pastaDeModelos } from '../motor/lib/modelos.ts';
import { MAQUINA } from '../motor/lib/sistema/plataforma.ts';
import { midia, pastaDeTeste } from './midia.ts';

/** A WAV in which somebody seems to speak from `de` to `ate` (seconds), and nobody otherwise. */
export function somDeFala(segundos: number, ...falas: [de: number, ate: number][]): Promise<string> {
  const quando = falas.map(([de, ate]) => `gte(t,${de})*lt(t,${ate})`).join('+') || '0';
  return midia('fala.wav', [
    ...['-f', 'lavfi', '-i', `aevalsrc='0.3*sin(1400*t)*(${quando})':s=16000:d=${segundos}`],
  ]);
}

/**
 * A token as whisper writes it; times in milliseconds, `dtw` in hundredths of a second. Without one, whisper's attention
 * leaves it as it does a word that ends right there.
 */
export type Dito = [texto: string, de: number, ate: number, extras?: { dtw?: number; p?: number }];

export type Resposta =
  | {
      idioma?: string;
      /** How sure it says to be of the language, when it has to find it out. */
      certeza?: number;
      segmentos: Dito[][];
    }
  /** How it fails. */
  | { status: number; stderr: string };

/**
 * Puts a whisper-cli in the place of any other for this process. Each call gets the next answer; the last
 * one serves for all that follow. Gives the arguments of the calls so far.
 */
export function fingirWhisper(...respostas: Resposta[]): () => string[][] {
  const pasta = mkdtempSync(join(pastaDeTeste(), 'whisper-'));
  const programa = join(pasta, 'whisper-cli');
  writeFileSync(join(pasta, 'respostas.json'), JSON.stringify(respostas.map(paraOPrograma)));
  writeFileSync(programa, PROGRAMA);
  chmodSync(programa, 0o755);
  // As on a machine where none came with the app.
  MAQUINA.existe = (caminho) => !caminho.includes('whisper-cli') && existsSync(caminho);
  process.env.PATH = `${pasta}${delimiter}${process.env.PATH}`;
  const chamadas = join(pasta, 'chamadas');
  return () =>
    existsSync(chamadas)
      ? readFileSync(chamadas, 'utf8')
          .trim()
          .split('\n')
          .map((linha) => JSON.parse(linha))
      : [];
}

/** Hears these words in the file, once: the engine finds the reading among the kept ones, and needs no model. */
export async function deixarOuvido(
  arquivo: string,
  palavras: readonly PalavraCronometrada[],
  certeza?: number,
): Promise<void> {
  const modelo = fingirModelo();
  fingirWhisper({
    ...(certeza && { certeza }),
    segmentos: [palavras.map(({ texto, de, ate }): Dito => [` ${texto}`, de * 1e3, ate * 1e3])],
  });
  await transcrever(arquivo);
  rmSync(modelo);
}

const SEM_O_DO_APP = `
import { existsSync } from 'node:fs';
import { MAQUINA } from '${new URL('../motor/lib/sistema/plataforma.js', import.meta.url)}';
MAQUINA.existe = (caminho) => !caminho.includes('whisper-cli') && existsSync(caminho);`;

/** For the environment of one of our programs, so that it and its children take the whisper-cli on the PATH too. */
export const SEM_WHISPER_DO_APP = {
  NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(SEM_O_DO_APP)}`,
};

const PROGRAMA = `#!/usr/bin/env node
const { appendFileSync, readFileSync, writeFileSync } = require('node:fs');
const args = process.argv.slice(2);
if (args[0] === '--help') process.exit(0);
const chamadas = __dirname + '/chamadas';
appendFileSync(chamadas, JSON.stringify(args) + '\\n');
const feitas = readFileSync(chamadas, 'utf8').trim().split('\\n').length;
const respostas = JSON.parse(readFileSync(__dirname + '/respostas.json', 'utf8'));
const { json, status = 0, stderr = '' } = respostas[Math.min(feitas, respostas.length) - 1];
if (json) writeFileSync(args[args.indexOf('-of') + 1] + '.json', json);
// Asked for nothing but results, it logs nothing.
if (!json || !args.includes('-np')) process.stderr.write(stderr);
process.exitCode = status;
`;

function paraOPrograma(resposta: Resposta): object {
  if ('status' in resposta) return resposta;
  const { idioma = 'pt', certeza, segmentos } = resposta;
  const transcription = segmentos.map((ditos) => ({
    tokens: ditos.map(([text, from, to, { dtw: t_dtw = to / 10 - 7, p = 0.9 } = {}]) => ({
      ...{ text, offsets: { from, to }, t_dtw, p },
    })),
  }));
  return {
    json: JSON.stringify({ result: { language: idioma }, transcription }),
    stderr: certeza && `whisper_full_with_state: auto-detected language: ${idioma} (p = ${certeza})\n`,
  };
}

/** A file that passes for an installed model, unless it is smaller or marked as something else. */
export function fingirModelo(
  arquivo = join(pastaDeModelos(), 'ggml-base.bin'),
  bytes = 10_000_000,
  marca = 'lmgg',
): string {
  mkdirSync(dirname(arquivo), { recursive: true });
  writeFileSync(arquivo, marca);
  // Without taking that much on disk.
  truncateSync(arquivo, bytes);
  return arquivo;
}
