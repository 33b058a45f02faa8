// How FFmpeg plays a clip at its speed: the picture by one time expression, the sound, whose tempo
// filter takes no expression, in short slices.

import { arredondar, limitar } from '../../../comum/numeros.ts';
import {
  inclinacao,
  type Ponto,
  pontos,
  tempoDeFonte,
  tempoDeSaida,
  trechos,
  VELOCIDADE_MAX,
  VELOCIDADE_MIN,
} from '../../../comum/velocidade.ts';
import { decimais, porTrechos } from '../programas/grafo.ts';

export * from '../../../comum/velocidade.ts';

/** Seconds of the source from `de` to `ate`, played at the speed `v`. */
export type Fatia = { de: number; ate: number; v: number };

/** How far one atempo stage runs ahead, in input time: its window of 1024 samples at 48 kHz. */
export const JANELA_ATEMPO = 1024 / 48000;

// Longer slices, from about 0.2 s on, make the steps from speed to speed audible.
const ALVO_POR_FATIA = 0.18;
// Each slice is a branch of the filter graph.
const MAXIMO_DE_FATIAS = 64;
// Seconds between sound and picture that nobody notices; a seam more may be heard.
const DESVIO_ACEITO = 0.004;

/** The setpts expression of the ramp; it holds commas, so it stands between quotes in a graph. */
export function expressaoSetpts(texto: unknown, duracaoFonte: number): string | null {
  const lista = pontos(texto, duracaoFonte);
  const [primeiro] = lista;
  if (!primeiro || lista.length < 2) return null;
  if (lista.every(({ v }) => Math.abs(v - primeiro.v) <= 1e-6)) return `PTS/${seis(primeiro.v)}`;

  const formulas = trechos(lista).map(([a, b]) => {
    const base = seis(tempoDeSaida(lista, a.t));
    const desde = `(T-${seis(a.t)})`;
    const k = inclinacao(a, b);
    // Over an hour, six decimals of a gentle slope would put the picture seconds beside its sound.
    const inclina = decimais(k, Math.abs(k) < 0.01 ? 12 : 6);
    const valor = k
      ? `${base}+log((${seis(a.v)}+${inclina}*${desde})/${seis(a.v)})/${inclina}`
      : `${base}+${desde}/${seis(a.v)}`;
    return { ate: seis(b.t), valor };
  });
  // Frames may lie a little beyond the last point: the last formula serves them too.
  const expressao = porTrechos('T', formulas.slice(0, -1), formulas.at(-1)!.valor);
  return `(${expressao})/TB`;
}

/**
 * The ramp as slices of one speed each, which together last exactly as long. Sound and picture meet at
 * every seam, so the seams lie at the ramp's points and where its speed changes.
 */
export function fatiasDeAudio(texto: unknown, duracaoFonte: number, alvoPorFatia = ALVO_POR_FATIA): Fatia[] {
  const lista = pontos(texto, duracaoFonte);
  const marcas = emendas(lista, duracaoFonte);
  const lances = marcas.slice(1).map((ate, i) => repartir(lista, marcas[i]!, ate, 1));
  for (let feitas = lances.length; feitas < MAXIMO_DE_FATIAS; feitas++) {
    const desvios = lances.map((fatias) => Math.max(...fatias.map((fatia) => desvio(lista, fatia))));
    const longas = lances.map((fatias) => Math.max(...fatias.map((fatia) => degrau(lista, fatia))));
    const i = acimaDe(desvios, DESVIO_ACEITO) ?? acimaDe(longas, alvoPorFatia);
    if (i === null) break;
    lances[i] = repartir(lista, marcas[i]!, marcas[i + 1]!, lances[i]!.length + 1);
  }
  return lances.flat().map(({ de, ate, v }) => ({ de: arredondar(de, 4), ate: arredondar(ate, 4), v }));
}

/** The factors of the atempo stages for a speed above 0: each stage goes from half to double only. */
export function passosAtempo(v: number): number[] {
  const passos: number[] = [];
  let resto = v;
  for (; resto > 0 && resto < 0.5; resto /= 0.5) passos.push(0.5);
  for (; resto > 2; resto /= 2) passos.push(2);
  if (Math.abs(resto - 1) > 0.001) passos.push(resto);
  return passos;
}

export function cadeiaAtempo(v: number): string {
  return passosAtempo(v)
    .map((passo) => `atempo=${seis(passo)}`)
    .join(',');
}

/**
 * Seconds of input that the stages for this speed deliver early. Each one reads a window ahead of a
 * stream that is already ahead, so the advances compound.
 */
export function avancoAtempo(v: number): number {
  let janelas = 0;
  let fator = 1;
  for (const passo of passosAtempo(v)) {
    janelas += fator;
    fator *= passo;
  }
  return JANELA_ATEMPO * janelas;
}

/** The ramp's points within the clip, and its ends. Of too many, those go that bend it least. */
function emendas(lista: readonly Ponto[], duracao: number): number[] {
  const dentro = lista
    .map(({ t }) => t)
    .filter((t, i) => t > (lista[i - 1]?.t ?? 0) + 0.001 && t < duracao - 0.001);
  const marcas = [0, ...dentro, duracao];
  const semAMarca = (i: number): number => desvio(lista, fatia(lista, marcas[i - 1]!, marcas[i + 1]!));
  while (marcas.length > MAXIMO_DE_FATIAS + 1) {
    const perdas = marcas.slice(1, -1).map((_, i) => semAMarca(i + 1));
    marcas.splice(perdas.indexOf(Math.min(...perdas)) + 1, 1);
  }
  return marcas;
}

/** Slices that last equally long on the timeline, with which each strays equally far from the picture. */
function repartir(lista: readonly Ponto[], de: number, ate: number, quantas: number): Fatia[] {
  const [inicio, fim] = [tempoDeSaida(lista, de), tempoDeSaida(lista, ate)];
  const marca = (i: number): number => tempoDeFonte(lista, inicio + ((fim - inicio) * i) / quantas);
  return Array.from({ length: quantas }, (_, i) => fatia(lista, marca(i), marca(i + 1)));
}

function fatia(lista: readonly Ponto[], de: number, ate: number): Fatia {
  const dura = tempoDeSaida(lista, ate) - tempoDeSaida(lista, de);
  return { de, ate, v: dura > 1e-6 ? limitar((ate - de) / dura, VELOCIDADE_MIN, VELOCIDADE_MAX) : 1 };
}

/** About the most seconds that lie between a slice's sound and its picture. */
function desvio(lista: readonly Ponto[], { de, ate, v }: Fatia): number {
  const inicio = tempoDeSaida(lista, de);
  const em = (lido: number): number => Math.abs(tempoDeSaida(lista, de + lido) - inicio - lido / v);
  return Math.max(...[0.25, 0.5, 0.75].map((parte) => em(parte * (ate - de))));
}

/** Seconds of the source for which a slice holds one speed while the ramp's changes; 0 where it doesn't. */
function degrau(lista: readonly Ponto[], fatia: Fatia): number {
  return desvio(lista, fatia) > 1e-6 ? fatia.ate - fatia.de : 0;
}

/** The place of the largest value, if it passes the limit. */
function acimaDe(valores: readonly number[], limite: number): number | null {
  const maior = Math.max(...valores);
  return maior > limite ? valores.indexOf(maior) : null;
}

function seis(valor: number): string {
  return decimais(valor, 6);
}
