// Runs the batches of a film with many clips: those of the sound beforehand, those of the picture beside the
// main run, into whose pipes they write their frames.

import { setMaxListeners } from 'node:events';
import type { Socket } from 'node:net';
import { PassThrough, type Writable } from 'node:stream';
import { finished } from 'node:stream/promises';
import { LOTES_JUNTOS, type Lote, type LoteDeImagem, type LoteDeSom } from '../../lib/filme/montagem.ts';
import { rodar } from '../../lib/programas/ff.ts';
import { argumentosDoGrafo, linhasDoGrafo } from '../../lib/programas/passar-grafo.ts';
import { aosPoucos } from '../../lib/sistema/aos-poucos.ts';
import type { Lixo } from '../../lib/sistema/lixo.ts';
import type { Fim } from '../../lib/sistema/processo.ts';
import { rodarAuxiliar } from '../entradas/auxiliar.ts';

type Contexto = { lixo: Lixo; signal?: AbortSignal | undefined };

/** Two channels of 48,000 floating-point samples: clips that overlap may add up to more than full scale. */
const BYTES_POR_SEGUNDO_DE_SOM = 2 * 48_000 * 4;

export function bytesDosSons(lotes: readonly LoteDeSom[]): number {
  return lotes.reduce((total, { segundos }) => total + segundos, 0) * BYTES_POR_SEGUNDO_DE_SOM;
}

/** `aoAvancar` gets the part of them that is done. */
export async function gravarSons(
  lotes: readonly LoteDeSom[],
  { lixo, signal }: Contexto,
  aoAvancar?: (parte: number) => Promise<void>,
): Promise<void> {
  let prontos = 0;
  await aosPoucos(lotes, 4, async (lote) => {
    const formato = ['-c:a', 'pcm_f32le', '-rf64', 'auto', lote.arquivo];
    await rodarAuxiliar([...(await comandoDoLote(lote, lixo)), ...formato], lote.segundos, signal);
    await aoAvancar?.(++prontos / lotes.length);
  });
}

/** How a run with pipes ended. Where a batch has failed, `fim` is that batch's. */
export type FimComLotes = { fim: Fim; lote: Lote | null };

/** Runs ffmpeg and fills its pipes. No batch is left running afterwards. */
export async function rodarComLotes(
  args: readonly string[],
  canos: readonly (readonly LoteDeImagem[])[],
  { lixo, signal }: Contexto,
): Promise<FimComLotes> {
  const comandos = await Promise.all(
    canos.map((lotes) => Promise.all(lotes.map((lote) => paraCano(lote, lixo)))),
  );
  const corda = new AbortController();
  const cortar = (): void => corda.abort();
  signal?.addEventListener('abort', cortar);
  if (signal?.aborted) cortar();
  // Every run that is alive listens to it.
  setMaxListeners(0, corda.signal);
  const vivos: Promise<unknown>[] = [];
  const falhas: FimComLotes[] = [];
  const encher = (lotes: readonly Comando[]) => (cano: Socket) => {
    const enchendo = encherCano(cano, lotes, corda.signal, vivos).then((falha) => {
      // Only a pipe with all its frames is closed: ffmpeg would finish a film of what it has got.
      if (!falha) return void cano.end();
      if (!corda.signal.aborted) falhas.push(falha);
      cortar();
    });
    vivos.push(enchendo);
  };
  // What it has written so far is thrown away: it needs no time to finish.
  const fim = await rodar(args, { canos: comandos.map(encher), signal: corda.signal, killSignal: 'SIGKILL' });
  cortar();
  signal?.removeEventListener('abort', cortar);
  await Promise.all(vivos);
  return falhas[0] ?? { fim, lote: null };
}

type Comando = { lote: LoteDeImagem; args: string[] };

async function paraCano(lote: LoteDeImagem, lixo: Lixo): Promise<Comando> {
  const formato = ['-pix_fmt', lote.pix, '-c:v', 'rawvideo', '-threads', '1', '-f', 'rawvideo', 'pipe:3'];
  return { lote, args: [...(await comandoDoLote(lote, lixo)), ...formato] };
}

async function comandoDoLote({ entradas, partes, rotulo }: Lote, lixo: Lixo): Promise<string[]> {
  const grafo = await argumentosDoGrafo(partes, await lixo.temporario('quobrin-grafo', '.txt'), entradas);
  return ['-v', 'error', ...linhasDoGrafo(partes), ...entradas, ...grafo, '-map', `[${rotulo}]`];
}

/** Null when all frames have gone into the pipe. `vivos` gets every run that is started. */
async function encherCano(
  cano: Writable,
  comandos: readonly Comando[],
  signal: AbortSignal,
  vivos: Promise<unknown>[],
): Promise<FimComLotes | null> {
  const iniciados: Iniciado[] = [];
  for (const [i, { lote }] of comandos.entries()) {
    for (const comando of comandos.slice(i + iniciados.length, i + LOTES_JUNTOS)) {
      const novo = iniciar(comando, signal);
      iniciados.push(novo);
      vivos.push(novo.fim);
    }
    const { quadros, fim } = iniciados.shift()!;
    quadros.pipe(cano, { end: false });
    // Only the signal makes `finished` reject, and the same signal ends the batch.
    await finished(quadros, { signal }).catch(() => {});
    const terminado = await fim;
    if (signal.aborted || terminado.error || terminado.status !== 0) return { fim: terminado, lote };
  }
  return null;
}

type Iniciado = { quadros: PassThrough; fim: Promise<Fim> };

/** Bytes that a batch may draw ahead, so that it works on while the main run encodes. */
const RESERVA = 32 * 2 ** 20;

function iniciar({ lote, args }: Comando, signal: AbortSignal): Iniciado {
  const quadros = new PassThrough({ writableHighWaterMark: RESERVA });
  let bytes = 0;
  const ler = (cano: Socket): void => {
    cano.on('data', (pedaco) => (bytes += pedaco.length)).pipe(quadros, { end: false });
  };
  const fim = rodar(args, { canos: [ler], signal, killSignal: 'SIGKILL' }).then((terminado) => {
    quadros.end();
    if (terminado.error || terminado.status !== 0 || bytes === lote.bytes) return terminado;
    // Everything after it would stand beside its sound.
    const stderr = terminado.stderr || 'um trecho do filme não saiu com todos os seus quadros';
    return { ...terminado, stderr, error: Object.assign(new Error(stderr), { code: 'trecho incompleto' }) };
  });
  return { quadros, fim };
}
