// Finds the kick drum's attacks and the tempo of a music file, so that cuts can fall on the beat. The
// arithmetic of an hour takes about a second, so each long loop stops now and then for other requests.

import { setImmediate } from 'node:timers/promises';
import type { ResultadoDeBatidas } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { amostrasDe } from '../../programas/som.ts';

export type OpcoesDeBatidas = {
  /** How far an attack must rise above its surroundings. */
  sensibilidade?: number | undefined;
  /** Seconds between two beats. */
  minimoEntre?: number;
  signal?: AbortSignal | undefined;
};

/** Steady kick drums measure 0.9 and more, music under speech about 0.45, speech and noise below 0.2. */
export const PERIODICIDADE_MINIMA = 0.3;

/** Samples a second: only the bass matters. */
const TAXA = 8000;
const JANELA = 256;
const PASSO = 64;
const QUADROS_POR_SEGUNDO = TAXA / PASSO;
/** Frames that are worked on before other requests get their turn: about a minute of sound. */
const QUADROS_POR_VEZ = 8192;

export async function batidas(arquivo: string, opcoes: OpcoesDeBatidas = {}): Promise<ResultadoDeBatidas> {
  // Below 160 Hz there is the kick, but neither voice nor cymbals.
  const filtros = ['lowpass=f=160'];
  return acharBatidas(await amostrasDe(arquivo, { taxa: TAXA, filtros, signal: opcoes.signal }), opcoes);
}

async function acharBatidas(amostras: Int16Array, opcoes: OpcoesDeBatidas): Promise<ResultadoDeBatidas> {
  const subidas = await subidasDeEnergia(amostras);
  if (subidas.length < 16)
    return { batidas: [], bpm: null, motivo: 'áudio curto demais para medir andamento' };
  const pulso = await medirPulso(subidas);
  if (pulso === null)
    return { batidas: [], bpm: null, motivo: 'sem grave marcado (áudio silencioso ou contínuo)' };
  const periodicidade = arredondar(pulso, 2);
  if (pulso < PERIODICIDADE_MINIMA) {
    const motivo =
      `sem pulso regular (periodicidade ${pulso.toFixed(2)} < ${PERIODICIDADE_MINIMA}): ` +
      'fala, ruído ou ambiente não têm batida — não inventei um andamento';
    return { batidas: [], bpm: null, periodicidade, motivo };
  }
  const tempos = await acharAtaques(amostras, subidas, opcoes);
  return { batidas: tempos, bpm: andamento(tempos), periodicidade };
}

/** By how much the energy rises in each frame: a fall is no attack. Silence counts as the frame before. */
async function subidasDeEnergia(amostras: Int16Array): Promise<Float64Array> {
  const quantos = Math.max(0, Math.floor((amostras.length - JANELA) / PASSO) + 1);
  const subidas = new Float64Array(quantos);
  let anterior = 0;
  for (let k = 0; k < quantos; k++) {
    if (k % QUADROS_POR_VEZ === 0) await setImmediate();
    const energia = energiaEm(amostras, k * PASSO);
    subidas[k] = Math.max(0, energia - anterior);
    anterior = energia;
  }
  return subidas;
}

function energiaEm(amostras: Int16Array, inicio: number): number {
  let soma = 0;
  for (let i = inicio; i < inicio + JANELA; i++) soma += amostras[i]! * amostras[i]!;
  return Math.sqrt(soma / JANELA) / 32768;
}

/** The strongest likeness of the rises to themselves at a distance of 220 to 40 beats a minute. */
async function medirPulso(subidas: Float64Array): Promise<number | null> {
  const n = subidas.length;
  const desvios = await desviosDaMedia(subidas);
  const total = autocorrelacao(desvios, 0);
  if (!(total > 1e-9)) return null;
  let maior = 0;
  const ultimo = Math.round((QUADROS_POR_SEGUNDO * 60) / 40);
  for (let d = Math.round((QUADROS_POR_SEGUNDO * 60) / 220); d <= ultimo && d < n / 2; d++) {
    await setImmediate();
    maior = Math.max(maior, autocorrelacao(desvios, d) / ((total * (n - d)) / n));
  }
  return maior;
}

async function desviosDaMedia(serie: Float64Array): Promise<Float64Array> {
  let soma = 0;
  for (let k = 0; k < serie.length; k++) {
    if (k % QUADROS_POR_VEZ === 0) await setImmediate();
    soma += serie[k]!;
  }
  const media = soma / serie.length;
  const desvios = new Float64Array(serie.length);
  for (let k = 0; k < serie.length; k++) {
    if (k % QUADROS_POR_VEZ === 0) await setImmediate();
    desvios[k] = serie[k]! - media;
  }
  return desvios;
}

function autocorrelacao(serie: Float64Array, distancia: number): number {
  let soma = 0;
  for (let k = 0; k < serie.length - distancia; k++) soma += serie[k]! * serie[k + distancia]!;
  return soma;
}

/** Frames on each side among which an attack must stand out: about 0.64 s. */
const VIZINHANCA = 80;

async function acharAtaques(
  amostras: Int16Array,
  subidas: Float64Array,
  { sensibilidade = 1.35, minimoEntre = 0.22 }: OpcoesDeBatidas,
): Promise<number[]> {
  const tempos: number[] = [];
  for (const [k, subida] of subidas.entries()) {
    if (k % QUADROS_POR_VEZ === 0) await setImmediate();
    const ultimo = tempos.at(-1) ?? Number.NEGATIVE_INFINITY;
    // Of equal values in a row, the last one is the peak.
    const pico = subida > 0.002 && subida >= (subidas[k - 1] ?? 0) && subida > (subidas[k + 1] ?? 0);
    if (!pico || (k * PASSO) / TAXA - ultimo < minimoEntre) continue;
    const vizinhas = subidas.subarray(Math.max(0, k - VIZINHANCA), k + VIZINHANCA);
    const media = vizinhas.reduce((soma, vizinha) => soma + vizinha, 0) / vizinhas.length;
    if (!(subida > media * sensibilidade)) continue;
    const tempo = arredondar(inicioDoAtaque(amostras, k * PASSO) / TAXA, 3);
    if (tempo - ultimo >= minimoEntre) tempos.push(tempo);
  }
  return tempos;
}

/**
 * The sample at which the sound has climbed a quarter of the way from its floor to its peak around a
 * frame. The frame's own place would be up to 14 ms early.
 */
function inicioDoAtaque(amostras: Int16Array, quadro: number): number {
  const de = Math.max(0, quadro - 400);
  const ate = Math.min(quadro + 456, amostras.length - 1);
  let chao = Number.POSITIVE_INFINITY;
  let ondeChao = de;
  let pico = 0;
  for (let i = de; i <= ate; i += 4) {
    const nivel = nivelEm(amostras, i);
    if (i <= quadro + 100 && nivel < chao) {
      chao = nivel;
      ondeChao = i;
    }
    pico = Math.max(pico, nivel);
  }
  const alvo = chao + 0.25 * (pico - chao);
  for (let i = ondeChao; i <= ate; i++) if (nivelEm(amostras, i) >= alvo) return i;
  return quadro + JANELA / 2;
}

/** The mean level of the 2 ms from a sample on. */
function nivelEm(amostras: Int16Array, inicio: number): number {
  let soma = 0;
  for (let i = inicio; i < inicio + 16; i++) soma += Math.abs(amostras[i] ?? 0);
  return soma / 16 / 32768;
}

/** By the median interval, which one missed beat doesn't move. */
function andamento(tempos: readonly number[]): number | null {
  if (tempos.length <= 4) return null;
  const intervalos = tempos
    .slice(1)
    .map((tempo, i) => tempo - tempos[i]!)
    .sort((a, b) => a - b);
  const mediano = intervalos[Math.floor(intervalos.length / 2)]!;
  return mediano > 0.2 ? Math.round(60 / mediano) : null;
}
