// Runs ffmpeg for what has to be ready before the film: stills, reversals, the sound of upscales.

import { arredondar } from '../../../comum/numeros.ts';
import { rodar } from '../../lib/programas/ff.ts';
import { curto } from '../../lib/programas/grafo.ts';
import { erroDeFilho } from '../../lib/sistema/plataforma.ts';
import { FalhaDePrograma, type Fim } from '../../lib/sistema/processo.ts';

/** Milliseconds for a piece of so many seconds: a damaged file may hang the decoder for ever. */
export function timeoutAuxiliar(segundos: number): number {
  return Math.round(60_000 + 20_000 * Math.max(0, segundos));
}

/** ffmpeg's options for reading a piece of the file that follows: nothing before it is decoded. */
export function cortar({ de, ate }: { de: number; ate: number }, origem?: number): string[] {
  return [...buscar(de, origem), '-t', emSegundos(ate - de)];
}

/** With `origem`, the timestamp of the file's start, the place is told as a timestamp too. */
export function buscar(de: number, origem?: number): string[] {
  if (!de) return [];
  return origem === undefined
    ? ['-ss', emSegundos(de)]
    : ['-seek_timestamp', '1', '-ss', emSegundos(origem + de)];
}

const emSegundos = (segundos: number): string => curto(arredondar(segundos, 6));

/** Throws a sentence when ffmpeg fails. */
export async function rodarAuxiliar(
  args: readonly string[],
  segundos: number,
  signal?: AbortSignal,
): Promise<Fim> {
  const opcoes = { timeout: timeoutAuxiliar(segundos), killSignal: 'SIGKILL' } as const;
  const fim = await rodar(['-y', '-hide_banner', '-nostats', ...args], {
    ...opcoes,
    ...(signal && { signal }),
  });
  if (fim.error || fim.status !== 0) throw erroDeFilho(new FalhaDePrograma('ffmpeg', fim), 'ffmpeg');
  return fim;
}
