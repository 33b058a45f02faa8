// The tempo of what was played, from how the rises of its energy repeat. Without a real pulse there is no
// number: a wrong tempo would align the take to the wrong grid.

import { resolve } from 'node:path';
import { setImmediate as darAVez } from 'node:timers/promises';
import type { Andamento } from '../../../../comum/api.ts';
import { arredondar, limitar } from '../../../../comum/numeros.ts';
import { rodar } from '../../programas/ff.ts';

const TAXA = 8000;
/** Samples in a frame of 10 ms. */
const QUADRO = 80;
const QUADROS_POR_MINUTO = 6000;
/** The beats that are searched for, in frames: 200 to 60 BPM. */
const PERIODO = { min: 30, max: 100 };
/** Peaks that reach this share of the greatest count as equal to it. */
const EMPATE = 0.9;

/** Never fails: `motivo` says why there is no tempo. */
export async function andamento(take: string): Promise<Andamento> {
  const fim = await rodar(
    ['-v', 'error', '-i', resolve(take), '-ac', '1', '-ar', `${TAXA}`, '-f', 's16le', '-'],
    {
      encoding: 'buffer',
      timeout: 300_000,
      maxBuffer: 2 ** 28,
    },
  );
  if (fim.error || fim.status !== 0) return semAndamento('não consegui ler o áudio');
  const { buffer, byteOffset, length } = fim.stdout;
  return andamentoDe(new Int16Array(buffer, byteOffset, length >> 1));
}

/** Of mono samples at 8 kHz. */
export async function andamentoDe(amostras: Int16Array): Promise<Andamento> {
  const energia = await energiaDe(amostras);
  if (energia.length < 300) return semAndamento('take curto demais para ter andamento');
  // Only rises count: a note that decays is no new beat.
  const fluxo = energia.map((atual, q) => Math.max(0, atual - (energia[q - 1] ?? atual)));
  const fluxoMedio = media(fluxo);
  const subida = fluxoMedio / media(energia) || 0;
  const ataque = arredondar(subida, 4);
  if (subida < 0.02)
    return semAndamento('som contínuo, sem ataque — não há batida para medir', { ataque, onsets: 0 });

  const centrado = fluxo.map((valor) => valor - fluxoMedio);
  const variancia = correlacao(centrado, 0);
  const onsets = contarOnsets(fluxo, fluxoMedio + 2 * Math.sqrt(variancia));
  if (onsets < 4) {
    const motivo = `só ${onsets} ataque(s) no take — não há repetição para medir andamento`;
    return semAndamento(motivo, { ataque, onsets });
  }

  const correlacoes: number[] = [];
  for (let periodo = PERIODO.min; periodo <= PERIODO.max; periodo++) {
    correlacoes.push(correlacao(centrado, periodo));
    await darAVez();
  }
  if (Math.max(...correlacoes) <= 0) return semAndamento('nenhum pulso encontrado');
  return { ...julgarPulso(correlacoes, variancia), ataque, onsets };
}

function semAndamento(motivo: string, lido: Pick<Andamento, 'ataque' | 'onsets'> = {}): Andamento {
  return { bpm: null, confianca: 0, ...lido, motivo };
}

async function energiaDe(amostras: Int16Array): Promise<Float64Array> {
  const energia = new Float64Array(Math.floor(amostras.length / QUADRO));
  for (let q = 0; q < energia.length; q++) {
    let soma = 0;
    for (let i = q * QUADRO; i < (q + 1) * QUADRO; i++) soma += (amostras[i]! / 32_768) ** 2;
    energia[q] = Math.sqrt(soma / QUADRO);
    if (q % QUADROS_POR_MINUTO === 0) await darAVez();
  }
  return energia;
}

function media(valores: Float64Array): number {
  return valores.reduce((soma, valor) => soma + valor, 0) / valores.length;
}

function correlacao(centrado: Float64Array, periodo: number): number {
  let soma = 0;
  for (let q = periodo; q < centrado.length; q++) soma += centrado[q]! * centrado[q - periodo]!;
  return soma / (centrado.length - periodo);
}

/** The peaks that reach the threshold, at least 100 ms apart. */
function contarOnsets(fluxo: Float64Array, limiar: number): number {
  let onsets = 0;
  let ultimo = Number.NEGATIVE_INFINITY;
  for (let q = 1; q < fluxo.length - 1; q++) {
    if (fluxo[q]! < Math.max(limiar, fluxo[q - 1]!, fluxo[q + 1]!) || q - ultimo < 10) continue;
    onsets++;
    ultimo = q;
  }
  return onsets;
}

function julgarPulso(correlacoes: readonly number[], variancia: number): Andamento {
  const maior = Math.max(...correlacoes);
  // The half and the double of the pulse correlate too, and would raise a mean.
  const mediana = correlacoes.toSorted((a, b) => a - b)[correlacoes.length >> 1]!;
  const destaque = maior / Math.max(Math.abs(mediana), 1e-12);
  const repeticao = maior / variancia;
  const confianca = limitar(Math.min((destaque - 2) / 8, (repeticao - 0.15) / 0.35), 0, 1);
  const medidas = {
    confianca: arredondar(confianca, 2),
    destaque: arredondar(destaque, 2),
    repeticao: arredondar(repeticao, 3),
  };
  if (confianca >= 0.2) {
    const pico = picoDoPulso(correlacoes);
    const periodo = PERIODO.min + pico + ateOVertice(correlacoes, pico);
    return { bpm: arredondar(QUADROS_POR_MINUTO / periodo, 1), ...medidas, motivo: '' };
  }
  const motivo =
    repeticao < 0.15
      ? 'há ataques, mas nenhum pulso que se repita — fala ou ritmo livre'
      : 'pulso fraco demais para afirmar um andamento';
  return { bpm: null, ...medidas, motivo };
}

/**
 * A steady beat repeats just as well after two beats, so the greatest correlation is its half tempo as
 * often as not. Of the peaks that tie, the one of the shortest period is the beat.
 */
function picoDoPulso(correlacoes: readonly number[]): number {
  const pesos = correlacoes.map((valor, i) => {
    // A period that is no whole number of frames is spread over two neighbours.
    const vizinho = Math.max(0, correlacoes[i - 1] ?? 0, correlacoes[i + 1] ?? 0);
    return valor >= vizinho ? valor + vizinho : 0;
  });
  const maior = Math.max(...pesos);
  return pesos.findIndex((peso) => peso >= maior * EMPATE);
}

/** Whole periods lie over 2 BPM apart: the top of the parabola through a peak's neighbours lies between. */
function ateOVertice(valores: readonly number[], pico: number): number {
  const [antes, depois] = [valores[pico - 1], valores[pico + 1]];
  if (antes === undefined || depois === undefined) return 0;
  const curvatura = antes - 2 * valores[pico]! + depois;
  return curvatura === 0 ? 0 : (0.5 * (antes - depois)) / curvatura;
}
