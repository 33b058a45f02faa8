// Reads the sound of a file on the file's own clock: second 3 of what is read is second 3 of the film. A
// microphone often begins after the picture and a recorder loses packets, so the first sample tells nothing.

import { resolve } from 'node:path';
import type { Lixo } from '../sistema/lixo.ts';
import { exec } from './ff.ts';
import { curto, tempo } from './grafo.ts';
import { temPacotesVazios } from './pacotes.ts';
import { type Relogio, sondar } from './sonda.ts';

/**
 * Silence for the sound that a file lacks, at its start and wherever a recorder lost packets. By default only
 * gaps of a tenth of a second count, and until then all that follows comes early. A shorter one may be no gap:
 * camcorder files give a packet the time of its neighbour, 35 ms away.
 */
export const PREENCHER_SOM = 'aresample=async=1:min_hard_comp=0.038:first_pts=0';

/**
 * Puts a sound in its place that begins at second `inicio` of what ffmpeg reads. It counts the time of an MPEG
 * or Ogg file from the first stream that it reads, and that is the sound itself where nobody needs the picture.
 */
export function situarSom(inicio = 0): string[] {
  return inicio > 0 ? [`asetpts='PTS+max(0,${tempo(inicio)}-STARTT)/TB'`] : [];
}

/**
 * Filters that add up sounds, each of which runs from the mix's first sample on. FFmpeg 5.1 loses the mix's times once its
 * first sound has ended, and the film is silent from there: the samples are numbered anew.
 */
export function somar(quantos: number): string[] {
  // Divided by their number, a stretch with a single sound would turn quiet.
  return [`amix=inputs=${quantos}:normalize=0:dropout_transition=0`, 'asetpts=N/SR/TB'];
}

/** By its samples, which follow each other without a gap. FFmpeg counts each empty packet as an error, and gives up. */
const CONTADO = { opcoes: ['-max_error_rate', '1'], filtro: 'asetpts=N/SR/TB' };

const PRAZO = 600_000;

/** A file of mostly empty packets as one that everybody can read, in `lixo`; any other as it is. */
export async function semPacotesVazios(
  arquivo: string,
  { indexado, inicio }: Relogio,
  lixo: Lixo,
  signal?: AbortSignal,
): Promise<string> {
  if (indexado || !(await temPacotesVazios(arquivo, signal))) return arquivo;
  const copia = await lixo.temporario('qb-som', '.mkv');
  // The picture gets an input of its own: in one with the sound, it moves along with the jumps of its clock.
  const entrada = ['-i', resolve(arquivo)];
  await exec(
    [
      ...[
        '-y',
        '-v',
        'error',
        ...CONTADO.opcoes,
        '-copyts',
        '-itsoffset',
        curto(-inicio),
        ...entrada,
        ...entrada,
      ],
      ...['-map', '0:v:0?', '-c:v', 'copy', '-map', '1:a:0', '-af', CONTADO.filtro, '-c:a', 'flac', copia],
    ],
    { timeout: PRAZO, killSignal: 'SIGKILL', ...(signal && { signal }) },
  );
  return copia;
}

export type LeituraDeSom = {
  /** Filters for the sound as it was recorded: the silence that is filled in would pass for a quiet room. */
  gravado?: readonly string[];
  /** Filters for the sound on the file's clock. */
  filtros?: readonly string[];
  /** Seconds of the file; all of it without them. */
  ate?: number;
  /** Adds silence where the picture goes on without sound. */
  ateOFim?: boolean;
  /** ffmpeg's options for the output, and where it goes. */
  saida: readonly string[];
};

/** ffmpeg's arguments for reading the sound that the film plays. Fails with a sentence for an unreadable file. */
export async function lerNoRelogio(
  arquivo: string,
  { gravado = [], filtros = [], ate, ateOFim, saida }: LeituraDeSom,
): Promise<string[]> {
  const { relogio, duracao, largura } = await sondar(arquivo);
  const contado = relogio && !relogio.indexado && (await temPacotesVazios(arquivo));
  const completar = ateOFim && largura && duracao ? [`apad=whole_dur=${curto(duracao)}`] : [];
  const noLugar = [...situarSom(relogio?.atrasoDoSom), PREENCHER_SOM, ...completar];
  const limite = ate ? ate.toFixed(3) : '';
  const contar = contado ? [CONTADO.filtro, ...(limite && [`atrim=end=${limite}`])] : [];
  return [
    ...(contado ? CONTADO.opcoes : limite ? ['-t', limite] : []),
    ...['-i', resolve(arquivo), '-map', '0:a:0'],
    ...['-af', [...contar, ...gravado, ...noLugar, ...filtros].join(','), ...saida],
  ];
}

/** The lowest peak of a sound that counts as heard, with full scale at 1: -40 dBFS. */
export const AUDIVEL = 0.01;

/**
 * For whoever mixes a file to one channel: `ler` gets the filters for that, which come before its own. Opposite
 * channels cancel each other out, as those of a balanced microphone on a stereo input do. So a mix in which
 * nothing is heard is read once more with one of them turned over.
 */
export async function emUmCanal<Lido>(
  ler: (filtros: string[]) => Promise<Lido>,
  ouve: (lido: Lido) => boolean,
): Promise<Lido> {
  const soma = await ler([]);
  if (ouve(soma)) return soma;
  const diferenca = await ler(['aformat=channel_layouts=stereo', 'pan=mono|c0=0.5*c0-0.5*c1']);
  return ouve(diferenca) ? diferenca : soma;
}

export type OpcoesDeAmostras = Pick<LeituraDeSom, 'filtros' | 'ate'> & {
  /** Samples a second. */
  taxa: number;
  signal?: AbortSignal | undefined;
};

/** Up to half a gigabyte of samples, mixed to one channel: nine hours at 16 kHz. */
const TETO = 2 ** 30;

export function amostrasDe(
  arquivo: string,
  { taxa, signal, filtros = [], ate }: OpcoesDeAmostras,
): Promise<Int16Array> {
  const saida = [...formatoCru(taxa), '-'];
  const ler = async (mistura: string[]): Promise<Int16Array> => {
    const leitura = { filtros: [...mistura, ...filtros], ...(ate && { ate }), saida };
    const bytes = await exec(['-v', 'error', ...(await lerNoRelogio(arquivo, leitura))], {
      encoding: 'buffer',
      maxBuffer: TETO,
      timeout: PRAZO,
      killSignal: 'SIGKILL',
      ...(signal && { signal }),
    });
    // The bytes are read in place: every machine that the app runs on is little-endian.
    return new Int16Array(bytes.buffer, bytes.byteOffset, bytes.length >> 1);
  };
  return emUmCanal(ler, (amostras) => amostras.some((amostra) => Math.abs(amostra) > AUDIVEL * 32_768));
}

/** ffmpeg's output options for bare samples of 16 bits and one channel. */
export function formatoCru(taxa: number): string[] {
  return ['-ac', '1', '-ar', String(taxa), '-f', 's16le'];
}
