// How the oracles get at a file: what they refuse beforehand, and what they ask ffprobe and ffmpeg.

import { resolve } from 'node:path';
import { numero } from '../../../../comum/numeros.ts';
import { registro, registros } from '../../../../comum/registro.ts';
import { probeSpawn, quadrosPorSegundo, rodar } from '../../programas/ff.ts';
import { amostrasDe } from '../../programas/som.ts';
import { existe } from '../../sistema/existe.ts';
import type { Oraculo } from './resultado.ts';

/** Of the first stream of each kind; times in seconds. */
export type Sonda = {
  container: number | null;
  video: { duracao: number | null; quadros: number | null; fps: number; inicio: number } | null;
  audio: { duracao: number | null; inicio: number } | null;
};

export const AMOSTRAS_POR_MS = 16;

const CAMPOS =
  'format=duration:stream=index,codec_type,duration,nb_frames,avg_frame_rate,r_frame_rate,start_time';

export async function exigirArquivo(oraculo: Oraculo, caminho: string): Promise<void> {
  if (!(await existe(caminho))) throw new Error(`oráculo ${oraculo}: o arquivo não existe: ${caminho}`);
}

export function exigirNumero(opcao: string, valor: unknown): void {
  if (!Number.isFinite(valor))
    throw new Error(`oráculo: "${opcao}" precisa ser um número (veio ${JSON.stringify(valor)})`);
}

export async function sondar(arquivo: string): Promise<Sonda> {
  const fim = await probeSpawn(arquivo, { campos: CAMPOS, como: 'json' }, { timeout: 30_000 });
  if (fim.status !== 0) throw new Error(`ffprobe não leu o arquivo: ${fim.stderr.slice(0, 200)}`);
  const { format, streams } = registro(JSON.parse(fim.stdout.trim() || '{}'));
  const primeiro = (tipo: string) => registros(streams).find(({ codec_type }) => codec_type === tipo);
  const [video, audio] = [primeiro('video'), primeiro('audio')];
  return {
    container: informado(registro(format).duration),
    video: video
      ? {
          duracao: informado(video.duration),
          quadros: informado(video.nb_frames),
          fps: quadrosPorSegundo(video),
          inicio: numero(video.start_time),
        }
      : null,
    audio: audio ? { duracao: informado(audio.duration), inicio: numero(audio.start_time) } : null,
  };
}

/** All that ffmpeg said, however it ended: the caller judges what the text holds. */
export async function ffTexto(
  args: readonly string[],
  { timeout = 300_000, signal }: { timeout?: number; signal?: AbortSignal | undefined } = {},
): Promise<string> {
  // Asked politely to stop, it would sum up the part that it has heard as if that were the file.
  const fim = await rodar(['-hide_banner', '-nostats', '-v', 'info', ...args], {
    timeout,
    killSignal: 'SIGKILL',
    ...(signal && { signal }),
  });
  signal?.throwIfAborted();
  return fim.stderr + fim.stdout;
}

/** The bytes that ffmpeg makes of the file with the options `saida`; of its first `limite` seconds if given. */
export async function ffBinario(arquivo: string, saida: readonly string[], limite?: number): Promise<Buffer> {
  // Before the input, the limit also ends the decoding.
  const entrada = [...(limite ? ['-t', limite.toFixed(3)] : []), '-i', resolve(arquivo)];
  const fim = await rodar(['-v', 'error', ...entrada, ...saida, '-'], {
    encoding: 'buffer',
    timeout: 300_000,
    killSignal: 'SIGKILL',
    maxBuffer: 2 ** 30,
  });
  if (fim.status !== 0 || fim.error)
    throw new Error(`ffmpeg falhou ao ler o arquivo: ${fim.stderr.slice(0, 200)}`);
  return fim.stdout;
}

/** Samples from -1 to 1, `AMOSTRAS_POR_MS` in each millisecond of the file. */
export async function lerAudioMono(arquivo: string, limite: number): Promise<Float32Array> {
  const amostras = await amostrasDe(arquivo, { taxa: AMOSTRAS_POR_MS * 1000, ate: limite });
  return Float32Array.from(amostras, (amostra) => amostra / 32_768);
}

function informado(valor: unknown): number | null {
  const lido = numero(valor, Number.NaN);
  return Number.isNaN(lido) ? null : lido;
}
