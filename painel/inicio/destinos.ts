// Where a film can be going, and the shape that it has there.

import { catalogo } from '../app/estado.ts';
import { chave } from '../i18n.ts';

export type Destino = {
  nome: string;
  formato: string;
  /** The engine's preset for it. Without one the film leaves in the best quality. */
  destino?: string;
};

export const DESTINOS: readonly Destino[] = [
  { nome: chave('Reels e TikTok'), formato: '9:16', destino: 'tiktok' },
  { nome: chave('YouTube'), formato: '16:9', destino: 'youtube' },
  { nome: chave('Feed'), formato: '4:5', destino: 'instagram' },
  { nome: chave('Quadrado'), formato: '1:1' },
  { nome: chave('Shorts'), formato: '9:16', destino: 'shorts' },
  { nome: chave('Cinema'), formato: '2.39:1' },
  { nome: chave('Pinterest'), formato: '2:3', destino: 'pinterest' },
  { nome: chave('Ultralargo'), formato: '21:9' },
];

export function destinosOferecidos(): Destino[] {
  const formatos = new Set(catalogo().formatos.map(({ id }) => id));
  return DESTINOS.filter(({ formato }) => formatos.has(formato));
}
