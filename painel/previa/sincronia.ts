// The rules that keep media elements and needle together: when an element is moved, how fast it runs,
// and which one is the clock.

import { arredondar, limitar } from '../../comum/numeros.ts';
import { type Clipe, duracaoBruta, tempoParado } from '../../comum/projeto.ts';
import { ativa, pontos, velocidadeEm } from '../../comum/velocidade.ts';

/** Seconds. More than this is no drift between clocks any more, and is mended by a seek. */
const DESVIO_MAXIMO = 0.5;

/** Seconds that an element may be off where the sound breaks anyway: at a start, a jump or a cut. */
const DESVIO_NO_SALTO = 0.05;

/** What maps an element's time onto the timeline. */
export type Trecho = Pick<Clipe, 'inicio' | 'entrada' | 'velocidade'>;

/** A clip at the needle, as an element can follow it. */
export type Marcha = {
  /** The element's rate. */
  taxa: number;
  /** The element's time tells the timeline's: no ramp, and a speed that elements can play. */
  fiel: boolean;
};

export type Candidato = {
  el: unknown;
  imagem: boolean;
  /** Has closed in on the needle since it was last moved. */
  assentado: boolean;
};

const TAXA_MINIMA = 0.25;
const TAXA_MAXIMA = 4;

/** Null for a clip whose element stays paused and is moved by seeks: a still, or one that runs backward. */
export function marchaDe(c: Clipe, dentro: number): Marcha | null {
  if (c.reverso || tempoParado(c)) return null;
  const rampa = ativa(c.envelopeVelocidade);
  const velocidade = rampa
    ? velocidadeEm(pontos(c.envelopeVelocidade, duracaoBruta(c)), dentro - c.entrada)
    : c.velocidade || 1;
  const taxa = limitar(velocidade, TAXA_MINIMA, TAXA_MAXIMA);
  return { taxa, fiel: !rampa && taxa === velocidade };
}

/**
 * Whether an element that is to play, `desvio` seconds of its file from its point, is sought. A seek is
 * heard as a click, so one that runs on is left alone, and one that is under way is let finish.
 */
export function deveBuscar(
  desvio: number,
  taxa: number,
  { salto, buscando }: { salto: boolean; buscando: boolean },
): boolean {
  if (salto) return Math.abs(desvio) > DESVIO_NO_SALTO * Math.max(1, taxa);
  return !buscando && Math.abs(desvio) > DESVIO_MAXIMO;
}

/**
 * Starting and seeking take each element its own time, so they come out apart. This is the factor on the
 * rate by which one that is `atraso` timeline seconds late closes in without another seek; 1 once it is
 * there. In steps, since every change of rate costs the decoder.
 */
export function fatorDeChegada(atraso: number, jaCorrigindo: boolean): number {
  if (Math.abs(atraso) <= (jaCorrigindo ? 0.008 : 0.02)) return 1;
  return 1 + Math.sign(atraso) * limitar(arredondar(Math.abs(atraso) * 4, 1), 0.05, 0.3);
}

/** A rate with its factor of arrival, within what elements play. */
export const taxaCorrigida = (taxa: number, fator: number): number =>
  limitar(taxa * fator, TAXA_MINIMA, TAXA_MAXIMA);

/**
 * The clock among the elements that run. The picture is preferred, since a jumping picture shows more than
 * sound 30 ms early; but not while it is still closing in on another clock, or music would have to wait
 * for it at every cut.
 */
export function escolherLider<C extends Candidato>(correndo: readonly C[], atual: unknown): C | null {
  return (
    correndo.find(({ imagem, assentado }) => imagem && assentado) ??
    correndo.find(({ el }) => el === atual) ??
    correndo.find(({ assentado }) => assentado) ??
    correndo[0] ??
    null
  );
}

/** The timeline's second for an element's; null when that makes no time. */
export function tempoNaLinha(
  { inicio, entrada, velocidade }: Trecho,
  tempoDoElemento: number,
): number | null {
  const t = inicio + (tempoDoElemento - entrada) / (velocidade || 1);
  return Number.isFinite(t) && t >= 0 ? t : null;
}

/** The rate after one more press of L (`sentido` 1) or J (-1); `taxa` is 0 when stopped. */
export function proximaTaxa(taxa: number, sentido: 1 | -1): number {
  return taxa * sentido > 0 ? limitar(taxa * 2, -4, 4) : sentido;
}
