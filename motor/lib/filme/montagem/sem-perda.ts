/** Texts in quotes and escaped characters, or an overlay with its options. Of brackets only round ones. */
const PEDACO = /'[^']*'|\\.|(?<=^|(?<!\\)[\],;])overlay=(?:'[^']*'|\\.|\([^)]*\)|[^'\\(,;[])*/g;

/**
 * The lines with a pixel format for every overlay that names none: by itself the filter works in 4:2:0,
 * and would halve the colours of a finer graph. It goes by what is laid over the film, which therefore
 * must not come in RGB.
 */
export function overlaysSemPerda(partes: readonly string[]): string[] {
  return partes.map((parte) =>
    parte.replace(PEDACO, (achado) =>
      achado.startsWith('overlay=') && !/\bformat=/.test(achado) ? `${achado}:format=auto` : achado,
    ),
  );
}

/** The lines of a graph that works in the format `pix`. */
export function paraFormato(partes: string[], pix: string): string[] {
  return /^yuva?420p$/.test(pix) ? partes : overlaysSemPerda(partes);
}
