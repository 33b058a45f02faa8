// The effects that make a card or a word move whenever a word starts. There is no chance in them: the
// same project always moves alike.

import { chave } from '../a-traduzir.ts';
import { calcular } from '../expressao.ts';

/**
 * Formulas in U, the seconds since the word started, W and H, the width and height in pixels of the image
 * that moves.
 */
export type Efeito = {
  nome: string;
  dica: string;
  /** Pixels to the right and downwards. */
  dx?: string;
  dy?: string;
  /** Degrees. */
  giro?: string;
  zoom?: string;
};

export const SFX = {
  nenhum: { nome: chave('Sem SFX'), dica: chave('legenda parada, só o destaque da palavra') },
  tremor: {
    nome: chave('Tremor'),
    dica: chave('a cartela vibra — leitura de urgência, bom para gancho'),
    // Two frequencies without a common period look like chance.
    dx: 'H*0.030*exp(-3.2*U)*(sin(U*61)*0.6+sin(U*97)*0.4)',
    dy: 'H*0.030*exp(-3.2*U)*(sin(U*73)*0.6+sin(U*113)*0.4)',
  },
  pulo: {
    nome: chave('Pulo'),
    dica: chave('a palavra quica ao aparecer'),
    dy: '-H*0.30*exp(-7*U)*abs(sin(U*17))',
  },
  mola: {
    nome: chave('Mola'),
    dica: chave('entra de baixo e passa do ponto antes de assentar'),
    dy: 'H*0.55*exp(-8*U)*cos(U*24)',
  },
  queda: {
    nome: chave('Queda'),
    dica: chave('cai de cima e quica no lugar'),
    dy: '-H*0.85*exp(-9*U)*cos(U*15)',
  },
  chicote: {
    nome: chave('Chicote'),
    dica: chave('entra varrendo pela direita e freia passando do ponto'),
    dx: 'W*0.55*exp(-11*U)*cos(U*13)',
  },
  glitch: {
    nome: chave('Glitch'),
    dica: chave('salta em degraus nos primeiros 200 ms — cara de erro digital'),
    dx: 'if(lt(U,0.20),W*0.045*(2*floor(mod(U*37,2))-1),0)',
    dy: 'if(lt(U,0.14),H*0.055*(2*floor(mod(U*23,2))-1),0)',
  },
  batida: {
    nome: chave('Batida'),
    dica: chave('um soco curto para baixo — casa com corte no ritmo'),
    dy: 'H*0.22*exp(-14*U)*sin(U*30)',
  },
  flutuar: {
    nome: chave('Flutuar'),
    dica: chave('balanço lento e contínuo, não cansa em vídeo longo'),
    dx: 'W*0.006*sin(U*1.7)',
    dy: 'H*0.030*sin(U*2.2)',
  },
  balanco: {
    nome: chave('Balanço'),
    dica: chave('gira de um lado para o outro e assenta na horizontal'),
    giro: '9*exp(-4*U)*sin(U*13)',
  },
  soco: {
    nome: chave('Soco'),
    dica: chave('a cartela entra grande e encolhe até o tamanho certo'),
    zoom: '1+0.45*exp(-13*U)',
  },
  respirar: {
    nome: chave('Respirar'),
    dica: chave('cresce e encolhe de leve, sem parar'),
    zoom: '1+0.035*sin(U*3.1)',
  },
  carimbo: {
    nome: chave('Carimbo'),
    dica: chave('entra enorme, bate no lugar e a batida ainda treme'),
    zoom: '1+0.55*exp(-16*U)',
    dx: 'if(gt(U,0.10),W*0.020*exp(-9*(U-0.10))*sin((U-0.10)*90),0)',
    dy: 'if(gt(U,0.10),H*0.045*exp(-9*(U-0.10))*sin((U-0.10)*70),0)',
  },
  pendulo: {
    nome: chave('Pêndulo'),
    dica: chave('entra inclinada e assenta girando, com sobra elástica'),
    giro: '-13*exp(-6*U)*cos(U*9)',
  },
  orbita: {
    nome: chave('Órbita'),
    dica: chave('espirala até o lugar — o olho segue a curva inteira'),
    dx: 'W*0.10*exp(-5*U)*sin(U*9)',
    dy: 'H*0.45*exp(-5*U)*cos(U*9)',
  },
} as const satisfies Readonly<Record<string, Efeito>>;

/** Null for an id that is not in the table. */
export const efeito = (id: string): Efeito | null =>
  Object.hasOwn(SFX, id) ? SFX[id as keyof typeof SFX] : null;

export type Movimento = {
  dx: number;
  dy: number;
  /** Radians. */
  giro: number;
  zoom: number;
};

/** Where an effect has moved an image of W×H pixels, `u` seconds after the word started; null for none. */
export function movimentoSfx(id: string, u: number, W: number, H: number): Movimento | null {
  const movimento = efeito(id);
  if (!movimento || id === 'nenhum' || !(u >= 0)) return null;
  return moverImagem(movimento, { U: u, W, H });
}

export function moverImagem(
  movimento: Omit<Efeito, 'nome' | 'dica'>,
  variaveis: Readonly<Record<string, number>>,
): Movimento {
  const valor = (texto: string | undefined, parado: number): number =>
    texto ? calcular(texto, variaveis) : parado;
  return {
    dx: valor(movimento.dx, 0),
    dy: valor(movimento.dy, 0),
    giro: (valor(movimento.giro, 0) * Math.PI) / 180,
    zoom: valor(movimento.zoom, 1),
  };
}
