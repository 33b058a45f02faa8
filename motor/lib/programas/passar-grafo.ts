// Hands a filter graph to ffmpeg.

import { writeFile } from 'node:fs/promises';
import { sondar } from './capacidades.ts';
import { traduzir } from './compat-filtros.ts';

/** Windows ends a whole command line at 32,767 characters, Linux one argument at 131,071: encoders and quoting need the rest. */
const TETO_DE_ARGUMENTO = 16_000;

/**
 * ffmpeg's arguments for the graph. One with many captions is too long for a command line: it is written
 * to `arquivo`, which the caller deletes when done. `entradas` are the arguments that share the line with it.
 */
export async function argumentosDoGrafo(
  partes: readonly string[],
  arquivo: string,
  entradas: readonly string[] = [],
): Promise<string[]> {
  const grafo = partes.join(';');
  if (Buffer.byteLength(grafo + entradas.join(' ')) <= TETO_DE_ARGUMENTO) return ['-filter_complex', grafo];
  const { versao } = await sondar();
  // The door to ffmpeg translates arguments, not files.
  await writeFile(arquivo, traduzir(grafo), { mode: 0o600 });
  return [opcaoDeArquivo(versao), arquivo];
}

/** FFmpeg 7 gave every option this form, and then dropped the old one. Builds between versions are recent. */
function opcaoDeArquivo(versao: string | null): string {
  const maior = Number(/^n?(\d+)\./.exec(versao ?? '')?.[1] ?? 7);
  return maior < 7 ? '-filter_complex_script' : '-/filter_complex';
}

/** Hundreds of filters with a pool of threads each would pass what the system allows a process. */
export function linhasDoGrafo({ length }: readonly string[]): string[] {
  const linhas = length > 150 ? '1' : length > 60 ? '2' : '4';
  return ['-filter_complex_threads', linhas, '-filter_threads', linhas];
}
