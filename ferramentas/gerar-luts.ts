// Writes the looks that ship with the program to recursos/luts, one row of the table each:
//   node dist/ferramentas/gerar-luts.js

import { limitar } from '../comum/numeros.ts';
import { gravarAtomico } from '../motor/lib/sistema/gravar.ts';
import { recursos } from '../motor/lib/sistema/plataforma.ts';

type Rgb = readonly [r: number, g: number, b: number];

type Look = {
  /** How much of red, green and blue each output channel takes; rows that add up to 1 keep grey grey. */
  mistura?: readonly [Rgb, Rgb, Rgb];
  /** Above 1 the middle tones get lighter. */
  gama?: number;
  /** 0 is a straight line, 1 a full S. */
  contraste?: number;
  saturacao?: number;
  /** Colour added where the picture is dark, and where it is bright. */
  sombras?: Rgb;
  altas?: Rgb;
  /** What black and white become. */
  preto?: Rgb;
  branco?: Rgb;
};

const NEUTRO: Required<Look> = {
  mistura: [
    [1, 0, 0],
    [0, 1, 0],
    [0, 0, 1],
  ],
  gama: 1,
  contraste: 0,
  saturacao: 1,
  sombras: [0, 0, 0],
  altas: [0, 0, 0],
  preto: [0, 0, 0],
  branco: [1, 1, 1],
};

// The names are shown as they are. They stay without accents: systems disagree on how to spell those
// in a file name, and a project keeps the name.
const LOOKS: Record<string, Look> = {
  'Cinema/Azul e laranja': {
    mistura: [
      [1.04, -0.02, -0.02],
      [0.06, 0.9, 0.04],
      [-0.06, 0.22, 0.84],
    ],
    contraste: 0.3,
    saturacao: 0.98,
    sombras: [-0.05, 0.012, 0.05],
    altas: [0.04, 0.01, -0.04],
  },
  'Cinema/Noite americana': {
    gama: 0.62,
    contraste: 0.15,
    saturacao: 0.5,
    sombras: [-0.02, 0, 0.05],
    altas: [-0.1, -0.02, 0.06],
    branco: [0.72, 0.8, 0.92],
  },
  'Cinema/Prata': {
    contraste: 0.75,
    saturacao: 0.45,
    sombras: [-0.01, 0, 0.015],
    altas: [0.01, 0.005, -0.01],
  },
  'Filme/Negativo quente': {
    gama: 1.08,
    contraste: 0.2,
    saturacao: 0.94,
    sombras: [0.012, 0, 0.012],
    altas: [0.04, 0.015, -0.045],
    preto: [0.035, 0.03, 0.035],
    branco: [0.99, 0.975, 0.94],
  },
  'Filme/Negativo frio': {
    mistura: [
      [0.94, 0.06, 0],
      [0.02, 0.96, 0.02],
      [0, 0.08, 0.92],
    ],
    contraste: 0.25,
    saturacao: 0.92,
    sombras: [-0.03, 0.015, 0.015],
    altas: [-0.01, 0.01, 0.02],
    preto: [0.02, 0.035, 0.035],
    branco: [0.97, 0.985, 0.98],
  },
  'Filme/Desbotado': {
    gama: 1.05,
    saturacao: 0.72,
    sombras: [0, 0.005, 0.03],
    altas: [0.03, 0.015, -0.03],
    preto: [0.11, 0.105, 0.12],
    branco: [0.96, 0.94, 0.9],
  },
  'Preto e branco/Contrastado': {
    mistura: emCinza([0.55, 0.4, 0.05]),
    contraste: 0.7,
  },
  'Preto e branco/Tom quente': {
    mistura: emCinza([0.3, 0.6, 0.1]),
    contraste: 0.2,
    sombras: [0.035, 0, -0.02],
    altas: [0.035, 0, -0.035],
    preto: [0.05, 0.04, 0.035],
    branco: [0.985, 0.945, 0.89],
  },
};

// The looks are smooth: with 17 points a side no step shows, and a table has an eighth of the size of 33.
const GRADE = 17;

for (const [nome, look] of Object.entries(LOOKS))
  await gravarAtomico(recursos('luts', `${nome}.cube`), escreverCube(nome, { ...NEUTRO, ...look }));

function emCinza(pesos: Rgb): [Rgb, Rgb, Rgb] {
  return [pesos, pesos, pesos];
}

function escreverCube(nome: string, look: Required<Look>): string {
  const linhas = [`TITLE "${nome}"`, `LUT_3D_SIZE ${GRADE}`];
  const niveis = Array.from({ length: GRADE }, (_, i) => i / (GRADE - 1));
  for (const b of niveis)
    for (const g of niveis)
      for (const r of niveis)
        linhas.push(
          aplicar([r, g, b], look)
            .map((v) => limitar(v, 0, 1).toFixed(5))
            .join(' '),
        );
  return `${linhas.join('\n')}\n`;
}

function aplicar(cor: Rgb, look: Required<Look>): Rgb {
  const misturada = porCanal((i) => soma(look.mistura[i], cor));
  const comTom = porCanal((i) => tom(limitar(misturada[i], 0, 1), look));
  const luz = soma([0.2126, 0.7152, 0.0722], comTom);
  // Black and white themselves take no tint: that is what `preto` and `branco` are for.
  const escuro = 4 * luz * (1 - luz) ** 2;
  const claro = 4 * luz ** 2 * (1 - luz);
  return porCanal((i) => {
    const saturado = luz + (comTom[i] - luz) * look.saturacao;
    const tingido = saturado + look.sombras[i] * escuro + look.altas[i] * claro;
    return look.preto[i] + (look.branco[i] - look.preto[i]) * tingido;
  });
}

function tom(x: number, { gama, contraste }: Required<Look>): number {
  const claro = x ** (1 / gama);
  return claro + contraste * (claro ** 2 * (3 - 2 * claro) - claro);
}

function soma(pesos: Rgb, cor: Rgb): number {
  return pesos[0] * cor[0] + pesos[1] * cor[1] + pesos[2] * cor[2];
}

function porCanal(canal: (i: 0 | 1 | 2) => number): Rgb {
  return [canal(0), canal(1), canal(2)];
}
