// How much quiet lies beside the edge of a clip: in the clip itself, and in the part of its file that was cut away there.

import { tempoNaTimeline } from '../clipes.ts';
import { fimDoClipe, fimNoArquivo, type Trecho } from '../projeto/tempo.ts';
import type { Clipe } from '../projeto/tipos.ts';
import type { Silencio } from '../silencio.ts';

export type Borda = 'entrada' | 'saida';

/** Timeline seconds from the edge. */
export type Beira = {
  /** For how long the clip may play on beyond the edge until something is heard. */
  fora: number;
  /** From the clip's nearest word to the edge. Infinite amid a sound of which nobody knows whether it speaks. */
  dentro: number;
};

/** `ate` is the second of the file up to which the clip may play on. */
export function beiraDe(
  clipe: Clipe,
  borda: Borda,
  { silencio, ate }: { silencio: Silencio; ate: number },
): Beira {
  const segundo = segundoDaBorda(clipe, borda);
  const calado = caladoEm(silencio, segundo);
  const livre = silencio.ditas ? semDitas(silencio.ditas, segundo) : calado;
  const { fora, dentro } =
    borda === 'saida'
      ? {
          fora: tempoNaTimeline(clipe, Math.min(ate, calado.fim)) - fimDoClipe(clipe),
          dentro: fimDoClipe(clipe) - tempoNaTimeline(clipe, Math.max(clipe.entrada, livre.inicio)),
        }
      : {
          fora: clipe.inicio - tempoNaTimeline(clipe, Math.max(ate, calado.inicio)),
          dentro: tempoNaTimeline(clipe, Math.min(fimNoArquivo(clipe), livre.fim)) - clipe.inicio,
        };
  const soando = livre[borda === 'saida' ? 'inicio' : 'fim'] === segundo;
  return { fora: Math.max(0, fora), dentro: soando && !silencio.ditas ? Number.POSITIVE_INFINITY : dentro };
}

export function segundoDaBorda(clipe: Clipe, borda: Borda): number {
  return borda === 'saida' ? fimNoArquivo(clipe) : clipe.entrada;
}

/** The stretch around a second of the file in which nothing is heard, and nothing said. */
function caladoEm({ quieto, ditas }: Silencio, t: number): Trecho {
  const trecho = quieto.find(({ inicio, fim }) => inicio <= t && t <= fim) ?? { inicio: t, fim: t };
  const livre = semDitas(ditas ?? [], t);
  return { inicio: Math.max(trecho.inicio, livre.inicio), fim: Math.min(trecho.fim, livre.fim) };
}

/** Up to the words beside it; empty within a word. */
function semDitas(ditas: readonly Trecho[], t: number): Trecho {
  let [desde, ate] = [0, Number.POSITIVE_INFINITY];
  for (const { inicio, fim } of ditas) {
    if (inicio < t) desde = Math.max(desde, fim);
    if (fim > t) ate = Math.min(ate, inicio);
  }
  return { inicio: Math.min(t, desde), fim: Math.max(t, ate) };
}
