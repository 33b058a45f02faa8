// Where nothing is heard in a file, told by its waveform and by the words that are known of it.

import type { TrechoFalado } from './api.ts';
import type { ComSom } from './clipes.ts';
import { limitar } from './numeros.ts';
import type { Colunas } from './onda.ts';
import type { Trecho } from './projeto/tempo.ts';

/** In seconds of the file, in order. */
export type Silencio = {
  /** Where the waveform is flat. */
  quieto: readonly Trecho[];
  /** What is said; null where nobody has listened yet. */
  ditas: readonly Trecho[] | null;
  /** Tells which microphones were recorded with it, where somebody has measured the files beside it. */
  comSom?: ComSom;
};

/** Answers for the files of a film. Nothing where it can't be told. */
export type SilencioPorArquivo = (caminho: string) => Silencio | null | undefined;

/** A file without any sound, of which nothing can be heard. */
export const SEM_SOM: Silencio = { quieto: [{ inicio: 0, fim: Number.POSITIVE_INFINITY }], ditas: [] };

/** Levels in dBFS. `piso` is the noise floor, null where it isn't known, and `sobOPico` how far silence lies below the peak. */
type Limiar = { pico: number; piso: number | null; sobOPico: number };

/** Seconds. Between two strokes of a voice it may be as quiet for a moment. */
const MENOR_SILENCIO = 0.03;
/** dB from the peak down to silence. */
const SOB_O_PICO = -32;
/** The share of a talk that its pauses make at least. */
const PARTE_DAS_PAUSAS = 0.05;

/** `ouvidas` are the words of its transcript, where there is one. */
export function silencioDe(colunas: Colunas, ouvidas: readonly TrechoFalado[] | undefined): Silencio {
  return {
    quieto: trechosQuietos(colunas),
    ditas: ouvidas?.map(({ de, ate }) => ({ inicio: de, fim: ate })) ?? null,
  };
}

/** The level under which a file is silent. Closer than 6 dB to the noise floor, one pause would be split into several. */
export function limiarDoSilencio({ pico, piso, sobOPico }: Limiar): number {
  const nivel = pico + sobOPico;
  return limitar(piso === null ? nivel : Math.max(nivel, piso + 6), -60, -16);
}

/** The stretches in which every peak lies under the file's own limit. */
function trechosQuietos({ duracao, niveis }: Colunas): Trecho[] {
  const picos = Uint8Array.from({ length: niveis.length / 3 }, (_, i) =>
    Math.max(niveis[3 * i]!, niveis[3 * i + 1]!),
  );
  const emOrdem = picos.toSorted();
  const [piso, pico] = [emOrdem[Math.floor(picos.length * PARTE_DAS_PAUSAS)], emOrdem.at(-1)];
  if (piso === undefined || pico === undefined) return [];
  const limiar = limiarDoSilencio({ pico: emDb(pico), piso: emDb(piso), sobOPico: SOB_O_PICO });
  const quietos: Trecho[] = [];
  const passo = duracao / picos.length;
  let desde = 0;
  for (let i = 0; i <= picos.length; i++) {
    if (i < picos.length && emDb(picos[i]!) <= limiar) continue;
    if ((i - desde) * passo >= MENOR_SILENCIO) quietos.push({ inicio: desde * passo, fim: i * passo });
    desde = i + 1;
  }
  return quietos;
}

/** A column of 0 holds less than half a step. */
function emDb(nivel: number): number {
  return 20 * Math.log10(Math.max(0.5, nivel) / 255);
}
