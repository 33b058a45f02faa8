// How well two colours stand apart, by the formulas of WCAG 2.

export type Rgb = readonly [r: number, g: number, b: number];

/** From 0, black, to 1, white. */
export function luminancia([r, g, b]: Rgb): number {
  return 0.2126 * linear(r) + 0.7152 * linear(g) + 0.0722 * linear(b);
}

/** From 1, the same luminance, to 21, black on white. */
export function razao(l1: number, l2: number): number {
  return (Math.max(l1, l2) + 0.05) / (Math.min(l1, l2) + 0.05);
}

/** White for what is no colour of six digits. */
export function hexRgb(h: string): Rgb {
  const [, r, g, b] = /^#?([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(h) ?? [];
  const canal = (par = 'ff'): number => Number.parseInt(par, 16);
  return [canal(r), canal(g), canal(b)];
}

function linear(canal: number): number {
  const c = canal / 255;
  return c <= 0.03928 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4;
}
