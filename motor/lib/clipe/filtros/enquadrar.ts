// Fits a picture of any shape into the output frame.

import { par } from '../../programas/grafo.ts';

/**
 * The graph lines from label `entrada` to label `saidaRotulo`. `sufixoFiltros` is empty or begins with a
 * comma, and runs on the framed picture.
 */
export function enquadrar(
  encaixe: string,
  L: number,
  A: number,
  entrada: string,
  saidaRotulo: string,
  sufixoFiltros = '',
): string[] {
  const fim = `${sufixoFiltros}[${saidaRotulo}]`;
  if (encaixe === 'cortar' || encaixe === 'seguir') {
    const cheia = `scale=${L}:${A}:flags=lanczos:force_original_aspect_ratio=increase`;
    return [`[${entrada}]${cheia},crop=${L}:${A}${fim}`];
  }
  const inteira = `scale=${L}:${A}:flags=lanczos:force_original_aspect_ratio=decrease`;
  if (encaixe === SEM_BARRAS) return [`[${entrada}]${inteira}:force_divisible_by=2${fim}`];
  if (encaixe === VAZIO) return [`[${entrada}]${inteira},${nada(L, A)}${fim}`];
  if (!comFundo(encaixe)) return [`[${entrada}]${inteira},${barras(L, A)}${fim}`];

  // The fill is blurred at a quarter of the size: the eye can't tell, and it costs a sixteenth.
  const [bl, ba] = [par(L / 4), par(A / 4)];
  const sigma = Math.max(4, Math.round(Math.max(bl, ba) / 60));
  const fundo = [
    `scale=${bl}:${ba}:flags=fast_bilinear:force_original_aspect_ratio=increase,crop=${bl}:${ba}`,
    `gblur=sigma=${sigma},eq=brightness=-0.06,scale=${L}:${A}:flags=bilinear`,
  ];
  return [
    `[${entrada}]split=2[bg_${saidaRotulo}][fr_${saidaRotulo}]`,
    `[bg_${saidaRotulo}]${fundo.join(',')}[bgb_${saidaRotulo}]`,
    `[fr_${saidaRotulo}]${inteira}[frt_${saidaRotulo}]`,
    `[bgb_${saidaRotulo}][frt_${saidaRotulo}]overlay=(W-w)/2:(H-h)/2${fim}`,
  ];
}

/**
 * A mode of the graph alone: like `barras`, but whoever asks for it draws the bars afterwards. Until then the
 * sides are even, which some filters demand.
 */
export const SEM_BARRAS = 'sem barras';

/** Another one: nothing around a picture that lets through what lies behind it, such as a logo. */
export const VAZIO = 'vazio';

/** Black around a picture that is smaller than the frame. */
export const barras = (L: number, A: number): string => `pad=${L}:${A}:(ow-iw)/2:(oh-ih)/2:black`;

/** Nothing around it, or black where the picture has no alpha plane. */
export const nada = (L: number, A: number): string => `${barras(L, A)}@0`;

/** Whether this mode lays the picture over a blurred copy of itself; unknown modes do. */
export function comFundo(encaixe: string): boolean {
  return !['cortar', 'seguir', 'barras', SEM_BARRAS, VAZIO].includes(encaixe);
}
