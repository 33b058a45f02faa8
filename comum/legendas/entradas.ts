// How a spoken word comes on. Film and stage read the same formulas: the film moves by their text, the stage
// by their value.

import { correDaDireita } from '../direcao.ts';
import { EB, EOC } from './curvas.ts';
import type { Efeito } from './efeitos.ts';
import type { EntradaDePalavra, EstiloClassico } from './estilos.ts';
import { letrasDe } from './letras.ts';

/**
 * Formulas in U, the seconds since the word started, L and A, the frame's width and height in pixels, and G,
 * the widest tilt of the style in degrees.
 */
export type Entrada = {
  /** Of the word at its larger size; `sx` and `sy` multiply it across and down. */
  escala?: string;
  sx?: string;
  sy?: string;
  /** Degrees. */
  giro?: string;
  /** Pixels to the right and downwards. */
  dx?: string;
  dy?: string;
  opacidade?: string;
  /** Seconds in which the word fades in. */
  surge?: number;
  /** How much of the word, or of what reveals it, has come: from 0 to 1. D is its time, N its letters. */
  parte?: string;
  /** Pixels by which a shadow is pushed right and down; S is the text size. */
  sombra?: string;
};

/** The way from 0 to 1 in `dura` seconds. */
const avanco = (dura: number | string): string => `min(1,U/${dura})`;
/** Over one frame of the film. */
const UM_QUADRO = 0.034;

export const ENTRADAS_DE_PALAVRA: Readonly<Record<EntradaDePalavra, Entrada>> = {
  adesivo: { escala: `0.62+0.38*${EB(avanco(0.26))}`, surge: UM_QUADRO },
  salto: { escala: '1+0.33*exp(-8*U)*cos(16*U)' },
  virar: { sy: `max(0.04,${EB(avanco(0.2))})`, surge: UM_QUADRO },
  digitar: { parte: `floor(${avanco('D')}*N+0.001)/N` },
  preencher: { parte: avanco('D') },
  tarja: {},
  cascata: {},
  girar: {
    giro: `-G*(1-${EB(avanco(0.3))})`,
    escala: `0.80+0.20*${EB(avanco(0.3))}`,
    surge: UM_QUADRO,
  },
  queda: {
    dy: `-0.45*A*(1-${EB(avanco(0.3))})`,
    // Squashed as it lands.
    sx: '1+0.18*if(gt(U,0.30),exp(-12*(U-0.30)),0)',
    sy: '1-0.25*if(gt(U,0.30),exp(-12*(U-0.30)),0)',
  },
  varrer: { dx: `0.35*L*(1-${EOC(avanco(0.22))})`, surge: 0.1 },
  pulsar: { escala: '1+0.06*sin(2*PI*2.2*U)' },
  piscar: { opacidade: 'if(lt(U,0.28),if(gt(sin(U*70),-0.2),1,0.25),1)' },
  cortina: { parte: EOC(avanco(0.25)) },
  iris: { parte: EOC(avanco(0.25)) },
  persiana: { parte: avanco(0.3) },
  gigante: {
    escala: `1+1.2*(1-${EOC(avanco(0.28))})`,
    giro: `-G*(1-${EOC(avanco(0.28))})`,
    surge: UM_QUADRO,
  },
  carimbar: { escala: `1+0.6*(1-${EOC(avanco(0.2))})`, giro: `G*(1-${EOC(avanco(0.2))})` },
  bolha: { escala: 'max(0.02,1-exp(-6*U)*cos(14*U))' },
  extrusao: { escala: `0.90+0.10*${EOC(avanco(0.2))}`, sombra: `0.1*S*${EOC(avanco(0.25))}` },
  letras: {},
  brilho: { parte: avanco(0.5) },
  eco: {},
};

/** Letters come one by one in a word of some of them, but not in Arabic, where they change beside others. */
export function entradaDe(entrada: EntradaDePalavra, texto: string): EntradaDePalavra {
  const letras = letrasDe(texto).length;
  const soltas = letras >= 2 && letras <= 10 && !correDaDireita(texto);
  return entrada === 'letras' && !soltas ? 'adesivo' : entrada;
}

/** Each letter of `letras`, which comes `ATRASO_DA_LETRA` seconds after the one before. */
export const ENTRADA_DA_LETRA: Entrada = { escala: `0.30+0.70*${EB(avanco(0.22))}`, surge: UM_QUADRO };
export const ATRASO_DA_LETRA = 0.04;

/** Each word of `cascata`, while it waits to be spoken. It comes `ATRASO_NA_FILA` seconds after the one before. */
export const ENTRADA_NA_FILA: Entrada = { escala: `0.50+0.50*${EB(avanco(0.3))}`, surge: 0.08 };
export const ATRASO_NA_FILA = 0.07;

/** The ghost of `eco` grows under its word, and has faded away after `DURA_O_FANTASMA` seconds. */
export const DURA_O_FANTASMA = 0.6;
export const FANTASMA: Entrada = {
  escala: `1+1.2*${avanco(DURA_O_FANTASMA)}`,
  opacidade: `0.8*(1-${avanco(DURA_O_FANTASMA)})`,
};

/** The box of `tarja`: its size on the first word, and on another what is left of the way from the last one. */
export const TARJA = { cresce: `0.70+0.30*${EB(avanco(0.22))}`, falta: `1-${EB(avanco(0.18))}` };

/** Seconds in which `digitar` types a word of so many letters that is spoken for `dita` seconds. */
export const tempoDeDigitar = (letras: number, dita: number): number =>
  Math.max(0.12, Math.min(0.9 * dita, 0.045 * letras));

/**
 * How a whole card comes on with each word that lights up, unless it has an effect, which takes its place. W
 * is the width of the card's image, A the frame's height.
 */
export const ENTRADAS_DA_CARTELA: Readonly<Record<EstiloClassico['entrada'], Omit<Efeito, 'nome' | 'dica'>>> =
  {
    nenhuma: {},
    subir: { dy: `0.018*A*(1-${EOC(avanco(0.2))})` },
    escala: { dy: `0.012*A*(1-${EB(avanco(0.18))})` },
    mola: { dy: '0.022*A*exp(-7*U)*cos(22*U)' },
    deslizar: { dx: `-0.35*W*(1-${EB(avanco(0.2))})` },
    zoom: { zoom: `1+0.10*(1-${EOC(avanco(0.3))})` },
  };
