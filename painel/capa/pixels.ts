// The adjustment of a cover's picture, pixel by pixel.

/** Brightness, contrast and saturation, 1 for none, in place on RGBA data. Nothing is clamped between the steps. */
export function ajustarPixels({ data }: Pick<ImageData, 'data'>, b: number, c: number, s: number): void {
  for (let i = 0; i < data.length; i += 4) {
    const r = (data[i]! * b - 128) * c + 128;
    const g = (data[i + 1]! * b - 128) * c + 128;
    const a = (data[i + 2]! * b - 128) * c + 128;
    const cinza = 0.299 * r + 0.587 * g + 0.114 * a;
    data[i] = cinza + (r - cinza) * s;
    data[i + 1] = cinza + (g - cinza) * s;
    data[i + 2] = cinza + (a - cinza) * s;
  }
}
