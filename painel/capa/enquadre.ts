// How the film shows the picture of a cover: of which clip it is, where that clip's camera stands, and where a face lies
// once the picture is turned.

import { vistaEm } from '../../comum/camera.ts';
import { ativa } from '../../comum/chaves.ts';
import { tempoNaTimeline } from '../../comum/clipes.ts';
import { limitar } from '../../comum/numeros.ts';
import { type Clipe, duracaoNaTimeline, fimNoArquivo, type Projeto } from '../../comum/projeto.ts';
import { ladosNoQuadro } from '../../comum/quadro-das-chaves.ts';
import type { Tamanho } from './compor.ts';
import type { Rosto } from './zonas.ts';

/** As the studio's sliders and drags have it: `dx` 1 shows the left edge, and −1 the right one. */
export type Enquadre = { zoom: number; dx: number; dy: number };

/** A moment of a clip's file, and the picture there as the clip turns, mirrors and stretches it. */
type Quadro = {
  clipe: Clipe | undefined;
  t: number;
  img: { naturalWidth: number; naturalHeight: number } | null;
};

const NO_MEIO: Enquadre = { zoom: 1, dx: 0, dy: 0 };

/** Undefined for a moment that the film leaves out. */
export function clipeDoQuadro(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  video: string,
  t: number,
): Clipe | undefined {
  return trilhas
    .flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []))
    .find((um) => um.caminho === video && um.entrada <= t && t <= fimNoArquivo(um));
}

/** The piece that the film shows; the middle where no keyframes have chosen one. */
export function enquadreDoFilme(
  { encaixe }: Pick<Projeto, 'encaixe'>,
  { clipe: original, t, img }: Quadro,
  capa: Tamanho,
): Enquadre {
  if (!img || !original || !ativa(original.chaves)) return NO_MEIO;
  // The picture has its turn and its stretch already.
  const clipe = { ...original, girar: 0, esticarX: 1, esticarY: 1 };
  const imagem = { largura: img.naturalWidth, altura: img.naturalHeight };
  const moldura = { proporcao: capa.largura / capa.altura, encaixe, imagem };
  const noFilme = ladosNoQuadro(clipe, moldura);
  const naCapa = ladosNoQuadro(clipe, { ...moldura, encaixe: 'cortar' });
  if (!noFilme || !naCapa) return NO_MEIO;
  const visto = vistaEm(clipe, tempoNaTimeline(clipe, t) - clipe.inicio, moldura, duracaoNaTimeline(clipe));
  // A cover is always filled.
  const zoom = Math.max(1, visto.escala * Math.min(noFilme.x, noFilme.y));
  const desvio = (lugar: number, lado: 'x' | 'y'): number => {
    const sobra = zoom * naCapa[lado] - 1;
    const doMeio = lugar / (visto.escala * noFilme[lado]);
    return sobra > 0 ? limitar((-2 * doMeio * (sobra + 1)) / sobra, -1, 1) : 0;
  };
  return { zoom, dx: desvio(visto.x, 'x'), dy: desvio(visto.y, 'y') };
}

/** A face that was measured in the clip's file. */
export function rostoNoFilme(rosto: Rosto | null, clipe: Clipe | undefined): Rosto | null {
  if (!rosto || !clipe) return rosto;
  const { cx, cy, w, h } = clipe.espelhar ? { ...rosto, cx: 1 - rosto.cx } : rosto;
  if (clipe.girar === 90) return { cx: 1 - cy, cy: cx, w: h, h: w };
  if (clipe.girar === 180) return { cx: 1 - cx, cy: 1 - cy, w, h };
  if (clipe.girar === 270) return { cx: cy, cy: 1 - cx, w: h, h: w };
  return { cx, cy, w, h };
}
