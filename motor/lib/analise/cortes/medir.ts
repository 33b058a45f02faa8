// The two measurements of a pause cut: how loud the file is, and where it stays under a level.

import { setImmediate } from 'node:timers/promises';
import type { Trecho } from '../../../../comum/projeto.ts';
import { AUDIVEL, emUmCanal } from '../../programas/som.ts';
import { lerNivel } from '../medidor.ts';
import { duracaoDe, nivelDe, ouvirInteiro, SILENCIO } from '../relatorio.ts';

/** In dBFS. */
export type Niveis = {
  /** Null for a file without samples. */
  pico: number | null;
  /** The noise floor; null when ffmpeg doesn't tell it. */
  piso: number | null;
  /** The RMS level of each window of the mono mix. */
  envelope: number[];
};

export const JANELAS_POR_SEGUNDO = 100;

/** One read of the file gives all three. `astats` takes several times longer when it measures all it can. */
const NIVEIS = {
  gravado: ['volumedetect', 'astats=measure_perchannel=none:measure_overall=Noise_floor'],
  filtros: [
    'aresample=16000',
    'aformat=channel_layouts=mono',
    `asetnsamples=n=${16000 / JANELAS_POR_SEGUNDO}:p=0`,
    'astats=metadata=1:reset=1:measure_perchannel=none:measure_overall=RMS_level',
    'ametadata=print:key=lavfi.astats.Overall.RMS_level:file=-',
  ],
};

export function niveisDe(arquivo: string, signal?: AbortSignal): Promise<Niveis> {
  const ler = async (mistura: string[]): Promise<Niveis> => {
    const { stdout, stderr } = await ouvirInteiro(
      { ...NIVEIS, filtros: [...mistura, ...NIVEIS.filtros] },
      arquivo,
      { maxBuffer: 2 ** 28, ...(signal && { signal }) },
    );
    const piso = lerNivel(stderr, 'Noise floor dB');
    return {
      pico: lerNivel(stderr, 'max_volume', 'dB'),
      piso: piso === null ? null : Math.max(SILENCIO, piso),
      envelope: await lerEnvelope(stdout),
    };
  };
  return emUmCanal(ler, ({ envelope }) => envelope.some((nivel) => 10 ** (nivel / 20) > AUDIVEL));
}

/** An hour has 360,000 windows: other requests get their turn while they are read. */
async function lerEnvelope(relatorio: string): Promise<number[]> {
  const envelope: number[] = [];
  for (const [, nivel = ''] of relatorio.matchAll(/RMS_level=(\S+)/g)) {
    envelope.push(nivelDe(nivel));
    if (envelope.length % 10_000 === 0) await setImmediate();
  }
  return envelope;
}

export type Silencios = { silencios: Trecho[]; duracao: number };

/** Where the sound stays under `limiar` dBFS for at least `minimo` seconds. */
export async function silenciosDe(
  arquivo: string,
  { limiar, minimo }: { limiar: number; minimo: number },
  signal?: AbortSignal,
): Promise<Silencios> {
  const filtros = [`silencedetect=noise=${limiar}dB:d=${minimo}`];
  return lerSilencios((await ouvirInteiro({ filtros, ateOFim: true }, arquivo, signal && { signal })).stderr);
}

export function lerSilencios(relatorio: string): Silencios {
  const duracao = duracaoDe(relatorio);
  if (!duracao) throw new Error('não consegui ler a duração do arquivo');
  const silencios: Trecho[] = [];
  // Other text may share the line, and FFmpeg 5 writes a time near zero with an exponent.
  for (const [, lado, tempo] of relatorio.matchAll(/\] silence_(start|end): (-?[\d.]+(?:e[-+]\d+)?)/g)) {
    const aberto = silencios.at(-1);
    // A silence whose end is never reported lasts to the end of the file.
    if (lado === 'start') silencios.push({ inicio: Math.max(0, Number(tempo)), fim: duracao });
    else if (aberto) aberto.fim = Number(tempo);
  }
  return { silencios, duracao };
}
