// How far the numbers of a project may go. The normaliser, which repairs, the strict check, which
// refuses, and every control that sets one of these fields read this one table.

import type { ControleDeCor } from './cor.ts';
import { limitar, numero } from './numeros.ts';
import type { Cartela, Chave, Chroma, Clipe, Cor, Recorte, Roda, Trilha } from './projeto/tipos.ts';
import type { Registro } from './registro.ts';

export type Limite = {
  menor: number;
  maior: number;
  /** Repairing, 0 means "not set" and takes the default, as empty and unreadable values always do. */
  zeroVazio?: true;
  /** Repairing leaves the value alone: it may stand for more than a number, or has a rule of its own. */
  intocado?: true;
  /** The range of the strict check, where it differs; null where it asks nothing. */
  estrito?: readonly [menor: number, maior: number] | null;
  /** What an agent may ask for, where it differs from what a person's control offers. */
  agente?: readonly [menor: number, maior: number];
  /** Ends the strict check's sentence. */
  dica?: string;
};

type Limites<T> = { readonly [campo in keyof Nomeados<T>]?: Limite };
/** The fields that a record's type names, without the foreign keys that it admits. */
export type Nomeados<T> = { [c in keyof T as string extends c ? never : number extends c ? never : c]: T[c] };

const SEM_TETO = Number.POSITIVE_INFINITY;
/** The strict check's longest time, eleven days: beyond it a number is a slip. */
const TEMPO = [0, 1_000_000] as const;
const SEGUNDOS = ' segundos';
const PIXELS = ' px';
/** A grade that goes further, as one written by hand may, is drawn as it is: nothing repairs or refuses it. */
const SO_DO_CONTROLE = { intocado: true, estrito: null } as const;
const PARA_OS_DOIS_LADOS = { menor: -1, maior: 1, ...SO_DO_CONTROLE } as const;

/** The fields stand in the order in which the strict check reports them. */
export const LIMITES = {
  trilha: {
    volume: { menor: 0, maior: 2 },
    opacidade: { menor: 0, maior: 1 },
  },
  clipe: {
    velocidade: { menor: 0.25, maior: 4, zeroVazio: true, dica: ' (0,25× a 4×)' },
    entrada: { menor: 0, maior: SEM_TETO, estrito: TEMPO, dica: SEGUNDOS },
    inicio: { menor: 0, maior: SEM_TETO, estrito: TEMPO, dica: SEGUNDOS },
    saida: { menor: 0, maior: SEM_TETO, intocado: true, estrito: TEMPO, dica: SEGUNDOS },
    volume: { menor: 0, maior: 2 },
    opacidade: { menor: 0, maior: 1 },
    transicaoDuracao: { menor: 0.1, maior: 2, zeroVazio: true, dica: SEGUNDOS },
    congelar: { menor: 0, maior: SEM_TETO, estrito: [0, 600], dica: SEGUNDOS },
    limparIA: { menor: 0, maior: 1 },
    vinheta: { menor: 0, maior: 1, intocado: true },
    esticarX: { menor: 0.1, maior: 8, zeroVazio: true, estrito: null },
    esticarY: { menor: 0.1, maior: 8, zeroVazio: true, estrito: null },
    logExposicao: { menor: -3, maior: 3, ...SO_DO_CONTROLE },
  },
  cor: {
    lutForca: { menor: 0, maior: 1, estrito: null },
    temperatura: PARA_OS_DOIS_LADOS,
    tint: PARA_OS_DOIS_LADOS,
    exposicao: { menor: -3, maior: 3, ...SO_DO_CONTROLE },
    brilho: { menor: -0.3, maior: 0.3, agente: [-1, 1], ...SO_DO_CONTROLE },
    contraste: { menor: 0.5, maior: 2, agente: [0, 3], ...SO_DO_CONTROLE },
    gama: { menor: 0.4, maior: 2.2, agente: [0.1, 3], ...SO_DO_CONTROLE },
    pretos: { menor: 0, maior: 0.4, ...SO_DO_CONTROLE },
    brancos: { menor: 0.6, maior: 1, ...SO_DO_CONTROLE },
    matiz: { menor: -180, maior: 180, ...SO_DO_CONTROLE },
    saturacao: { menor: 0, maior: 2, agente: [0, 3], ...SO_DO_CONTROLE },
    vibrance: { menor: -2, maior: 2, agente: [-1, 1], ...SO_DO_CONTROLE },
  },
  /** Each channel of a colour wheel. */
  roda: { r: PARA_OS_DOIS_LADOS, g: PARA_OS_DOIS_LADOS, b: PARA_OS_DOIS_LADOS },
  recorte: {
    suavizar: { menor: 0, maior: 10, dica: PIXELS },
    expandir: { menor: -5, maior: 5, dica: PIXELS },
  },
  chroma: {
    similaridade: { menor: 0.01, maior: 0.6, zeroVazio: true },
    suavidade: { menor: 0, maior: 0.5 },
  },
  chave: {
    t: { menor: -SEM_TETO, maior: SEM_TETO, intocado: true, estrito: [-TEMPO[1], TEMPO[1]], dica: SEGUNDOS },
    opacidade: { menor: 0, maior: 1, intocado: true },
    escala: { menor: 0.1, maior: 8, intocado: true },
  },
  cartela: {
    inicio: { menor: 0, maior: SEM_TETO, estrito: null },
    tamanho: { menor: 0.4, maior: 2.5, zeroVazio: true },
  },
} as const satisfies {
  trilha: Limites<Trilha>;
  clipe: Limites<Clipe>;
  cor: Limites<Cor> & Readonly<Record<ControleDeCor, Limite>>;
  roda: Limites<Roda>;
  recorte: Limites<Recorte>;
  chroma: Limites<Chroma>;
  chave: Limites<Chave>;
  cartela: Limites<Cartela>;
};

/** Seconds. Clips that are less apart touch: the gap comes from rounded times, and the export closes it. */
export const FRESTA = 0.02;

/** Seconds by which somebody misses a shot or a title who pulls something to it by eye. */
export const A_OLHO = 0.25;
/** Seconds that the shortest typed text needs to be read, and each word of a longer one. */
export const TEMPO_DE_LER = 1;
export const TEMPO_POR_PALAVRA = 0.35;
/** Seconds. Of the sounds that lie under a film, effects are shorter than its music. */
export const MENOR_MUSICA = 20;
/** Seconds. People cut songs so short for a reel. What is shorter is an effect, unless it plays through most of the film. */
export const MENOR_CANCAO = 10;
/** The most that a transition takes of the shorter of its two clips, which must be seen alone for a moment. */
export const PARTE_DA_TRANSICAO = 0.8;

/** Quarter turns in degrees; free angles go through keyframes. */
export const GIROS: readonly number[] = [0, 90, 180, 270];
export const FPS_VALIDOS: readonly number[] = [24, 25, 30, 50, 60];
/** Of a text that is read aloud; 1 is the voice's own pace. */
export const VELOCIDADE_DA_FALA = { min: 0.8, max: 1.3, padrao: 1 };

/** Repairs the limited numbers of a fresh record in place; `padrao` holds what an empty one becomes. */
export function prender(
  dados: Registro,
  limites: Readonly<Record<string, Limite>>,
  padrao: Readonly<Registro>,
): void {
  for (const [campo, limite] of Object.entries(limites)) {
    if (!limite.intocado) dados[campo] = preso(dados[campo], limite, numero(padrao[campo]));
  }
}

function preso(valor: unknown, { menor, maior, zeroVazio }: Limite, vazio: number): number {
  const lido = numero(valor, vazio);
  return limitar(lido === 0 && zeroVazio ? vazio : lido, menor, maior);
}
