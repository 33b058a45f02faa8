// Where a file holds speech and where silence, judged by its loudness in windows of a tenth of a second.
// Whisper can't be asked: over silence and music it writes words that nobody said.

import { arredondar, limitar } from '../../../../comum/numeros.ts';
import { amostrasDe } from '../../programas/som.ts';

/** Seconds. */
export type Trecho = { de: number; ate: number };

export type OpcoesDeFala = {
  /** Windows from this level on, in dBFS, count as speech. */
  piso?: number | undefined;
  /** Seconds: what is shorter is a click, not speech. */
  minimo?: number | undefined;
  /** Seconds: a shorter gap is a breath or a stopped consonant, and ends nothing. */
  ponte?: number | undefined;
};

const TAXA = 16_000;
/** Seconds of one fine level. */
export const PASSO = 0.02;
const AMOSTRAS_POR_PASSO = TAXA * PASSO;
const PASSOS_POR_JANELA = 5;
/** In fine levels. */
const SEGUNDO = 1 / PASSO;
/** How far speech stands out at its loudest, in dB: see `vozPorPasso`. */
export const RELEVO_DA_FALA = 20;
/** The level of digital silence, in dBFS. */
const SILENCIO = -120;
/** Sums of tenths miss their round value by less. */
const FOLGA = 1e-9;

/** The level of each fiftieth of a second in dBFS; digital silence is −120. */
export async function niveisDoSom(wav: string, signal?: AbortSignal): Promise<number[]> {
  const amostras = await amostrasDe(wav, { taxa: TAXA, signal });
  const niveis: number[] = [];
  for (let inicio = 0; inicio < amostras.length; inicio += AMOSTRAS_POR_PASSO)
    niveis.push(nivel(amostras.subarray(inicio, inicio + AMOSTRAS_POR_PASSO)));
  return niveis;
}

/** The same in windows of a tenth of a second. */
export function energiaPorJanela(niveis: readonly number[]): number[] {
  const janelas = Math.ceil(niveis.length / PASSOS_POR_JANELA);
  return Array.from({ length: janelas }, (_, i) =>
    nivelMedio(niveis.slice(i * PASSOS_POR_JANELA, (i + 1) * PASSOS_POR_JANELA)),
  );
}

/** How loud it is between the two moments (seconds). */
export function nivelEntre(niveis: readonly number[], { de, ate }: Trecho): number {
  const primeiro = limitar(Math.round(de / PASSO), 0, niveis.length - 1);
  return nivelMedio(niveis.slice(primeiro, Math.max(primeiro + 1, Math.round(ate / PASSO))));
}

export function limitesDoFfmpeg(signal?: AbortSignal) {
  return { timeout: 600_000, killSignal: 'SIGKILL', ...(signal && { signal }) } as const;
}

function nivel(janela: Int16Array): number {
  let soma = 0;
  for (const amostra of janela) soma += (amostra / 32768) ** 2;
  return 10 * Math.log10(soma / janela.length + 1e-12);
}

function nivelMedio(niveis: readonly number[]): number {
  const soma = niveis.reduce((potencia, nivel) => potencia + 10 ** (nivel / 10), 0);
  return arredondar(10 * Math.log10(soma / niveis.length), 1);
}

/** Follows the noise of the material: a fixed level would fail a busy street or a quiet voice. */
export function pisoDeFala(energia: readonly number[]): number {
  // Before a microphone begins there is no noise either, and a street would then pass for speech.
  const inicio = energia.findIndex((nivel) => nivel > SILENCIO);
  const gravada = energia.slice(Math.max(0, inicio));
  const ruido = gravada.toSorted((a, b) => a - b)[Math.floor(gravada.length * 0.1)];
  return ruido === undefined ? -60 : limitar(ruido + 10, -60, -42);
}

/**
 * For each fine level, how far it stands out from what goes on under it, in dB: a voice does, a fan or a steady tune hardly. 0
 * where nobody seems to speak.
 */
export function vozPorPasso(niveis: readonly number[]): Uint8Array {
  const voz = new Uint8Array(niveis.length);
  for (let inicio = 0; inicio < niveis.length; inicio += SEGUNDO) {
    const fim = Math.min(niveis.length, inicio + SEGUNDO);
    const emVolta = niveis.slice(Math.max(0, inicio - 2 * SEGUNDO), fim + 2 * SEGUNDO);
    const fundo = Float64Array.from(emVolta).sort()[Math.floor(emVolta.length * 0.1)]!;
    const piso = limitar(fundo + 5, -60, -25);
    for (let i = inicio; i < fim; i++) voz[i] = niveis[i]! >= piso ? Math.max(1, niveis[i]! - fundo) : 0;
  }
  return voz;
}

/** Where the file holds speech, in order: a short word between two pauses is speech too. */
export function comVozDe(energia: readonly number[]): Trecho[] {
  return trechosDeFala(energia, { minimo: 0.1 });
}

/** Where somebody speaks for a while, in order. */
export function trechosDeFala(energia: readonly number[], opcoes: OpcoesDeFala = {}): Trecho[] {
  const { piso = pisoDeFala(energia), minimo = 0.25, ponte = 0.25 } = opcoes;
  const trechos: Trecho[] = [];
  for (const [i, nivel] of energia.entries()) {
    if (nivel < piso) continue;
    const [de, ate] = [i / 10, (i + 1) / 10];
    const ultimo = trechos.at(-1);
    if (ultimo && de - ultimo.ate <= ponte + FOLGA) ultimo.ate = ate;
    else trechos.push({ de, ate });
  }
  return trechos.filter(({ de, ate }) => ate - de >= minimo - FOLGA);
}

/** Is anything to be heard between the two moments? */
export function temSom(energia: readonly number[], de: number, ate: number, piso = -60): boolean {
  const ultima = energia.length - 1;
  const primeira = limitar(Math.floor(de * 10 + FOLGA), 0, ultima);
  const fim = limitar(Math.ceil(ate * 10 - FOLGA) - 1, primeira, ultima);
  return energia.slice(primeira, fim + 1).some((nivel) => nivel >= piso);
}

/** Without the words or cards that lie over silence. */
export function peneirarSilencio<T extends Trecho>(energia: readonly number[], itens: readonly T[]): T[] {
  return itens.filter(({ de, ate }) => temSom(energia, de, ate));
}

/** Does somebody speak during most of the interval, or at least for `minimo`? */
export function falaSustentada(
  energia: readonly number[],
  de: number,
  ate: number,
  opcoes: OpcoesDeFala = {},
): boolean {
  const { minimo = 0.25 } = opcoes;
  return (
    segundosDeFala(energia, { de, ate }, opcoes) >= Math.min(minimo, Math.max(0.1, (ate - de) * 0.9)) - FOLGA
  );
}

/** How long somebody speaks within `parte`. */
export function segundosDeFala(energia: readonly number[], parte: Trecho, opcoes?: OpcoesDeFala): number {
  return trechosDeFala(energia, opcoes).reduce((soma, trecho) => soma + segundosComuns(trecho, parte), 0);
}

/** Seconds that the two share. */
export function segundosComuns(a: Trecho, b: Trecho): number {
  return Math.max(0, Math.min(a.ate, b.ate) - Math.max(a.de, b.de));
}
