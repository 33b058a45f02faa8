// Where an export goes. Every network re-encodes what it receives: a destination delivers the file
// that survives that, above the platform's own bitrate but below what triggers harsh recompression.

import { VOLUME_DO_DESTINO as VOLUMES } from '../../../../comum/volume-da-rede.ts';
import type { IdDeAudio } from './audio.ts';
import type { IdDeSaida } from './video.ts';

export type Destino = {
  nome: string;
  /** Null keeps the project's own settings. */
  codec: IdDeSaida | null;
  /** The encoder's target; simple pictures spend less. */
  bitrate: string | null;
  /** Loudness in LUFS. */
  normalizar: number | null;
  audio: IdDeAudio | null;
};

const REDE = { codec: 'h264', audio: 'aac320' } satisfies Partial<Destino>;

const LUGARES = {
  maxima: { nome: 'Máxima qualidade', codec: null, bitrate: null, normalizar: VOLUMES.maxima, audio: null },
  instagram: { nome: 'Instagram / Reels', ...REDE, bitrate: '12M', normalizar: VOLUMES.instagram },
  tiktok: { nome: 'TikTok', ...REDE, bitrate: '12M', normalizar: VOLUMES.tiktok },
  shorts: { nome: 'YouTube Shorts', ...REDE, bitrate: '14M', normalizar: VOLUMES.shorts },
  youtube: { nome: 'YouTube', ...REDE, bitrate: '18M', normalizar: VOLUMES.youtube },
  facebook: { nome: 'Facebook / Reels', ...REDE, bitrate: '12M', normalizar: VOLUMES.facebook },
  threads: { nome: 'Threads', ...REDE, bitrate: '12M', normalizar: VOLUMES.threads },
  linkedin: { nome: 'LinkedIn', ...REDE, bitrate: '10M', normalizar: VOLUMES.linkedin },
  pinterest: { nome: 'Pinterest', ...REDE, bitrate: '12M', normalizar: VOLUMES.pinterest },
  x: { nome: 'X (Twitter)', ...REDE, bitrate: '10M', normalizar: VOLUMES.x },
  whatsapp: { nome: 'WhatsApp Status', ...REDE, bitrate: '8M', normalizar: VOLUMES.whatsapp },
  kwai: { nome: 'Kwai', ...REDE, bitrate: '12M', normalizar: VOLUMES.kwai },
  snapchat: { nome: 'Snapchat Spotlight', ...REDE, bitrate: '12M', normalizar: VOLUMES.snapchat },
} satisfies Record<string, Destino>;

export type IdDeDestino = keyof typeof LUGARES;
export const DESTINOS: Readonly<Record<IdDeDestino, Destino>> = LUGARES;

export function presetDe(destino: unknown): Destino | null {
  const achado = Object.entries(DESTINOS).find(([id]) => id === destino);
  return achado ? achado[1] : null;
}
