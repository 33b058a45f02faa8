// What a project holds when nobody decided otherwise. The order of the keys is the order in the file.

import type { Cartela, Clipe, Projeto, TipoDeTrilha, Trilha } from './tipos.ts';

/** Of the project file. Version 1 knew no tracks. */
export const VERSAO = 2;

/** Swatches of the tracks, by their place in the project. */
export const CORES_TRILHA = ['#6aa9e0', '#a98bd6', '#66d96b', '#f2c94c', '#e08a5a', '#4fd1e0'] as const;

/** By kind of track: its name before the number, and the lowest row that still shows its controls. */
export const TIPOS_DE_TRILHA: Readonly<Record<TipoDeTrilha, { nome: string; altura: number }>> = {
  video: { nome: 'Vídeo', altura: 100 },
  audio: { nome: 'Áudio', altura: 84 },
  texto: { nome: 'Texto', altura: 62 },
};

export const PROJETO_PADRAO: Readonly<Projeto> = {
  versao: VERSAO,
  nome: '',
  formato: '9:16',
  resolucao: '4k',
  codec: 'h265',
  codecAudio: 'aac',
  bitrate: '',
  fps: 30,
  encaixe: 'desfoque',
  neural: null,
  destino: null,
  rede: null,
  fundoTransparente: false,
  nitidez: 0.7,
  denoise: 1,
  grao: 0,
  abreEmPreto: 0,
  fechaEmPreto: 0,
  trilhas: [],
  audio: { ducking: false, duckingTrilha: '', normalizar: null },
  marca: { arquivo: '', posicao: 'inferior-direita', tamanho: 0.12, opacidade: 0.85, margem: 0.04 },
  saida: '',
};

export const TRILHA_PADRAO: Readonly<Trilha> = {
  id: '',
  tipo: 'video',
  nome: '',
  cor: CORES_TRILHA[0],
  mudo: false,
  solo: false,
  trancada: false,
  oculta: false,
  volume: 1,
  opacidade: 1,
  altura: 64,
  clipes: [],
  textos: [],
};

export const CLIPE_PADRAO: Readonly<Clipe> = {
  caminho: '',
  inicio: 0,
  entrada: 0,
  saida: null,
  velocidade: 1,
  envelopeVelocidade: '',
  mostrarEnvVel: false,
  suave: false,
  reverso: false,
  congelar: 0,
  espelhar: false,
  girar: 0,
  volume: 1,
  esticarX: 1,
  esticarY: 1,
  mudo: false,
  fadeEntrada: 0,
  fadeSaida: 0,
  fadeAudioEntrada: 0,
  fadeAudioSaida: 0,
  audio: null,
  limparIA: 0,
  movimento: 'nenhum',
  movimentoForca: 1.12,
  chaves: null,
  mostrarChaves: false,
  log: 'nenhum',
  logExposicao: 0,
  filtro: 'nenhum',
  cor: null,
  vinheta: 0,
  opacidade: 1,
  recorte: null,
  chroma: null,
  transicao: 'corte',
  transicaoDuracao: 0.4,
};

export const TEXTO_PADRAO: Readonly<Cartela> = {
  texto: '',
  inicio: 0,
  fim: 2.5,
  posicao: 'centro',
  deslocaX: 0,
  deslocaY: 0,
  tamanho: 1,
  cor: '#FFFFFF',
  fonte: '',
  estilo: 'contorno',
  animacao: 'surgir',
  palavras: null,
  corAtiva: '#C6FF00',
  maiusculas: true,
  sfx: 'nenhum',
};
