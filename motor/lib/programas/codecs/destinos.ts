// Where an export goes. Every network re-encodes what it receives: a destination delivers the file
// that survives that, above the platform's own bitrate but below what triggers harsh recompression.

import { chave } from '../../../../comum/a-traduzir.ts';
import { CODECS_DE_REDE } from '../../../../comum/saida-do-filme.ts';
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
  /**
   * Null where the destination doesn't choose the sound, as in "maxima".
   */
  audio: IdDeAudio | null;
};

/**
 * Shared by every destination except "maxima", so a change here reaches all the networks at once.
 */
const REDE = {
  codec: CODECS_DE_REDE.codec,
  audio: CODECS_DE_REDE.codecAudio,
} satisfies Partial<Destino>;

/**
 * "maxima" leaves codec, bitrate and sound open, yet its loudness comes from the shared table like
 * the others'. The check with satisfies keeps the literal keys, from which the type of the ids is
 * derived: a new entry extends that type by itself.
 */
const LUGARES = {
  maxima: {
    nome: chave('Máxima qualidade'),
    codec: null,
    bitrate: null,
    normalizar: VOLUMES.maxima,
    audio: null,
  },
  instagram: { nome: chave('Instagram / Reels'), ...REDE, bitrate: '12M', normalizar: VOLUMES.instagram },
  tiktok: { nome: chave('TikTok'), ...REDE, bitrate: '12M', normalizar: VOLUMES.tiktok },
  shorts: { nome: chave('YouTube Shorts'), ...REDE, bitrate: '14M', normalizar: VOLUMES.shorts },
  youtube: { nome: chave('YouTube'), ...REDE, bitrate: '18M', normalizar: VOLUMES.youtube },
  facebook: { nome: chave('Facebook / Reels'), ...REDE, bitrate: '12M', normalizar: VOLUMES.facebook },
  threads: { nome: chave('Threads'), ...REDE, bitrate: '12M', normalizar: VOLUMES.threads },
  linkedin: { nome: chave('LinkedIn'), ...REDE, bitrate: '10M', normalizar: VOLUMES.linkedin },
  pinterest: { nome: chave('Pinterest'), ...REDE, bitrate: '12M', normalizar: VOLUMES.pinterest },
  x: { nome: chave('X (Twitter)'), ...REDE, bitrate: '10M', normalizar: VOLUMES.x },
  whatsapp: { nome: chave('WhatsApp Status'), ...REDE, bitrate: '8M', normalizar: VOLUMES.whatsapp },
  kwai: { nome: chave('Kwai'), ...REDE, bitrate: '12M', normalizar: VOLUMES.kwai },
  snapchat: { nome: chave('Snapchat Spotlight'), ...REDE, bitrate: '12M', normalizar: VOLUMES.snapchat },
} satisfies Record<string, Destino>;

export type IdDeDestino = keyof typeof LUGARES;
/**
 * Seen from outside, each entry has the general type, so callers must reckon with null in codec,
 * bitrate, loudness and sound.
 */
export const DESTINOS: Readonly<Record<IdDeDestino, Destino>> = LUGARES;

/**
 * Takes any value, because it compares strictly with the table's own keys: "kwai" gives its
 * preset, while "Kwai", undefined or "constructor" give null. The result is the shared entry
 * itself, not a copy.
 */
export function presetDe(destino: unknown): Destino | null {
  const achado = Object.entries(DESTINOS).find(([id]) => id === destino);
  return achado ? achado[1] : null;
}
