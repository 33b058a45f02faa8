// Runs ffmpeg for what has to be ready before the film: stills, reversals, the sound of upscales.

import { rodar } from '../../lib/ff.ts';
import { erroDeFilho } from '../../lib/plataforma.ts';
import { FalhaDePrograma, type Fim } from '../../lib/processo.ts';

/** Milliseconds for a piece of so many seconds: a damaged file may hang the decoder for ever. */
export function timeoutAuxiliar(segundos: number): number {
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

/**
 * Does the work for every item, a few at a time, and gives the results in their order. After a failure no
 * more are begun, and it throws only when none is still running: their files can then be deleted.
 */
export async function aosPoucos<Item, Resultado>(
  itens: readonly Item[],
  quantos: number,
  trabalho: (item: Item) => Promise<Resultado>,
): Promise<Resultado[]> {
  const resultados: Resultado[] = [];
  const falhas: unknown[] = [];
  const fila = itens.entries();
  const trabalhar = async (): Promise<void> => {
    for (const [i, item] of fila) {
      if (falhas.length) return;
      try {
        resultados[i] = await trabalho(item);
      } catch (erro) {
        falhas.push(erro);
      }
    }
  };
  await Promise.all(Array.from({ length: quantos }, trabalhar));
  if (falhas.length) throw falhas[0];
  return resultados;
}
