// The looks, transitions and camera moves that a clip names by id, in the order of every listing.

import { chave } from '../../../../comum/a-traduzir.ts';

export type Filtro = {
  nome: string;
  /** What the look adds to the clip's chain. */
  f: string | null;
  /** Set where the clip's own colours come first, which would tint a grey picture again. */
  depoisDaCor?: boolean;
};

export type Transicao = {
  nome: string;
  /** The `transition` of FFmpeg's `xfade`; null joins the clips by a plain cut. */
  x: string | null;
  /** For `transition=custom`: the `expr`, sent as it is. */
  expr?: string;
  /** Takes its place in a graph of ten bits, where it draws with numbers of its own. */
  exprEm10Bits?: string;
};

export const FILTROS_COR: Readonly<Record<string, Filtro>> = {
  nenhum: { nome: chave('Nenhum'), f: null },
  quente: {
    nome: `${chave('Quente')} · ${chave('pele e madeira')}`,
    f: 'colortemperature=temperature=4700:mix=0.85:pl=0.6',
  },
  frio: {
    nome: `${chave('Frio')} · ${chave('noite e tecnologia')}`,
    f: 'colortemperature=temperature=9200:mix=0.75:pl=0.6',
  },
  cinema: {
    nome: `${chave('Cinema')} · ${chave('contraste suave')}`,
    f: 'curves=preset=medium_contrast,eq=saturation=0.94,colorbalance=rs=-0.04:bs=0.07:rh=0.06:bh=-0.05',
  },
  tealorange: {
    nome: `${chave('Teal & orange')} · ${chave('comercial')}`,
    f: 'colorbalance=rs=-0.11:gs=-0.02:bs=0.16:rh=0.14:gh=0.02:bh=-0.13,eq=saturation=1.12:contrast=1.06',
  },
  vivido: {
    nome: `${chave('Vívido')} · ${chave('produto e comida')}`,
    f: 'eq=contrast=1.14:saturation=1.3,unsharp=3:3:0.2:3:3:0',
  },
  pastel: {
    nome: `${chave('Pastel')} · ${chave('leve e claro')}`,
    f: 'eq=contrast=0.9:saturation=0.86:brightness=0.035,curves=preset=lighter',
  },
  vintage: {
    nome: `${chave('Vintage')} · ${chave('anos 80')}`,
    // With its own seed the grain would differ at every render of the same project.
    f: 'curves=preset=vintage,eq=saturation=0.82,noise=alls=6:allf=t:all_seed=20260821',
  },
  pb: { nome: chave('Preto e branco'), f: 'hue=s=0,curves=preset=strong_contrast', depoisDaCor: true },
};

// Evaluated for each plane. A and B are the outgoing and the incoming pixel; P runs from 1 to 0, so
// 1-P grows. The quotes belong to the text: the commas would split the graph without them.
const CUSTOMIZADAS = {
  varredura: "'if(gt(X/W*0.5 + Y/H*0.5, 1-P), A, B)'",
  abrir: "'if(lt(abs(X/W-0.5), (1-P)*0.5), B, A)'",
  persiana: "'if(lt(mod(Y,H/12)/(H/12), (1-P)*1.25 - floor(Y/(H/12))*0.02), B, A)'",
  mosaico: "'if(lt((floor(X/(W/14))/14*0.5 + floor(Y/(H/8))/8*0.5), 1-P), B, A)'",
  barra: (maximo: number) => `'if(lt(abs(X/W - (1-P)), 0.02), ${maximo}, if(lt(X/W, 1-P), B, A))'`,
  // The width counts in heights, or the circle would be an ellipse on wide frames.
  circulo: "'if(lt(hypot((X/W-0.5)*(W/H), Y/H-0.5), (1-P)*0.80), B, A)'",
};

export const TRANSICOES: Readonly<Record<string, Transicao>> = {
  corte: { nome: chave('Corte seco'), x: null },
  fade: { nome: chave('Fade'), x: 'fade' },
  preto: { nome: chave('Passa pelo preto'), x: 'fadeblack' },
  branco: { nome: chave('Estouro de branco'), x: 'fadewhite' },
  dissolver: { nome: chave('Dissolver'), x: 'dissolve' },
  zoom: { nome: chave('Zoom'), x: 'zoomin' },
  desliza: { nome: chave('Desliza para o lado'), x: 'slideleft' },
  sobe: { nome: chave('Sobe'), x: 'slideup' },
  cortina: { nome: chave('Cortina'), x: 'wiperight' },
  circulo: { nome: chave('Círculo'), x: 'circleopen' },
  borrao: { nome: chave('Borrão'), x: 'hblur' },
  varredura: { nome: chave('Varredura diagonal'), x: 'custom', expr: CUSTOMIZADAS.varredura },
  abrir: { nome: chave('Abre do meio'), x: 'custom', expr: CUSTOMIZADAS.abrir },
  persiana: { nome: chave('Persiana'), x: 'custom', expr: CUSTOMIZADAS.persiana },
  mosaico: { nome: chave('Mosaico'), x: 'custom', expr: CUSTOMIZADAS.mosaico },
  barra: {
    nome: chave('Barra que atravessa'),
    x: 'custom',
    expr: CUSTOMIZADAS.barra(255),
    exprEm10Bits: CUSTOMIZADAS.barra(1023),
  },
  circuloAbre: { nome: chave('Círculo que abre'), x: 'custom', expr: CUSTOMIZADAS.circulo },
};

export const MOVIMENTOS: Readonly<Record<string, string>> = {
  nenhum: chave('Parado'),
  aproximar: chave('Aproximar devagar'),
  afastar: chave('Afastar devagar'),
  panDireita: chave('Varre para a direita'),
  panEsquerda: chave('Varre para a esquerda'),
  panCima: chave('Sobe'),
  panBaixo: chave('Desce'),
};
