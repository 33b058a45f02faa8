// The main run: one ffmpeg that writes the film beside its target, watched for as long as it moves.

import { open, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { colocarFilme } from '../../lib/filme/destino.ts';
import type { LoteDeImagem } from '../../lib/filme/montagem.ts';
import { decimais } from '../../lib/programas/grafo.ts';
import { LeituraInterrompida } from '../../lib/programas/leitura.ts';
import { argumentosDoGrafo, linhasDoGrafo } from '../../lib/programas/passar-grafo.ts';
import type { Lixo } from '../../lib/sistema/lixo.ts';
import { erroDeFilho } from '../../lib/sistema/plataforma.ts';
import { FalhaDePrograma, type Fim, PalavrasDePrograma } from '../../lib/sistema/processo.ts';
import { causaDoFfmpeg } from '../causa.ts';
import { type FimComLotes, rodarComLotes } from './lotes.ts';

export type Filme = {
  entradas: readonly string[];
  partes: readonly string[];
  /** The batches that fill the pipes among the inputs. */
  canos?: readonly (readonly LoteDeImagem[])[];
  rotuloVideo: string;
  /** Null for a film without sound. */
  rotuloAudio: string | null;
  /** Encoder arguments. */
  video: readonly string[];
  audio: readonly string[];
  /** Seconds. */
  duracao: number;
  saida: string;
};

export type OpcoesDeCodificacao = {
  lixo: Lixo;
  /** Size and profile, for hints about a failure. */
  contexto: string;
  /** Milliseconds without any progress after which the run is ended. */
  timeout?: number | undefined;
  /** A file that has the film's name by the end stays, and the film takes another. */
  preservar?: boolean | undefined;
  signal?: AbortSignal | undefined;
};

const SEM_AVANCO = 600_000;

/** Puts the finished film in its place, and tells which. A failure leaves whatever stood there before. */
export async function codificar(filme: Filme, opcoes: OpcoesDeCodificacao): Promise<string> {
  const { lixo, signal } = opcoes;
  const parcial = await lixo.parcialDe(filme.saida);
  const andamento = process.env.QB_PROGRESSO || (await lixo.temporario('quobrin-progresso', '.txt'));
  const grafo = await argumentosDoGrafo(
    filme.partes,
    await lixo.temporario('quobrin-grafo', '.txt'),
    filme.entradas,
  );
  const args = [...comando(filme, grafo, andamento), parcial];
  const correr = (corda: AbortSignal): Promise<FimComLotes> =>
    rodarComLotes(args, filme.canos ?? [], { lixo, signal: corda });
  const { fim, lote, parado } = await vigiar(correr, andamento, opcoes.timeout ?? SEM_AVANCO, signal);
  signal?.throwIfAborted();
  if (fim.error || fim.status !== 0) {
    await rm(parcial, { force: true });
    throw await falha((lote ?? filme).partes, fim, parado, opcoes.contexto);
  }
  // ffmpeg ends well when a graph gives it sound and not one frame.
  if ((await avancoEm(andamento)).startsWith('frame=0 ')) {
    await rm(parcial, { force: true });
    throw new Error('o filme saiu sem nenhuma imagem — confira os cortes dos clipes. Nada foi gravado.');
  }
  return colocarFilme(parcial, filme.saida, opcoes.preservar);
}

/** Everything but the file that is written. */
export function comando(filme: Filme, grafo: readonly string[], andamento: string): string[] {
  const { entradas, partes, rotuloVideo, rotuloAudio, video, audio, duracao, saida } = filme;
  const comCabecalho = /\.(?:mp4|mov)$/.test(saida) && !video.includes('-movflags');
  return [
    ...['-y', '-loglevel', 'error', '-progress', `file:${andamento}`, '-nostats'],
    ...linhasDoGrafo(partes),
    ...entradas,
    ...grafo,
    ...['-map', `[${rotuloVideo}]`, ...(rotuloAudio ? ['-map', `[${rotuloAudio}]`, ...audio] : [])],
    ...['-t', decimais(duracao, 3), ...video],
    // Players can begin before they have the whole file.
    ...(comCabecalho ? ['-movflags', '+faststart'] : []),
  ];
}

/**
 * Runs ffmpeg for as long as it gets on: slow is no failure, since drawing the frames between the frames
 * of a 4K film takes minutes for each of its seconds.
 */
async function vigiar(
  correr: (signal: AbortSignal) => Promise<FimComLotes>,
  andamento: string,
  espera: number,
  signal?: AbortSignal,
): Promise<FimComLotes & { parado: boolean }> {
  const corda = new AbortController();
  const cortar = (): void => corda.abort();
  signal?.addEventListener('abort', cortar);
  if (signal?.aborted) cortar();
  let parado = false;
  let visto = '';
  // Looks are counted, not time: a computer that wakes up has not been stuck all night.
  let iguais = 0;
  const olhar = async (): Promise<void> => {
    // What can't be read tells of no progress; a failure here must not end a film that gets on.
    const agora = await avancoEm(andamento).catch(() => visto);
    iguais = agora === visto ? iguais + 1 : 0;
    visto = agora;
    if (iguais < OLHADAS) return;
    parado = true;
    cortar();
  };
  const relogio = setInterval(() => void olhar(), espera / OLHADAS);
  try {
    return { ...(await correr(corda.signal)), parado };
  } finally {
    clearInterval(relogio);
    signal?.removeEventListener('abort', cortar);
  }
}

const OLHADAS = 100;

/** What ffmpeg last said of frames, bytes and time; empty before it says anything. */
async function avancoEm(arquivo: string): Promise<string> {
  const aberto = await open(arquivo).catch(() => null);
  if (!aberto) return '';
  try {
    const fim = Buffer.alloc(2000);
    const { size } = await aberto.stat();
    const { bytesRead } = await aberto.read(fim, 0, fim.length, Math.max(0, size - fim.length));
    const texto = fim.toString('latin1', 0, bytesRead);
    return ['frame', 'total_size', 'out_time_us'].map((campo) => ultimo(texto, campo)).join(' ');
  } finally {
    await aberto.close();
  }
}

function ultimo(texto: string, campo: string): string {
  return texto.split('\n').findLast((linha) => linha.startsWith(`${campo}=`)) ?? '';
}

/** The graph is kept, because only with it can anybody find out what went wrong. */
async function falha(partes: readonly string[], fim: Fim, parado: boolean, contexto: string): Promise<Error> {
  if (fim.error instanceof LeituraInterrompida) return fim.error;
  const copia = join(tmpdir(), `quobrin-filtro-${process.pid}-${Date.now().toString(36)}.txt`);
  const salva = await writeFile(copia, partes.join(';\n'), { mode: 0o600 }).then(
    () => [`Filtro salvo em ${copia}`],
    // A full disk may be the very cause that is to be told.
    () => [],
  );
  const codigo = parado ? 'ETIMEDOUT' : (fim.error?.code ?? fim.signal ?? `saída ${fim.status}`);
  const causas = [
    ...(parado ? ['parou de avançar'] : []),
    // Killed by the system: its own words, if any, don't say so.
    ...(fim.signal && !fim.error ? [erroDeFilho(new FalhaDePrograma('ffmpeg', fim), 'ffmpeg').message] : []),
    causaDoFfmpeg(fim.stderr, contexto),
  ];
  return new PalavrasDePrograma(
    [`ffmpeg falhou (${codigo}).`, ...salva, ...causas.filter(Boolean)].join('\n'),
  );
}
