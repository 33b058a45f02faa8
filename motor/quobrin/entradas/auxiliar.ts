// Runs ffmpeg for what has to be ready before the film: stills, reversals, the sound of upscales.

import { rodar } from '../../lib/programas/ff.ts';
import { erroDeFilho } from '../../lib/sistema/plataforma.ts';
import { FalhaDePrograma, type Fim } from '../../lib/sistema/processo.ts';

/** Milliseconds for a piece of so many seconds: a damaged file may hang the decoder for ever. */
function timeoutAuxiliar(segundos: number): number {
  return Math.round(60_000 + 20_000 * Math.max(0, segundos));
}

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
