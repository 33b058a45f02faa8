// How a word looks at a moment, by the curves and durations of the export. Arithmetic only: the same time
// always gives the same pose.

import {
  type EntradaDePalavra,
  type EstiloClassico,
  type EstiloPorPalavra,
  easeOutBack,
  easeOutCubic,
  type Janela,
  letrasDe,
} from '../../../comum/legendas.ts';

export type Pose = {
  /** About the word's centre; `sx` and `sy` multiply it across and down. */
  escala: number;
  sx: number;
  sy: number;
  opacidade: number;
  /** Degrees. */
  giro: number;
  /** Pixels. */
  dx: number;
  dy: number;
  /** Only a part of the word shows. */
  recorte?: { forma: 'cortina' | 'iris' | 'persiana' | 'esquerda'; fracao: number };
  /** The whole word lies under that part, in its resting colour. */
  sobreParada?: true;
  /** The word stands on a box: dark, and without outline. */
  naTarja?: true;
  /** Pixels by which a shadow is pushed right and down. */
  sombra?: number;
  /** A copy under the word. */
  fantasma?: { escala: number; opacidade: number };
  /** How far a beam of light has crossed the word, from 0 to 1. */
  feixe?: number;
  /** The scale of each letter, for a word whose letters come one by one; 0 for one that is yet to come. */
  letras?: number[];
};

type Momento = {
  /** Seconds since the word started. */
  u: number;
  /** The style's size of the spoken word. */
  E: number;
  /** Text size and frame width in pixels. */
  S: number;
  L: number;
  /** Seconds for which the word is spoken. */
  dita: number;
  texto: string;
  giroMax?: number | undefined;
};

const REPOUSO: Pose = { escala: 1, sx: 1, sy: 1, opacidade: 1, giro: 0, dx: 0, dy: 0 };

const avanco = (u: number, dura: number): number => Math.min(1, u / dura);
const EB = (u: number, dura: number): number => easeOutBack(avanco(u, dura));
const EC = (u: number, dura: number): number => easeOutCubic(avanco(u, dura));
/** Over one frame of the film. */
const surgir = (u: number): number => avanco(u, 0.034);

/** The spoken word, where it differs from one that rests at the style's larger size. */
const ENTRADAS: Readonly<Record<EntradaDePalavra, (momento: Momento) => Partial<Pose>>> = {
  adesivo: ({ u, E }) => ({ escala: E * (0.62 + 0.38 * EB(u, 0.26)), opacidade: surgir(u) }),
  salto: ({ u, E }) => ({ escala: E * (1 + 0.33 * Math.exp(-8 * u) * Math.cos(16 * u)) }),
  virar: ({ u }) => ({ sy: Math.max(0.04, EB(u, 0.2)), opacidade: surgir(u) }),
  digitar: ({ u, dita, texto }) => {
    const n = letrasDe(texto).length || 1;
    const dura = Math.max(0.12, Math.min(0.9 * dita, 0.045 * n));
    return { recorte: { forma: 'esquerda', fracao: Math.floor(avanco(u, dura) * n + 0.001) / n } };
  },
  preencher: ({ u, dita }) => ({
    recorte: { forma: 'esquerda', fracao: avanco(u, dita) },
    sobreParada: true,
  }),
  cascata: () => ({}),
  tarja: () => ({ naTarja: true }),
  girar: ({ u, E, giroMax = 25 }) => ({
    giro: -giroMax * (1 - EB(u, 0.3)),
    escala: E * (0.8 + 0.2 * EB(u, 0.3)),
    opacidade: surgir(u),
  }),
  queda: ({ u, L }) => {
    const amassada = u > 0.3 ? Math.exp(-12 * (u - 0.3)) : 0;
    return { dy: -0.45 * L * (1 - EB(u, 0.3)), sx: 1 + 0.18 * amassada, sy: 1 - 0.25 * amassada };
  },
  varrer: ({ u, L }) => ({ dx: 0.35 * L * (1 - EC(u, 0.22)), opacidade: avanco(u, 0.1) }),
  pulsar: ({ u, E }) => ({ escala: E * (1 + 0.06 * Math.sin(2 * Math.PI * 2.2 * u)) }),
  piscar: ({ u }) => ({ opacidade: u >= 0.28 || Math.sin(70 * u) > -0.2 ? 1 : 0.25 }),
  cortina: ({ u }) => ({ recorte: { forma: 'cortina', fracao: EC(u, 0.25) } }),
  iris: ({ u }) => ({ recorte: { forma: 'iris', fracao: EC(u, 0.25) } }),
  persiana: ({ u }) => ({ recorte: { forma: 'persiana', fracao: avanco(u, 0.3) } }),
  gigante: ({ u, E, giroMax = 6 }) => {
    const falta = 1 - EC(u, 0.28);
    return { escala: E * (1 + 1.2 * falta), giro: -giroMax * falta, opacidade: surgir(u) };
  },
  carimbar: ({ u, E, giroMax = 8 }) => {
    const falta = 1 - EC(u, 0.2);
    return { escala: E * (1 + 0.6 * falta), giro: giroMax * falta };
  },
  bolha: ({ u, E }) => ({ escala: Math.max(0.02, E * (1 - Math.exp(-6 * u) * Math.cos(14 * u))) }),
  extrusao: ({ u, E, S }) => ({ escala: E * (0.9 + 0.1 * EC(u, 0.2)), sombra: 0.1 * S * EC(u, 0.25) }),
  eco: ({ u, E }) =>
    u < 0.6 ? { fantasma: { escala: E * (1 + (1.2 * u) / 0.6), opacidade: 0.8 * (1 - u / 0.6) } } : {},
  brilho: ({ u }) => (u < 0.5 ? { feixe: u / 0.5 } : {}),
  letras: ({ u, texto }) => ({
    letras: letrasDe(texto).map((_, i) => (u < 0.04 * i ? 0 : 0.3 + 0.7 * EB(u - 0.04 * i, 0.22))),
  }),
};

type PoseClassica = Pick<Pose, 'escala' | 'dx' | 'dy'>;

/** By the seconds since the word started and its size in pixels. */
const CLASSICAS: Readonly<
  Record<EstiloClassico['entrada'], (u: number, S: number) => Partial<PoseClassica>>
> = {
  nenhuma: () => ({}),
  escala: (u) => ({ escala: 0.66 + 0.34 * EB(u, 0.18) }),
  subir: (u, S) => ({ dy: 0.3 * S * (1 - EC(u, 0.2)) }),
  mola: (u, S) => ({ dy: 0.35 * S * Math.exp(-7 * u) * Math.cos(22 * u) }),
  deslizar: (u, S) => ({ dx: -1.1 * S * (1 - EB(u, 0.2)) }),
  zoom: (u) => ({ escala: 1 + 0.1 * (1 - avanco(u, 0.3)) ** 3 }),
};

export type Palavra = Janela & { texto: string; indice: number };

export const estaAtiva = ({ de, ate }: Janela, t: number): boolean => de <= t && t < ate;

/** Null for a word that doesn't show yet. `inicio` is the card's. */
export function poseDaPalavra(
  { entrada, escala: E, giroMax, acumula }: EstiloPorPalavra,
  palavra: Palavra,
  { t, inicio, S, L }: { t: number; inicio: number; S: number; L: number },
): Pose | null {
  const { de, dita, texto, indice } = palavra;
  if (estaAtiva(palavra, t))
    return { ...REPOUSO, escala: E, ...ENTRADAS[entrada]({ u: t - de, E, S, L, dita, texto, giroMax }) };
  if (t >= de) return REPOUSO;
  if (entrada !== 'cascata') return acumula ? null : REPOUSO;
  const v = t - inicio - 0.07 * indice;
  return v < 0 ? null : { ...REPOUSO, escala: 0.5 + 0.5 * EB(v, 0.3), opacidade: avanco(v, 0.08) };
}

export type Tarja = { cx: number; cy: number; largura: number; altura: number };

/** The box behind the spoken word: it grows on the first word, and slides on from the box of the `anterior`. */
export function poseDaTarja(alvo: Tarja, anterior: Tarja | undefined, u: number): Tarja {
  if (!anterior) {
    const escala = 0.7 + 0.3 * EB(u, 0.22);
    return { ...alvo, largura: alvo.largura * escala, altura: alvo.altura * escala };
  }
  const entre = (campo: keyof Tarja): number =>
    anterior[campo] + (alvo[campo] - anterior[campo]) * EB(u, 0.18);
  // Coming from a very long word, it would overshoot to less than nothing.
  return { ...alvo, cx: entre('cx'), cy: entre('cy'), largura: Math.max(alvo.largura / 2, entre('largura')) };
}

export function poseClassica(entrada: EstiloClassico['entrada'], u: number, tamanho: number): PoseClassica {
  return { escala: 1, dx: 0, dy: 0, ...CLASSICAS[entrada](u, tamanho) };
}
