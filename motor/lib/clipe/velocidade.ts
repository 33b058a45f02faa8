// How FFmpeg plays a clip at its speed: the picture by one time expression, the sound, whose tempo
// filter takes no expression, in short slices.

import { arredondar, limitar } from '../../../comum/numeros.ts';
import {
  inclinacao,
  pontos,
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

/** The ramp as short slices of one speed each, which together last exactly as long. */
export function fatiasDeAudio(texto: unknown, duracaoFonte: number, alvoPorFatia = ALVO_POR_FATIA): Fatia[] {
  const lista = pontos(texto, duracaoFonte);
  const quantas = limitar(Math.ceil(duracaoFonte / alvoPorFatia), 1, MAXIMO_DE_FATIAS);
  return Array.from({ length: quantas }, (_, i) => {
    const de = (i * duracaoFonte) / quantas;
    const ate = ((i + 1) * duracaoFonte) / quantas;
    const dura = tempoDeSaida(lista, ate) - tempoDeSaida(lista, de);
    const v = dura > 1e-6 ? (ate - de) / dura : 1;
    return {
      de: arredondar(de, 4),
      ate: arredondar(ate, 4),
      v: limitar(v, VELOCIDADE_MIN, VELOCIDADE_MAX),
    };
  });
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

function seis(valor: number): string {
  return decimais(valor, 6);
}
