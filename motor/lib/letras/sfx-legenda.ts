// The caption effects as FFmpeg expressions: an effect moves an image that is there anyway, so it costs
// no drawing.

import { type Efeito, efeito } from '../../../comum/legendas.ts';
import { curto, decimais, par } from '../programas/grafo.ts';

export { SFX } from '../../../comum/legendas.ts';

/**
 * How far the turning effects turn, in degrees, for the margin around their images. A new one needs its
 * row here, or its corners are cut.
 */
export const GRAUS_MAX: ReadonlyMap<string, number> = new Map([
  ['balanco', 9],
  ['pendulo', 13],
]);

export type Repouso = {
  /** Where the image rests: numbers or expressions. */
  px: number | string;
  py: number | string;
  /** Size of the image that moves. */
  CL: number;
  CA: number;
  /** Height of the frame. */
  A?: number;
  /** When the word starts on the timeline. */
  de: number;
};

export type Expressoes = {
  /** For the overlay, which runs on the timeline's clock. */
  x: string;
  y: string;
  /** Degrees and factor for the image's own filters, whose clock starts with the word; null for none. */
  giro: string | null;
  zoom: string | null;
};

/** One effect for one word; at rest for `nenhum` and for an unknown id. */
export const expressoes = (id: string, repouso: Repouso): Expressoes => moverDe(efeito(id), repouso);

/** The same for any movement, such as an entrance. */
export function moverDe(
  movimento: Omit<Efeito, 'nome' | 'dica'> | null,
  { px, py, CL, CA, A = 0, de }: Repouso,
): Expressoes {
  // An overlay works out its place also long before the word, where a damped swing grows without end.
  const noPalco = { U: `max(0,(t-${decimais(de, 3)}))`, W: curto(CL), H: curto(CA), A: curto(A) };
  const mover = (repouso: number | string, texto: string | undefined): string =>
    texto ? `${repouso}+(${escrever(texto, noPalco)})` : `${repouso}`;
  return {
    x: mover(px, movimento?.dx),
    y: mover(py, movimento?.dy),
    giro: movimento?.giro ? escrever(movimento.giro, { U: 't' }) : null,
    zoom: movimento?.zoom ? escrever(movimento.zoom, { U: 't' }) : null,
  };
}

/** A shared formula as FFmpeg is to read it. */
export const escrever = (texto: string, simbolos: Readonly<Record<string, string>>): string =>
  texto.replace(/\b[A-Z]\b/g, (nome) => simbolos[nome] ?? nome);

/**
 * The size that an image needs so that turning by up to `graus` cuts none of its corners. Each side by
 * itself: a caption is wide and low, and every pixel more is composed on every frame.
 */
export function tamanhoComFolga(graus: number, CL: number, CA: number): { L: number; A: number } {
  const angulo = (graus * Math.PI) / 180;
  const [c, s] = [Math.cos(angulo), Math.sin(angulo)];
  return {
    L: Math.max(CL, par((c * CL + s * CA) * 1.02)),
    A: Math.max(CA, par((s * CL + c * CA) * 1.02)),
  };
}
