// How the camera moves over a clip whose picture already has the output's size.

import { andado, forcaDoMovimento, PERCURSOS, type Sentido } from '../../../../comum/camera.ts';
import type { Clipe } from '../../../../comum/projeto/tipos.ts';
import { curto, decimais, finito, par } from '../../programas/grafo.ts';
import { cadeia as cadeiaDeChaves } from '../transformar.ts';
import { campo } from './campo.ts';
import type { ContextoDeQuadro } from './geometria.ts';

/** The filters that move the camera, and where the chain comes to the project's frame rate. */
export type Camera = {
  /** On the source's stream, before it is framed. */
  antes: string[];
  /** On the framed picture. */
  filtros: string[];
  /** At the end of the chain. */
  depois: string[];
};

/**
 * The clip's keyframes or, when they don't move the picture, its ready move. `cedo` sets the rate ahead
 * of everything: `overlay` and `blend` announce their end at the start of their last frame, and a rate
 * filter after them would drop it.
 */
export function camera(clipe: Clipe, ctx: ContextoDeQuadro, cedo = false): Camera {
  const { L, A, fps, duracaoFinal: duracao } = ctx;
  const taxa = [`fps=${fps}`];
  const filtro =
    cadeiaDeChaves(clipe.chaves, { L, A, fps, duracao })?.filtro ??
    movimento(clipe, L, A, duracao * fps, fps);
  if (cedo) return { antes: taxa, filtros: filtro ? [filtro] : [], depois: [] };
  if (!filtro) return { antes: [], filtros: [], depois: taxa };
  // A zoompan writes one frame for each that it reads, so it must be given exactly the project's. A
  // second conversion after it would re-time them and upset the next transition.
  return { antes: [], filtros: [...taxa, filtro], depois: filtro.includes('zoompan') ? [] : taxa };
}

/** The filter text of the clip's move over `quadros` frames, or null when the camera stands still. */
export function movimento(
  clipe: Pick<Clipe, 'movimento' | 'movimentoForca' | '_parteDoMovimento'>,
  largura: number,
  altura: number,
  quadros: number,
  fps: number,
): string | null {
  const id = clipe.movimento;
  if (!id || id === 'nenhum') return null;
  const forca = forcaDoMovimento(campo(clipe, 'movimentoForca'));
  // Those of the whole move, by which the pieces of a divided clip move pixel by pixel as it did.
  const [de, ate] = [andado(clipe, 0), andado(clipe, 1)];
  const total = finito(Math.max(2, Math.round(quadros / (ate - de))), '_parteDoMovimento');
  const antes = Math.round(de * total);
  const parte = (n: string): string => `${antes ? `(${n}+${antes})` : n}/${total}`;
  const ganho = decimais(forca - 1, 4);
  const zoom = (z: string): string =>
    `zoompan=z='${z}':x='iw/2-(iw/zoom/2)':y='ih/2-(ih/zoom/2)':d=1:s=${largura}x${altura}:fps=${fps}`;
  const percurso = PERCURSOS.get(id) ?? {};
  if (percurso.zoom === 1) return zoom(`1+(${ganho})*${parte('on')}`);
  if (percurso.zoom === -1) return zoom(`${curto(forca)}-(${ganho})*${parte('on')}`);

  const [x, y] = [varrer('(iw-ow)', percurso.x, parte('n')), varrer('(ih-oh)', percurso.y, parte('n'))];
  const ampliado = `scale=${par(largura * forca)}:${par(altura * forca)}:flags=bicubic`;
  return `${ampliado},crop=${largura}:${altura}:x=${x}:y=${y}`;
}

/** Where the crop stands along one axis, on which the enlarged frame has `sobra` pixels to spare. */
function varrer(sobra: string, sentido: Sentido | undefined, parte: string): string {
  if (!sentido) return `${sobra}/2`;
  return sentido === 1 ? `'${sobra}*${parte}'` : `'${sobra}*(1-${parte})'`;
}
