// How a word looks at a moment, by the export's own formulas. Arithmetic only: the same time always gives the
// same pose.

import { correDaDireita } from '../../../comum/direcao.ts';
import { calcular } from '../../../comum/expressao.ts';
import {
  ATRASO_DA_LETRA,
  ATRASO_NA_FILA,
  DURA_O_FANTASMA,
  ENTRADA_DA_LETRA,
  ENTRADA_NA_FILA,
  ENTRADAS_DE_PALAVRA,
  type Entrada,
  type EntradaDePalavra,
  type EstiloPorPalavra,
  entradaDe,
  FANTASMA,
  type Janela,
  letrasDe,
  TARJA,
  tempoDeDigitar,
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
  recorte?: { forma: 'cortina' | 'iris' | 'persiana' | 'esquerda' | 'direita'; fracao: number };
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

const REPOUSO: Pose = { escala: 1, sx: 1, sy: 1, opacidade: 1, giro: 0, dx: 0, dy: 0 };

/** What the formulas of an entrance read, by their names. */
type Variaveis = Readonly<Record<string, number>> & { U: number };

/** What an entrance shows beside or instead of the moved word. */
type Extra = (parte: number, variaveis: Variaveis, texto: string) => Partial<Pose>;

/** The side from which a word is uncovered. */
const comecoDe = (texto: string) => (correDaDireita(texto) ? 'direita' : 'esquerda');

const EXTRAS: Partial<Record<EntradaDePalavra, Extra>> = {
  digitar: (fracao, _, texto) => ({ recorte: { forma: comecoDe(texto), fracao } }),
  preencher: (fracao, _, texto) => ({ recorte: { forma: comecoDe(texto), fracao }, sobreParada: true }),
  tarja: () => ({ naTarja: true }),
  cortina: (fracao) => ({ recorte: { forma: 'cortina', fracao } }),
  iris: (fracao) => ({ recorte: { forma: 'iris', fracao } }),
  persiana: (fracao) => ({ recorte: { forma: 'persiana', fracao } }),
  extrusao: (_, variaveis) => ({ sombra: valor(ENTRADAS_DE_PALAVRA.extrusao.sombra, 0, variaveis) }),
  eco: (_, variaveis) => {
    if (variaveis.U >= DURA_O_FANTASMA) return {};
    const { escala, opacidade } = entrar(FANTASMA, variaveis);
    return { fantasma: { escala: escala * variaveis.E!, opacidade } };
  },
  brilho: (feixe) => (feixe < 1 ? { feixe } : {}),
  letras: (_, variaveis, texto) => ({
    letras: letrasDe(texto).map((_letra, i) => {
      const U = variaveis.U - ATRASO_DA_LETRA * i;
      return U < 0 ? 0 : entrar(ENTRADA_DA_LETRA, { ...variaveis, U }).escala;
    }),
  }),
};

function entrar(entrada: Entrada, variaveis: Variaveis): Pose {
  const { surge } = entrada;
  const veio = surge ? Math.min(1, variaveis.U / surge) : 1;
  return {
    escala: valor(entrada.escala, 1, variaveis),
    sx: valor(entrada.sx, 1, variaveis),
    sy: valor(entrada.sy, 1, variaveis),
    opacidade: veio * valor(entrada.opacidade, 1, variaveis),
    giro: valor(entrada.giro, 0, variaveis),
    dx: valor(entrada.dx, 0, variaveis),
    dy: valor(entrada.dy, 0, variaveis),
  };
}

const valor = (texto: string | undefined, parado: number, variaveis: Variaveis): number =>
  texto ? calcular(texto, variaveis) : parado;

export type Palavra = Janela & { texto: string; indice: number };

export const estaAtiva = ({ de, ate }: Janela, t: number): boolean => de <= t && t < ate;

/** Null for a word that doesn't show yet. `inicio` is the card's. */
export function poseDaPalavra(
  { entrada: doEstilo, escala: E, giroMax: G = 0, acumula }: EstiloPorPalavra,
  palavra: Palavra,
  { t, inicio, S, L, A }: { t: number; inicio: number; S: number; L: number; A: number },
): Pose | null {
  const { de, dita, texto, indice } = palavra;
  const entrada = entradaDe(doEstilo, texto);
  if (estaAtiva(palavra, t)) {
    const N = letrasDe(texto).length || 1;
    const D = entrada === 'digitar' ? tempoDeDigitar(N, dita) : dita;
    const variaveis = { U: t - de, L, A, S, G, E, N, D };
    const pose = entrar(ENTRADAS_DE_PALAVRA[entrada], variaveis);
    const parte = valor(ENTRADAS_DE_PALAVRA[entrada].parte, 1, variaveis);
    return { ...pose, escala: E * pose.escala, ...EXTRAS[entrada]?.(parte, variaveis, texto) };
  }
  if (t >= de) return REPOUSO;
  if (entrada !== 'cascata') return acumula ? null : REPOUSO;
  const U = t - inicio - ATRASO_NA_FILA * indice;
  return U < 0 ? null : entrar(ENTRADA_NA_FILA, { U });
}

export type Tarja = { cx: number; cy: number; largura: number; altura: number };

/** The box behind the spoken word: it grows on the first word, and slides on from the box of the `anterior`. */
export function poseDaTarja(alvo: Tarja, anterior: Tarja | undefined, u: number): Tarja {
  if (!anterior) {
    const escala = calcular(TARJA.cresce, { U: u });
    return { ...alvo, largura: alvo.largura * escala, altura: alvo.altura * escala };
  }
  const falta = calcular(TARJA.falta, { U: u });
  const entre = (campo: keyof Tarja): number => alvo[campo] + (anterior[campo] - alvo[campo]) * falta;
  // Coming from a very long word, it would overshoot to less than nothing.
  return { ...alvo, cx: entre('cx'), cy: entre('cy'), largura: Math.max(alvo.largura / 2, entre('largura')) };
}
