// The timeline's fixed sizes and limits, and the canvas that they apply to.

/** The canvas once it is bound, and its size in layout pixels, in which every coordinate is told. */
export const TELA: {
  canvas: HTMLCanvasElement | null;
  pincel: CanvasRenderingContext2D | null;
  largura: number;
  altura: number;
} = { canvas: null, pincel: null, largura: 0, altura: 0 };

/** The overview strip, along the bottom edge and over the rows. */
export const ALTURA_VISAO = 18;

/** A track's own height, before the vertical zoom. */
export const ALTURA_MIN = 30;
export const ALTURA_MAX = 700;

export const ZOOM_V_MIN = 0.4;
export const ZOOM_V_MAX = 4;

/** Pixels a second. */
export const ESCALA_MIN = 0.5;
export const ESCALA_MAX = 600;
/** Where the zoom bar begins; wheel and keys go further out. */
export const ESCALA_MIN_DA_BARRA = 3;
