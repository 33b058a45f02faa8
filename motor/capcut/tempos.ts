// Where a clip stands in a draft: its stretch of the file, its speed, its time on the timeline.

import { ativa, duracaoFinal } from '../lib/clipe/velocidade.ts';
import { type Clipe, tempoParado } from '../lib/filme/projeto.ts';
import { RE_IMAGEM } from '../lib/programas/codecs.ts';
import type { Trecho } from './segmento.ts';

/** Seconds. */
export type Tempos = {
  /** The length of the file. */
  arquivo: number;
  entrada: number;
  corte: number;
  velocidade: number;
  dura: number;
  /** By the next clip: CapCut accepts no two pieces at one moment of a track. */
  encurtado: boolean;
};

/** The least that is left of a clip. */
const MINIMO = 0.05;
const FOLGA = 0.000001;

/** `arquivo` counts for nothing with a photo, which has no end: it is given the time for which it stands. */
export function temposDe(clipe: Clipe, arquivo: number, proximo?: Clipe): Tempos {
  if (RE_IMAGEM.test(clipe.caminho)) {
    const parada = ateOProximo(clipe.inicio, tempoParado(clipe), proximo);
    return { arquivo: parada.dura, entrada: 0, corte: parada.dura, velocidade: 1, ...parada };
  }
  const tomada = tomadaDe(clipe, arquivo);
  return { ...tomada, ...ateOProximo(clipe.inicio, tomada.dura, proximo) };
}

function ateOProximo(inicio: number, dura: number, proximo?: Clipe): Pick<Tempos, 'dura' | 'encurtado'> {
  if (!proximo || inicio + dura - proximo.inicio <= FOLGA) return { dura, encurtado: false };
  return { dura: Math.max(MINIMO, proximo.inicio - inicio), encurtado: true };
}

function tomadaDe(clipe: Clipe, arquivo: number): Omit<Tempos, 'encurtado'> {
  const entrada = Math.min(clipe.entrada, Math.max(0, arquivo - MINIMO));
  const corte = Math.max(MINIMO, Math.min(clipe.saida ?? arquivo, arquivo) - entrada);
  const rampa = clipe.envelopeVelocidade;
  // CapCut gets the mean of a ramp.
  const velocidade = ativa(rampa) ? corte / duracaoFinal(rampa, corte) : clipe.velocidade;
  const inteira = corte / velocidade;
  // A freeze becomes the moving clip, which can't last longer than its cut.
  const dura = clipe.congelar > 0 ? Math.min(clipe.congelar, inteira) : inteira;
  return { arquivo, entrada, corte, velocidade, dura };
}

export function micros(segundos: number): number {
  return Math.round(segundos * 1_000_000);
}

/**
 * The place on the timeline. Start and length are rounded each on its own, which can push the end past the
 * start of the piece that follows; CapCut would take these two microseconds for an overlap.
 */
export function lugar(inicio: number, dura: number, proximo?: { inicio: number }): Trecho {
  const trecho = { start: micros(inicio), duration: micros(dura) };
  const sobra = proximo ? trecho.start + trecho.duration - micros(proximo.inicio) : 0;
  if (sobra === 1 || sobra === 2) trecho.duration -= sobra;
  return trecho;
}
