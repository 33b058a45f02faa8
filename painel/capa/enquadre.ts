// Where a cover's picture stands until somebody moves it: it shows the piece that the film shows.

import { vistaEm } from '../../comum/camera.ts';
import { ativa } from '../../comum/chaves.ts';
import { tempoNaTimeline } from '../../comum/clipes.ts';
import { limitar } from '../../comum/numeros.ts';
import { duracaoNaTimeline, fimNoArquivo, type Projeto } from '../../comum/projeto.ts';
import { ladosNoQuadro } from '../../comum/quadro-das-chaves.ts';
import type { Tamanho } from './compor.ts';

/** As the studio's sliders and drags have it: `dx` 1 shows the left edge, and −1 the right one. */
export type Enquadre = { zoom: number; dx: number; dy: number };

/** A moment of a film, and the picture there. */
type Quadro = { video: string; t: number; img: { naturalWidth: number; naturalHeight: number } | null };

const NO_MEIO: Enquadre = { zoom: 1, dx: 0, dy: 0 };

/** The middle where no keyframes have chosen a piece, and for a turned clip, whose frame the cover shows unturned. */
export function enquadreDoFilme(
  { trilhas, encaixe }: Pick<Projeto, 'trilhas' | 'encaixe'>,
  { video, t, img }: Quadro,
  capa: Tamanho,
): Enquadre {
  const clipe = trilhas
    .flatMap(({ clipes }) => clipes)
    .find((um) => um.caminho === video && um.entrada <= t && t <= fimNoArquivo(um));
  if (!img || !clipe || clipe.girar || !ativa(clipe.chaves)) return NO_MEIO;
  const imagem = { largura: img.naturalWidth, altura: img.naturalHeight };
  const moldura = { proporcao: capa.largura / capa.altura, encaixe, imagem };
  const noFilme = ladosNoQuadro(clipe, moldura);
  const naCapa = ladosNoQuadro({ ...clipe, esticarX: 1, esticarY: 1 }, { ...moldura, encaixe: 'cortar' });
  if (!noFilme || !naCapa) return NO_MEIO;
  const visto = vistaEm(clipe, tempoNaTimeline(clipe, t) - clipe.inicio, moldura, duracaoNaTimeline(clipe));
  // A cover is always filled.
  const zoom = Math.max(1, visto.escala * Math.min(noFilme.x, noFilme.y));
  const desvio = (lugar: number, lado: 'x' | 'y'): number => {
    const sobra = zoom * naCapa[lado] - 1;
    const doMeio = lugar / (visto.escala * noFilme[lado]);
    return sobra > 0 ? limitar((-2 * doMeio * (sobra + 1)) / sobra, -1, 1) : 0;
  };
  return { zoom, dx: desvio(clipe.espelhar ? -visto.x : visto.x, 'x'), dy: desvio(visto.y, 'y') };
}
