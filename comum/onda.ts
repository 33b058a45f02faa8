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

/** Seconds. In each there is a syllable, unless who speaks makes a pause. */
const PASSO = 0.5;
/** The share of a loud syllable's peak below which a microphone hears the other person. */
const DO_OUTRO = 0.4;
/** People who take turns speak at once so much less often than by chance. Two parts of a narration with long pauses come near 0.6. */
const MENOS_QUE_POR_ACASO = 0.4;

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

/** The highest peak between the two moments, from 0 to 255. */
export function picoEntre({ duracao, niveis }: Colunas, de: number, ate: number): number {
  const porSegundo = niveis.length / 3 / duracao;
  let pico = 0;
  for (let i = Math.floor(de * porSegundo); i < ate * porSegundo; i++)
    pico = Math.max(pico, niveis[3 * i] ?? 0, niveis[3 * i + 1] ?? 0);
  return pico;
}

/** Whether one voice is quiet while the other one speaks, if both files are played from their start. */
export function revezam(uma: Colunas, outra: Colunas): boolean {
  const passos = Math.floor(Math.min(uma.duracao, outra.duracao) / PASSO);
  const [fala, responde] = [uma, outra].map((onda) => {
    const picos = Array.from({ length: passos }, (_, i) => picoEntre(onda, i * PASSO, (i + 1) * PASSO));
    const alto = picos.toSorted((a, b) => a - b)[Math.floor(0.9 * passos)] ?? 0;
    return picos.map((pico) => pico > DO_OUTRO * alto);
  });
  const quantas = (soam: readonly boolean[]): number => soam.filter(Boolean).length;
  const juntas = quantas(fala!.map((soa, i) => soa && responde![i]!));
  const porAcaso = (quantas(fala!) * quantas(responde!)) / passos;
  return juntas < MENOS_QUE_POR_ACASO * porAcaso;
}
