// A file's waveform as the engine writes it: how loud each small share of the file is, and what the whole is made of.

/** Noise has no pitch, a voice has one that glides, and music holds its notes. A 'melodia' holds few: a flute, or soft music under a voice. */
export const TIMBRES = ['ruído', 'voz', 'melodia', 'música'] as const;

export type Timbre = (typeof TIMBRES)[number];

export type Colunas = {
  /** Seconds of the file that the columns share evenly. */
  duracao: number;
  /** Three bytes a column: highest peak, lowest peak, RMS, each from 0 to 255. */
  niveis: Uint8Array;
  timbre: Timbre;
};

const ASSINATURA = 'QBE1';
const CABECALHO = 12;

/** Null for anything but a whole envelope: an error text must never be taken for sound. */
export function lerColunas(bytes: ArrayBuffer): Colunas | null {
  if (bytes.byteLength < CABECALHO) return null;
  if (String.fromCharCode(...new Uint8Array(bytes, 0, 4)) !== ASSINATURA) return null;
  const cabecalho = new DataView(bytes);
  const n = cabecalho.getUint32(4, true);
  const fim = CABECALHO + 3 * n;
  const timbre = bytes.byteLength > fim ? TIMBRES[cabecalho.getUint8(fim)] : undefined;
  if (!timbre) return null;
  return {
    duracao: cabecalho.getFloat32(8, true),
    niveis: new Uint8Array(bytes, CABECALHO, 3 * n),
    timbre,
  };
}
