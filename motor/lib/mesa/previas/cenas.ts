// The test pictures of the galleries, painted pixel by pixel: they need no files, and show at a glance
// what an effect does to shapes and colours.

import { porTrechos } from '../../programas/grafo.ts';
import { FPS, parado, type Tamanho } from './desenho.ts';

/** Red, green and blue: numbers or expressions of FFmpeg's `geq`. */
type Cor = readonly [string | number, string | number, string | number];
type Canal = 0 | 1 | 2;

type Cena = {
  /** White inside. */
  forma: string;
  listras: string;
  cor: Cor;
};

/** Unlike each other in colour, shape and stripes, so that the eye can tell which one moves where. */
const CENAS = {
  a: {
    forma: 'lt(hypot(X-W/2,Y-H/2),0.27*H)',
    listras: 'gt(mod(X+Y,H/3),H/6)',
    cor: ['29*0.55+70*X/W', '78*0.55+40*Y/H', '216*0.75'],
  },
  b: {
    forma: 'lt(max(abs(X-W/2),abs(Y-H/2)),0.24*H)',
    listras: 'gt(mod(X,W/8),W/16)',
    cor: ['249*0.95', '115*0.95', '22*0.9+40*Y/H'],
  },
} satisfies Record<string, Cena>;

export function cena(qual: keyof typeof CENAS, tamanho: Tamanho, quadros: number): string[] {
  const { forma, listras, cor } = CENAS[qual];
  return pintar((canal) => `if(${forma},255,(${cor[canal]})*if(${listras},1,0.8))`, tamanho, quadros);
}

/** Tones that betray a look: skin, grass, a full red and a near white under a sky. */
const CEU: Cor = ['110+90*Y/H', '155+70*Y/H', '209+20*Y/H'];
const CHAO: readonly Cor[] = [
  [198, 134, 66],
  [58, 125, 68],
  [214, 48, 48],
  [235, 235, 235],
];

export function cenaDeProva(tamanho: Tamanho, quadros: number): string[] {
  return pintar(prova, tamanho, quadros);
}

/** With lines by which the eye follows a movement. */
export function cenaComGrade(tamanho: Tamanho, quadros: number): string[] {
  const linhas = 'lt(mod(X,W/8),2)+lt(mod(Y,H/6),2)';
  return pintar((canal) => `if(${linhas},255,${prova(canal)})`, tamanho, quadros);
}

function prova(canal: Canal): string {
  const faixas = CHAO.map((cor, i) => ({ ate: `${(i + 1) / CHAO.length}*W`, valor: `${cor[canal]}` }));
  return porTrechos('Y', [{ ate: '0.55*H', valor: `${CEU[canal]}` }], porTrechos('X', faixas, '0'));
}

function pintar(valor: (canal: Canal) => string, [l, a]: Tamanho, quadros: number): string[] {
  return [
    `color=s=${l}x${a}:r=${FPS}:d=${1 / FPS}`,
    'format=gbrp',
    `geq=r='${valor(0)}':g='${valor(1)}':b='${valor(2)}'`,
    'format=yuv420p',
    parado(quadros),
  ];
}
