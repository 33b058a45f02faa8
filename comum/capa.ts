// The formats and title styles of covers, which the engine draws and the page offers.

import { chave } from './a-traduzir.ts';

export const FORMATOS = {
  youtube: { nome: chave('YouTube'), largura: 1280, altura: 720, proporcao: '16:9' },
  short: { nome: chave('Short / Reels / TikTok'), largura: 1080, altura: 1920, proporcao: '9:16' },
  quadrado: { nome: chave('Quadrado'), largura: 1080, altura: 1080, proporcao: '1:1' },
  feed: { nome: chave('Feed vertical'), largura: 1080, altura: 1350, proporcao: '4:5' },
  podcast: { nome: chave('Capa de podcast'), largura: 1400, altura: 1400, proporcao: '1:1' },
} as const;

export const ESTILOS = {
  contorno: { nome: chave('Contorno grosso'), dica: chave('lê sobre qualquer imagem — o mais seguro') },
  faixa: { nome: chave('Faixa embaixo'), dica: chave('barra escura atrás do texto, estilo notícia') },
  bloco: { nome: chave('Bloco de cor'), dica: chave('retângulo cheio na cor de destaque') },
  limpo: { nome: chave('Sem texto'), dica: chave('só o quadro, para escrever em outro lugar') },
} as const;

export const POSICOES = ['rodape', 'centro', 'topo'] as const;

/** Letters of a cover file's name before its format. The engine cuts off what comes after them. */
export const MAIOR_NOME = 80;

export type FormatoDeCapa = keyof typeof FORMATOS;
export type EstiloDeCapa = keyof typeof ESTILOS;
export type PosicaoDoTitulo = (typeof POSICOES)[number];

export const IDS_DE_FORMATO = Object.keys(FORMATOS) as readonly FormatoDeCapa[];
export const IDS_DE_ESTILO = Object.keys(ESTILOS) as readonly EstiloDeCapa[];
