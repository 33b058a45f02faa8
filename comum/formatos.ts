// The shapes and sizes in which a film leaves, how a source fills them, and which network wants which.

import { chave } from './a-traduzir.ts';
import { ehLegenda } from './legendas/texto-do-titulo.ts';
import type { Projeto } from './projeto.ts';
import { copiar } from './registro.ts';
import type { VOLUME_DO_DESTINO } from './volume-da-rede.ts';

export { FPS_VALIDOS } from './limites.ts';

export const RESOLUCOES = ['1080p', '2k', '4k', '8k'] as const;
type Resolucao = (typeof RESOLUCOES)[number];

/** Pixels: width, height. */
export type Tamanho = readonly [L: number, A: number];

export type Formato = { nome: string; res: Readonly<Record<Resolucao, Tamanho>> };

/** In the order of every listing. The wide ones have the sizes of real screens and cameras, not the exact ratio. */
export const FORMATOS: Readonly<Record<string, Formato>> = {
  '9:16': {
    nome: chave('Vertical · Reels, TikTok, Shorts'),
    res: { '1080p': [1080, 1920], '2k': [1440, 2560], '4k': [2160, 3840], '8k': [4320, 7680] },
  },
  '16:9': {
    nome: chave('Horizontal · YouTube, TV'),
    res: { '1080p': [1920, 1080], '2k': [2560, 1440], '4k': [3840, 2160], '8k': [7680, 4320] },
  },
  '1:1': {
    nome: chave('Quadrado · feed'),
    res: { '1080p': [1080, 1080], '2k': [1440, 1440], '4k': [2160, 2160], '8k': [4320, 4320] },
  },
  '4:5': {
    nome: chave('Retrato · feed do Instagram'),
    res: { '1080p': [1080, 1350], '2k': [1440, 1800], '4k': [2160, 2700], '8k': [4320, 5400] },
  },
  '2:3': {
    nome: chave('Pin · Pinterest'),
    res: { '1080p': [1080, 1620], '2k': [1440, 2160], '4k': [2160, 3240], '8k': [4320, 6480] },
  },
  '21:9': {
    nome: chave('Cinema ultralargo'),
    res: { '1080p': [2560, 1080], '2k': [3440, 1440], '4k': [5120, 2160], '8k': [7680, 3240] },
  },
  '2.39:1': {
    nome: chave('Cinemascope'),
    res: { '1080p': [2048, 858], '2k': [2560, 1072], '4k': [4096, 1716], '8k': [8192, 3432] },
  },
};

/** The frame of a film; what isn't known is 9:16 and 1080p. */
export function tamanhoDoQuadro(formato: string, resolucao: string): Tamanho {
  const { res } = FORMATOS[Object.hasOwn(FORMATOS, formato) ? formato : '9:16']!;
  return res[RESOLUCOES.find((id) => id === resolucao) ?? '1080p'];
}

/** The format nearest to a picture's shape, the first on a tie; null for an unknown size. */
export function formatoMaisProximo({
  largura,
  altura,
}: {
  largura?: number;
  altura?: number;
}): string | null {
  if (!largura || !altura) return null;
  const distancia = (formato: string): number => {
    const [L = 1, A = 1] = formato.split(':').map(Number);
    // Too wide and too tall weigh the same. One division rounds equal shapes alike, and the photos of most cameras are a tie.
    const [um, outro] = [largura * A, altura * L];
    return Math.max(um, outro) / Math.min(um, outro);
  };
  return Object.keys(FORMATOS).reduce((melhor, outro) =>
    distancia(outro) < distancia(melhor) ? outro : melhor,
  );
}

/** Somebody chose this shape: no footage changes it from now on. */
export function escolherFormato(projeto: Projeto, formato: string): void {
  mudarFormato(projeto, formato);
  Object.assign(projeto, { rede: null, _formatoEscolhido: true });
}

/** Its titles remember for which format their place was chosen. Back in that one, they stand there again. */
export function mudarFormato(projeto: Pick<Projeto, 'formato' | 'trilhas'>, formato: string): void {
  for (const titulo of projeto.trilhas.flatMap(({ textos }) => textos).filter((uma) => !ehLegenda(uma))) {
    titulo._formato ??= projeto.formato;
    if (titulo._formato === formato) delete titulo._formato;
  }
  projeto.formato = formato;
}

/** A copy for one film in this format. */
export function emFormato<P extends Pick<Projeto, 'formato' | 'trilhas'>>(projeto: P, formato: string): P {
  const copia = copiar(projeto);
  mudarFormato(copia, formato);
  return copia;
}

/** The shape that a film takes from this picture, its first one. Null where it keeps its own. */
export function formatoDaPrimeiraImagem(
  projeto: Projeto,
  imagem: Parameters<typeof formatoMaisProximo>[0],
): string | null {
  if (projeto._formatoEscolhido || temImagens(projeto)) return null;
  const proximo = formatoMaisProximo(imagem);
  return proximo === projeto.formato ? null : proximo;
}

export function temImagens({ trilhas }: Pick<Projeto, 'trilhas'>): boolean {
  return trilhas.some(({ tipo, clipes }) => tipo === 'video' && clipes.length > 0);
}

/** How a source of another shape fills the frame. */
export const ENQUADRA: Readonly<Record<string, string>> = {
  cortar: chave('corta o excesso e preenche a tela'),
  desfoque: chave('imagem inteira, sobra preenchida com desfoque'),
  barras: chave('imagem inteira, sobra em preto'),
};

/** `seguir` is `cortar` around a face that was tracked: listings leave it out, projects may hold it. */
export const ENCAIXES: readonly string[] = [...Object.keys(ENQUADRA), 'seguir'];

export type Rede = {
  id: string;
  rede: string;
  /** What the network shows this format as. */
  uso: string;
  formato: string;
  /** A destination of the media vocabulary. */
  destino: keyof typeof VOLUME_DO_DESTINO;
};

/** In the order on screen. */
export const REDES: readonly Rede[] = [
  {
    id: 'instagram-reels',
    rede: 'Instagram',
    uso: chave('Reels e Stories'),
    formato: '9:16',
    destino: 'instagram',
  },
  { id: 'instagram-feed', rede: 'Instagram', uso: chave('Feed'), formato: '4:5', destino: 'instagram' },
  {
    id: 'instagram-quadrado',
    rede: 'Instagram',
    uso: chave('Feed quadrado'),
    formato: '1:1',
    destino: 'instagram',
  },
  { id: 'tiktok', rede: 'TikTok', uso: chave('Vídeo'), formato: '9:16', destino: 'tiktok' },
  { id: 'youtube-shorts', rede: 'YouTube', uso: chave('Shorts'), formato: '9:16', destino: 'shorts' },
  { id: 'youtube', rede: 'YouTube', uso: chave('Vídeo'), formato: '16:9', destino: 'youtube' },
  {
    id: 'facebook-reels',
    rede: 'Facebook',
    uso: chave('Reels e Stories'),
    formato: '9:16',
    destino: 'facebook',
  },
  { id: 'facebook-feed', rede: 'Facebook', uso: chave('Feed'), formato: '4:5', destino: 'facebook' },
  { id: 'threads', rede: 'Threads', uso: chave('Vídeo'), formato: '9:16', destino: 'threads' },
  { id: 'linkedin', rede: 'LinkedIn', uso: chave('Vídeo'), formato: '16:9', destino: 'linkedin' },
  {
    id: 'linkedin-vertical',
    rede: 'LinkedIn',
    uso: chave('Vídeo vertical'),
    formato: '9:16',
    destino: 'linkedin',
  },
  { id: 'pinterest', rede: 'Pinterest', uso: chave('Pin'), formato: '2:3', destino: 'pinterest' },
  {
    id: 'pinterest-vertical',
    rede: 'Pinterest',
    uso: chave('Pin vertical'),
    formato: '9:16',
    destino: 'pinterest',
  },
  { id: 'x', rede: 'X', uso: chave('Vídeo'), formato: '16:9', destino: 'x' },
  { id: 'x-quadrado', rede: 'X', uso: chave('Quadrado'), formato: '1:1', destino: 'x' },
  { id: 'whatsapp', rede: 'WhatsApp', uso: chave('Status'), formato: '9:16', destino: 'whatsapp' },
  { id: 'kwai', rede: 'Kwai', uso: chave('Vídeo'), formato: '9:16', destino: 'kwai' },
  { id: 'snapchat', rede: 'Snapchat', uso: chave('Spotlight'), formato: '9:16', destino: 'snapchat' },
];

/** The items of a list, or the ids of a table in their order, as every sentence names them. */
export function lista(opcoes: readonly (string | number)[] | Readonly<Record<string, unknown>>): string {
  return (Array.isArray(opcoes) ? opcoes : Object.keys(opcoes)).join(', ');
}
