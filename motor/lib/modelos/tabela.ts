// The speech models that the program knows, and where they are published.

import { chave } from '../../../comum/a-traduzir.ts';

export type ModeloDeFala = {
  arquivo: string;
  /** Millions of bytes. */
  mb: number;
  nota: string;
  /** Of the published file. */
  sha256?: string;
};

/** From the fastest to the most precise. */
export const MODELOS = {
  base: {
    arquivo: 'ggml-base.bin',
    mb: 142,
    nota: chave('rápido, bom para fala limpa'),
    sha256: '60ed5bc3dd14eea856493d334349b405782ddcaf0028d4b5df4088345fba2efe',
  },
  small: {
    arquivo: 'ggml-small.bin',
    mb: 466,
    nota: chave('mais preciso, ~3× mais lento'),
    sha256: '1be3a9b2063867b937e64e2ec7483364a79917e157fa98c5d94b5c1fffea987b',
  },
  medium: { arquivo: 'ggml-medium.bin', mb: 1500, nota: chave('só quando o small errar') },
} as const satisfies Record<string, ModeloDeFala>;

export type IdDeModelo = keyof typeof MODELOS;

export const IDS = Object.keys(MODELOS) as IdDeModelo[];

export function ehModelo(id: unknown): id is IdDeModelo {
  return typeof id === 'string' && Object.hasOwn(MODELOS, id);
}

/** Never falls back to another one: a reading would be kept under a model that didn't make it. */
export function exigirId(id: unknown): IdDeModelo {
  if (ehModelo(id)) return id;
  const pedido = typeof id === 'string' ? id : JSON.stringify(id);
  throw new Error(`modelo de transcrição desconhecido: "${pedido}" — os modelos são ${IDS.join(' · ')}`);
}

/** Publishes whisper.cpp's model files under their names. */
export const FONTE = 'https://huggingface.co/ggerganov/whisper.cpp/resolve/main';

/** A server on this machine may stand in for it, so that downloads can be tried without the network. */
export function fonte(): string {
  const deTeste = process.env.QB_MODELOS_TESTE ?? '';
  return /^http:\/\/127\.0\.0\.1:\d+$/.test(deTeste) ? deTeste : FONTE;
}

export const enderecoDe = (id: IdDeModelo): string => `${fonte()}/${MODELOS[id].arquivo}`;
