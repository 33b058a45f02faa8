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

/** `astats` takes several times longer when it measures all it can. */
const PISO = 'astats=measure_perchannel=none:measure_overall=Noise_floor';

/** One read of the file gives all three. */
const NIVEIS = {
  gravado: ['volumedetect', PISO],
  filtros: [
    'aresample=16000',
    'aformat=channel_layouts=mono',
    `asetnsamples=n=${16000 / JANELAS_POR_SEGUNDO}:p=0`,
    'astats=metadata=1:reset=1:measure_perchannel=none:measure_overall=RMS_level',
    'ametadata=print:key=lavfi.astats.Overall.RMS_level:file=-',
  ],
};

/**
 * Many phones write digital silence until their microphone has started. Next to that, the noise of the room would pass for
 * sound, so the floor is measured again behind it. A gated voice has such silence in each pause, and keeps its floor.
 */
const DEPOIS_DO_COMECO = ['silenceremove=start_periods=1:start_threshold=-80dB', PISO];

export async function niveisDe(arquivo: string, signal?: AbortSignal): Promise<Niveis> {
  const opcoes = { maxBuffer: 2 ** 28, ...(signal && { signal }) };
  const ler = async (mistura: string[]): Promise<Niveis> => {
    const { stdout, stderr } = await ouvirInteiro(
      { ...NIVEIS, filtros: [...mistura, ...NIVEIS.filtros] },
      arquivo,
      opcoes,
    );
    const pico = lerNivel(stderr, 'max_volume', 'dB');
    return { pico, piso: lerPiso(stderr), envelope: await lerEnvelope(stdout) };
  };
  const niveis = await emUmCanal(ler, ({ envelope }) =>
    envelope.some((nivel) => 10 ** (nivel / 20) > AUDIVEL),
  );
  if (niveis.piso !== SILENCIO) return niveis;
  const { stderr } = await ouvirInteiro({ gravado: DEPOIS_DO_COMECO }, arquivo, opcoes);
  return { ...niveis, piso: lerPiso(stderr) ?? SILENCIO };
}

function lerPiso(relatorio: string): number | null {
  const piso = lerNivel(relatorio, 'Noise floor dB');
  return piso === null ? null : Math.max(SILENCIO, piso);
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
