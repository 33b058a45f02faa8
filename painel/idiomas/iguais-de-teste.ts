// The texts whose translation is the same word: in Portuguese, or in English for the languages after it. A test
// takes every other equal value for a forgotten one. Texts without words, such as "{r}:1", needn't stand here.

import type { Idioma } from '../i18n/consulta.ts';

/** Names and terms that no language translates. */
// biome-ignore format: a list of words
export const EM_TODOS: readonly string[] = [
  'RGB', 'YouTube', 'YouTube 16:9', 'Short / Reels / TikTok', 'Shorts', 'Instagram / Reels', 'TikTok',
  'YouTube Shorts', 'Facebook / Reels', 'Threads', 'LinkedIn', 'Pinterest', 'X (Twitter)', 'WhatsApp Status',
  'Kwai', 'Snapchat Spotlight', 'Spotlight',
];

export const IGUAIS: Readonly<Record<Exclude<Idioma, 'pt'>, readonly string[]>> = {
  // biome-ignore format: a list of words
  en: [
    'Looks', 'Downloads', 'mono', 'Mono', 'Cinema', 'Original', 'ripple', 'solo', 'volume', 'Volume', 'fade',
    'Fade', 'pan', 'Home · End', 'STOPS', 'Look', 'look', 'TEMP', 'TINT', 'VIBRANCE', 'DE-ESSER', 'Podcast',
    'Linear', 'Zoom', 'Teal & orange', 'Pastel', 'Vintage', 'Hyperlapse', 'Pop', 'Slide', 'Glitch', 'Viral',
    'Lo-fi', 'pts', 'Cinemascope', 'Codec', 'codec', 'Neural', 'Ducking', 'ducking', 'normal', 'Vertical',
    'Horizontal', 'Feed', 'Pin', 'Status', 'layout', 'Neural · video', 'Neural · anime',
    'Vertical · Reels, TikTok, Shorts', 'Horizontal · YouTube, TV', 'Pin · Pinterest',
  ],
  es: [],
  // biome-ignore format: a list of words
  fr: [
    'Simples', 'Estúdio', 'Áudio', 'Transições', 'Looks', 'Clipe', 'Formato', 'áudio', 'mono',
    'Viral vertical', 'Clipes', 'clipe', 'clipes', 'Original', 'posição', 'Vetorscópio', 'linha do tempo',
    'ripple', 'solo', 'volume', 'D‖direita', 'Mestre', 'pausa', 'Linha do tempo', 'Sugestões', 'Transição',
    'Posição X', 'Posição Y', 'Giro', 'Padrão', 'Look', 'Contraste', 'GAMA', 'Saturação', 'VIBRANCE',
    'Escopos', 'Volume', 'PORTA', 'DE-ESSER', 'GANHO', 'Podcast', 'Rádio', 'transição', 'Zoom', 'look',
    'Teal & orange', 'Pastel', 'Vintage', 'Filme', 'Impacto', 'Soco', 'Hyperlapse', 'Estilo', 'Posição',
    'Animação', 'Origem', 'Pop', 'Glitch', 'Adesivo', 'Cascata', 'Íris', 'Viral', 'Correções', 'Lo-fi',
    'Descrição', 'Andamento (BPM)', 'Pausas', 'Silêncio', 'condição', 'Destino', 'pts', 'Feed vertical',
    'pergunta', 'Vertical · Reels, TikTok, Shorts', 'Horizontal · YouTube, TV', 'Pin · Pinterest', 'Codec',
    'PCM 24 bits', 'GRÃO', 'Volume‖da rede', 'Ducking', 'destino', 'formato', 'codec', 'ducking', 'Mono',
    'canal', 'Fonte‖da gravação', 'Ações', 'normal', 'Vertical', 'Horizontal', 'Retrato', 'Versão', 'Feed',
    'Pin', 'Pin vertical', '1 clipe', '{n} clipes', 'Limite', 'Pausar', 'Formatos',
  ],
  de: [],
  it: [],
  ja: [],
  ko: [],
  zh: ['Home · End', 'Delete', 'Lo-fi', '44.100 Hz', '48.000 Hz', '96.000 Hz'],
  id: [],
};
