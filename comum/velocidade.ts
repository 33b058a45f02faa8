// The arithmetic of a clip's speed ramp: which moment of the file stands at which moment of the
// timeline. Page and render must agree to the millisecond, or a cut opens a gap or an overlap.

/** `t` counts seconds of the file from the clip's entry; the speed changes linearly between points. */
export type Ponto = { t: number; v: number };

export const VELOCIDADE_MIN = 0.1;
export const VELOCIDADE_MAX = 8;

/** The ramp's points in time order, from 0 on and, when `duracao` is given, at least up to it. */
export function pontos(texto: unknown, duracao?: number | null): Ponto[] {
  const lista = pontosEscritos(texto);
  const primeiro = lista[0]!;
  if (primeiro.t > 0) lista.unshift({ t: 0, v: primeiro.v });
  const ultimo = lista.at(-1)!;
  if (duracao && ultimo.t < duracao) lista.push({ t: duracao, v: ultimo.v });
  return lista;
}

/** The ramp's points in time order, with none added at its ends. */
export function pontosEscritos(texto: unknown): Ponto[] {
  return lerPontos(texto, VELOCIDADE_MIN, VELOCIDADE_MAX)
    .map(({ t, v }) => ({ t: Math.max(0, t), v }))
    .sort((a, b) => a.t - b.t);
}

/**
 * The "t:v" pairs of any envelope text, in the order written; what is no number reads as t 0 and v 1.
 * There is always at least one: an empty text is the point 0:1.
 */
export function lerPontos(texto: unknown, menor: number, maior: number): Ponto[] {
  const pares = typeof texto === 'string' ? texto.split(',') : [''];
  return pares.map((par) => {
    const [t = Number.NaN, v = Number.NaN] = par.split(':').map(Number.parseFloat);
    return {
      t: Number.isFinite(t) ? t : 0,
      v: Number.isFinite(v) ? Math.min(maior, Math.max(menor, v)) : 1,
    };
  });
}

/** The text of an envelope, as every writer of the system leaves it in a project. */
export function escreverPontos(lista: readonly Ponto[]): string {
  return lista.map(({ t, v }) => `${t.toFixed(2)}:${v.toFixed(3)}`).join(',');
}

/** The same without rounding, for a piece that is to join its neighbour to the frame. */
export function escreverExatos(lista: readonly Ponto[]): string {
  return lista.map(({ t, v }) => `${t}:${v}`).join(',');
}

/** The clip's ramp in the numbers that it had before a cut wrote them rounded. */
export function rampaExata({
  envelopeVelocidade,
  _rampaCortada: cortada,
}: {
  envelopeVelocidade: string;
  _rampaCortada?: { escrita: string; exata: string } | undefined;
}): string {
  return cortada?.escrita === envelopeVelocidade ? cortada.exata : envelopeVelocidade;
}

/** Whether the text is a ramp that rules over the clip's constant speed. One point at t 0 is none. */
export function ativa(texto: unknown): boolean {
  // Asked of every clip at every paint, and few have a ramp.
  if (!texto) return false;
  const lista = pontos(texto);
  return lista.length > 1 && lista.some(({ v }) => Math.abs(v - 1) > 1e-6);
}

/** How long `duracaoFonte` seconds of the file last on the timeline. */
export function duracaoFinal(texto: unknown, duracaoFonte: number): number {
  return tempoDeSaida(pontos(texto, duracaoFonte), duracaoFonte);
}

/** Timeline seconds that the file's first `t` seconds take: the exact integral of 1/speed. */
export function tempoDeSaida(lista: readonly Ponto[], t: number): number {
  let total = 0;
  for (const [a, b] of trechos(lista)) {
    if (t <= a.t) break;
    total += tempoNoTrecho(a, b, Math.min(t, b.t) - a.t);
  }
  return total;
}

/** The inverse: seconds of the file that are gone after `saida` timeline seconds, up to the last point. */
export function tempoDeFonte(lista: readonly Ponto[], saida: number): number {
  let resto = Math.max(0, saida);
  for (const [a, b] of trechos(lista)) {
    const dura = tempoNoTrecho(a, b, b.t - a.t);
    if (resto <= dura) {
      const k = inclinacao(a, b);
      return Math.min(b.t, a.t + (k ? (a.v * Math.expm1(k * resto)) / k : resto * a.v));
    }
    resto -= dura;
  }
  return lista.at(-1)?.t ?? 0;
}

/** The speed at second `t` of the file, counted from the clip's entry. */
export function velocidadeEm(lista: readonly Ponto[], t: number): number {
  const depois = lista.findIndex((ponto) => ponto.t > t);
  if (depois === -1) return lista.at(-1)!.v;
  const b = lista[depois]!;
  const a = lista[depois - 1] ?? b;
  return a.v + ((b.v - a.v) * (t - a.t)) / Math.max(1e-9, b.t - a.t);
}

/** Neighbouring points as pairs. */
export function trechos(lista: readonly Ponto[]): [Ponto, Ponto][] {
  return lista.slice(1).map((b, i) => [lista[i]!, b]);
}

/** Change of speed per second of the file; 0 where the speed is constant. */
export function inclinacao(a: Ponto, b: Ponto): number {
  const k = (b.v - a.v) / Math.max(1e-9, b.t - a.t);
  return Math.abs(k) < 1e-6 ? 0 : k;
}

/** Timeline seconds of the first `fonte` file seconds after `a`. */
function tempoNoTrecho(a: Ponto, b: Ponto, fonte: number): number {
  if (fonte <= 0) return 0;
  const k = inclinacao(a, b);
  return k ? Math.log((a.v + k * fonte) / a.v) / k : fonte / a.v;
}
