// The numbers that tell a film's rhythm, worked out from its measurements.

import type { RitmoDaReferencia } from '../../../../comum/api.ts';
import { arredondar, mediana } from '../../../../comum/numeros.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { intervalo } from '../palavras.ts';
import type { Inventario } from './inventario.ts';
import type { Medicoes } from './medir.ts';

/**
 * Times are seconds of the file. `fim` is the end of the last word joined so far, and `palavras`
 * is a count, not a list.
 */
export type Frase = { inicio: number; fim: number; palavras: number; texto: string };

/** Seconds: the opening of a film, and how far a cut may lie from a phrase boundary to be on it. */
const ABERTURA = 3;
const NA_FRONTEIRA = 0.25;

/** A pause of `folga` seconds or more begins a new phrase. */
export function agruparFrases(palavras: readonly PalavraCronometrada[], folga = 0.45): Frase[] {
  const frases: Frase[] = [];
  // Each word is held against the last phrase alone, so the words must come in order of time. With
  // words at 0–0.4, 0.6–1 and 1.5–1.9, the pause of 0.2 joins the first two, and the pause of 0.5
  // opens a second phrase.
  for (const { texto, de, ate } of palavras) {
    // A word without usable times is left out of the text and the count too; taken in, it could
    // leave the phrase with an end that no later word can be measured from.
    if (!Number.isFinite(de) || !Number.isFinite(ate)) continue;
    const aberta = frases.at(-1);
    if (aberta && intervalo(aberta.fim, de) < folga) {
      aberta.fim = ate;
      aberta.palavras++;
      aberta.texto += ` ${texto.trim()}`;
    } else frases.push({ inicio: de, fim: ate, palavras: 1, texto: texto.trim() });
  }
  return frases;
}

/**
 * A part that wasn't measured stays empty instead of showing zeros: no speech gives no speech
 * figures and no alignment, and a face without a median gives null.
 */
export function derivar({ duracao }: Pick<Inventario, 'duracao'>, m: Medicoes): RitmoDaReferencia {
  return {
    planos: ritmoDosPlanos(m, duracao),
    fala: m.fala && ritmoDaFala(m.fala, duracao),
    alinhamento: alinhar(m.cortes, m.fala?.frases ?? []),
    rosto: m.rosto?.mediana
      ? {
          larguraRelativa: arredondar(m.rosto.mediana.w, 3),
          cxRelativo: arredondar(m.rosto.mediana.x, 3),
          cyRelativo: arredondar(m.rosto.mediana.y, 3),
          cobertura: m.rosto.cobertura,
        }
      : null,
  };
}

function ritmoDosPlanos({ planos, cortes }: Medicoes, duracao: number | null): RitmoDaReferencia['planos'] {
  // `map` makes a new array, so sorting leaves the order of `planos` alone. The comparison is
  // needed because a plain sort goes by text and puts 10 before 9.
  const duracoes = planos.map(({ inicio, fim }) => intervalo(inicio, fim)).sort((a, b) => a - b);
  // Takes the nearest duration in the sorted list, without interpolating. Of six, p10 falls on 0.5
  // and takes index 1, and p90 falls on 4.5 and takes index 5. An empty list has nothing at the
  // index, which becomes null.
  const percentil = (p: number) => milesimos(duracoes[Math.round((duracoes.length - 1) * p)]);
  return {
    n: planos.length,
    mediana: duracoes.length ? milesimos(mediana(duracoes)) : null,
    p10: percentil(0.1),
    p90: percentil(0.9),
    cortesPor10s: duracao ? milesimos((cortes.length / duracao) * 10) : null,
    primeiroCorte: milesimos(cortes[0]),
    cortesNosPrimeiros3s: cortes.filter((corte) => corte < ABERTURA).length,
  };
}

function ritmoDaFala(
  { palavras, frases }: NonNullable<Medicoes['fala']>,
  duracao: number | null,
): RitmoDaReferencia['fala'] {
  const [primeira, ...seguintes] = frases;
  if (!primeira) return null;
  // The first phrase was taken off, so index `i` of `seguintes` is the phrase before it in
  // `frases`.
  const pausas = seguintes.map(({ inicio }, i) => arredondar(inicio - frases[i]!.fim, 3));
  // Phrases count from start to end, including the short pauses inside them. Twenty words over 10
  // seconds of phrases make 120 a minute.
  const falado = frases.reduce((soma, { inicio, fim }) => soma + intervalo(inicio, fim), 0);
  return {
    frases: frases.length,
    palavras: palavras.length,
    pausas,
    pausaMediana: pausas.length ? milesimos(mediana(pausas)) : null,
    pausaMaxima: pausas.length ? Math.max(...pausas) : null,
    palavrasPorMinuto: falado ? Math.round((palavras.length / falado) * 60) : null,
    proporcaoFalada: duracao ? milesimos(falado / duracao) : null,
    inicioDaFala: arredondar(primeira.inicio, 3),
  };
}

/** A phrase has a boundary at its start, and one in the middle of the pause after it; the last one at its end. */
function alinhar(cortes: readonly number[], frases: readonly Frase[]): RitmoDaReferencia['alinhamento'] {
  if (!cortes.length || !frases.length) return null;
  // Phrases at 1–2 and 3–4 give the boundaries 1, 2.5, 3 and 4. A cut at 2.3 is 0.2 from the
  // middle of the pause and counts; one at 2 is 0.5 away and doesn't.
  const fronteiras = frases.flatMap(({ inicio, fim }, i) => [
    inicio,
    (fim + (frases[i + 1]?.inicio ?? fim)) / 2,
  ]);
  // `some` counts a cut once, even when two boundaries lie within reach, so the result can't
  // exceed the number of cuts.
  const alinhados = cortes.filter((corte) =>
    fronteiras.some((fronteira) => Math.abs(intervalo(corte, fronteira)) <= NA_FRONTEIRA),
  );
  return { naFronteira: alinhados.length, cortes: cortes.length };
}

/**
 * Takes undefined so that callers can pass an index that may find nothing, like the first cut of a
 * film without cuts.
 */
function milesimos(valor: number | undefined): number | null {
  return valor === undefined ? null : arredondar(valor, 3);
}
