// The timeline's colours and faces. They equal the page's tokens; a canvas can't read those cheaply.

import type { Trilha } from '../../comum/projeto.ts';

export const CORES = {
  fundo: '#1C1C1E',
  fundoTexto: '#1E1D22',
  fundoAudio: '#1A1C1A',
  regua: '#18181A',
  linha: '#000000',
  linhaFina: '#2E2E32',
  ink2: '#A3A3A8',
  acento: '#137C72',
  /** The accent itself is too dark to be read as text. */
  acentoTexto: '#5cc9bd',
  agulha: '#1FD1C0',
  selecao: '#137C72',
  transicao: 'rgba(60,221,205,0.22)',
  escuro: '#121212',
  aviso: '#f2c94c',
  rampa: '#f2c94c',
  batida: '#8b7ad6',
  visao: '#141414',
} as const;

export const FONTE_UI = '"Inter Variable", Inter, system-ui, sans-serif';
export const FONTE_MONO = '"JetBrains Mono Variable", "JetBrains Mono", ui-monospace, monospace';

const COR_DE_CLIPE = '#4a8fd6';
const COR_DE_CARTELA = '#4a4560';

export const acentoA = (opacidade: number): string => `rgba(19,124,114,${opacidade})`;
export const pretoA = (opacidade: number): string => `rgba(0,0,0,${opacidade})`;
export const brancoA = (opacidade: number): string => `rgba(255,255,255,${opacidade})`;

export const corDosClipes = (trilha: Trilha): string => trilha.cor || COR_DE_CLIPE;
export const corDasCartelas = (trilha: Trilha): string => trilha.cor || COR_DE_CARTELA;

/**
 * The colour of a waveform drawn on `cor`: darker on a light one, lighter on a dark one. `sombra` is the
 * opacity of the black that lies between the two.
 */
export function tomDeOnda(cor?: string, sombra = 0): string {
  const fundo = canais(cor).map((canal) => canal * (1 - sombra));
  const clara = luminancia(fundo) > 0.42;
  const tom = fundo.map((canal) => Math.round(clara ? canal * 0.42 : canal + (255 - canal) * 0.55));
  return `#${tom.map((canal) => canal.toString(16).padStart(2, '0')).join('')}`;
}

function canais(cor = ''): number[] {
  const digitos = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(cor)?.[1] ?? COR_DE_CLIPE.slice(1);
  const seis = digitos.length === 3 ? digitos.replace(/./g, '$&$&') : digitos;
  return [0, 2, 4].map((i) => Number.parseInt(seis.slice(i, i + 2), 16));
}

function luminancia([r = 0, g = 0, b = 0]: readonly number[]): number {
  return (0.2126 * r + 0.7152 * g + 0.0722 * b) / 255;
}
