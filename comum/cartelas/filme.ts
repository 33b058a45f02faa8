// Which clip a card stands over at a moment, and where the same second of its file is played after an edit.

import { LIMITES } from '../limites.ts';
import { limitar } from '../numeros.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe, fimNoArquivo, TOLERANCIA, type Trecho } from '../projeto/tempo.ts';
import type { Clipe, Trilha } from '../projeto/tipos.ts';
import { segundoDoArquivo, tempoNaTimeline } from '../trechos.ts';

/** The pieces of each clip that was cut; none when all of it is gone. */
export type Partes = ReadonlyMap<Clipe, readonly Clipe[]>;

type Antigo = Trecho & { clipe: Clipe; antes: Clipe };

/** A clip as it was, and what plays its file now, in the order of the file. */
type Lugar = Antigo & {
  agora: readonly Clipe[];
  /** Only what was struck went out of it: the rest is still said, even if a pause that was cut reached into it. */
  cortado: boolean;
  /** How far it has moved, if it plays the same as before. */
  passo?: number;
};

/** Where a moment of the timeline is now. */
export type Momento = {
  t: number;
  /** False where the film was taken out: then the nearest of it that is left tells the time. */
  toca: boolean;
  pedaco?: Clipe;
  /** What stood there; nothing before the film begins. */
  lugar?: Lugar;
};

/**
 * Follows the film at `junto`, a moment beside `t`: at a cut, it says which side is meant. Undefined when the clip that
 * stood there is gone.
 */
export type Filme = (t: number, junto?: number) => Momento | undefined;

/** A card that reaches no further than this over a cut belongs to one side of it. */
const BEIRA = 0.05;
/** Seconds. Nothing can be said across a wider gap. */
const SEPARADOS = 0.5;

/** The fields that say what a clip plays. */
const TOCAM = ['entrada', 'saida', 'velocidade', 'envelopeVelocidade', 'congelar', 'reverso'] as const;

/** The clips of a track as they are before an edit. */
export function fotografar({ clipes }: Trilha): Antigo[] {
  return clipes
    .toSorted(porInicio)
    .map((clipe) => ({ clipe, antes: { ...clipe }, inicio: clipe.inicio, fim: fimDoClipe(clipe) }));
}

/** What became of them. Where clips overlapped, a card stood over its own one, `dono`. */
export function filmeDe(
  { clipes }: Trilha,
  antigos: readonly Antigo[],
  partes: Partes,
  soRiscadas: boolean,
): (dono: Clipe | undefined, t: number) => Filme {
  const ficaram = new Set(clipes);
  const lugares = antigos.map((antigo) => lugarAgora(antigo, ficaram, partes, soRiscadas));
  const indices = new Map(lugares.map(({ clipe }, i) => [clipe, i]));
  const comeco = (i: number): number => lugares[i]?.inicio ?? Number.POSITIVE_INFINITY;
  return (dono, meio) => {
    const proprio = (dono && indices.get(dono)) ?? ultimoAte(lugares, meio, ({ inicio }) => inicio);
    return (t, junto = t) => {
      let i = proprio;
      while (i >= 0 && junto < comeco(i)) i--;
      while (junto >= Math.max(lugares[i]?.fim ?? 0, comeco(i + 1))) i++;
      const lugar = lugares[i];
      return lugar ? noLugar(lugar, t, junto) : { t, toca: true };
    };
  };
}

/** Where the film at both edges of a card is now. */
export function bordasDe({ inicio, fim }: Trecho, filme: Filme): [Momento | undefined, Momento | undefined] {
  const beira = Math.min(BEIRA, (fim - inicio) / 2);
  return [filme(inicio, inicio + beira), filme(fim, fim - beira)];
}

/** Whether one card can stand over both, in this order. */
export function seguidos(a: Momento, b: Momento): boolean {
  if (!a.pedaco || !b.pedaco || a.pedaco === b.pedaco) return true;
  const vao = b.pedaco.inicio - fimDoClipe(a.pedaco);
  return (
    a.pedaco.inicio <= b.pedaco.inicio && vao <= SEPARADOS && -vao <= LIMITES.clipe.transicaoDuracao.maior
  );
}

function lugarAgora(antigo: Antigo, ficaram: ReadonlySet<Clipe>, partes: Partes, soRiscadas: boolean): Lugar {
  const { clipe, antes, inicio } = antigo;
  const pedacos = partes.get(clipe);
  if (pedacos)
    return { ...antigo, agora: pedacos.toSorted((a, b) => a.entrada - b.entrada), cortado: soRiscadas };
  const igual = TOCAM.every((campo) => clipe[campo] === antes[campo]);
  return {
    ...antigo,
    agora: ficaram.has(clipe) ? [clipe] : [],
    cortado: false,
    ...(igual && { passo: clipe.inicio - inicio }),
  };
}

function noLugar(lugar: Lugar, t: number, junto: number): Momento | undefined {
  const { antes, agora, inicio, fim, passo } = lugar;
  const [primeiro, ultimo] = [agora[0], agora.at(-1)];
  if (!primeiro || !ultimo) return undefined;
  if (passo !== undefined) return { t: t + passo, toca: true, pedaco: primeiro, lugar };
  // Over black, a card keeps its distance to the clip before it.
  if (junto >= fim) {
    const pedaco = antes.reverso ? primeiro : ultimo;
    return { t: fimDoClipe(pedaco) + t - fim, toca: true, pedaco, lugar };
  }
  const segundo = segundoDoArquivo(antes, junto);
  const longe = (um: Clipe | undefined): number =>
    um ? Math.max(0, um.entrada - segundo, segundo - fimNoArquivo(um)) : Number.POSITIVE_INFINITY;
  const i = Math.max(
    0,
    ultimoAte(agora, segundo + TOLERANCIA, ({ entrada }) => entrada),
  );
  const pedaco = longe(agora[i + 1]) < longe(agora[i]) ? agora[i + 1]! : agora[i]!;
  const dentro = limitar(t, inicio, fim);
  const tocado = limitar(segundoDoArquivo(antes, dentro), pedaco.entrada, fimNoArquivo(pedaco));
  return {
    t: tempoNaTimeline(pedaco, tocado) + t - dentro,
    toca: longe(pedaco) < TOLERANCIA,
    ...{ pedaco, lugar },
  };
}

/** Which item is the last to have begun by then; -1 for none. A long film has thousands of clips and words. */
function ultimoAte<T>(lista: readonly T[], t: number, comeco: (item: T) => number): number {
  let [de, ate] = [0, lista.length];
  while (de < ate) {
    const meio = (de + ate) >> 1;
    if (comeco(lista[meio]!) <= t) de = meio + 1;
    else ate = meio;
  }
  return de - 1;
}
