// What the scopes work out from a sample. The traces are added up in buffers: a drawing call for each of
// 100,000 dots takes ten times as long.

/** RGBA bytes, row by row, with their width and height. What lies beside the picture is see-through, and not counted. */
export type Pixels = { dados: Uint8ClampedArray<ArrayBuffer>; l: number; a: number };

/** A byte of the pixel (red, green, blue), or the luma of all three. */
export type Canal = 0 | 1 | 2 | 'luma';

export type ModoDeOnda = 'luma' | 'parade';

export const RGB = [0, 1, 2] as const;

/** The vectorscope's dot: a square of this side, in pixels, that adds this light. */
const PONTO = { lado: 1.6, opacidade: 0.14, cor: [64, 224, 208] } as const;

/**
 * For each channel, the height of its 256 levels from 0 to 1. All share one peak, so that a dominant channel
 * shows as one. Crushed black and clipped white stay out of the peak: they would flatten everything else.
 */
export function alturasDosNiveis(amostra: Pixels, canais: readonly Canal[]): number[][] {
  const contagens = canais.map((canal) => contarNiveis(amostra, canal));
  const pico = Math.max(1, ...contagens.map((contagem) => Math.max(...contagem.subarray(1, 255))));
  return contagens.map((contagem) => Array.from(contagem, (quantos) => Math.min(1, quantos / pico)));
}

/** The waveform as `L`×`A` pixels, transparent where it has no trace. A parade gives each channel a third. */
export function tracoDaOnda({ dados, l, a }: Pixels, L: number, A: number, modo: ModoDeOnda): Pixels {
  const traco = new Uint8ClampedArray(L * A * 4);
  const ganho = Math.max(14, Math.round(2600 / a));
  const terco = Math.floor(L / 3) - 1;
  for (const canal of modo === 'luma' ? (['luma'] as const) : RGB) {
    const colunas = Uint16Array.from({ length: l }, (_, x) => {
      const lugar = canal === 'luma' ? x / l : (Math.round((x / l) * terco) / terco + canal) / 3;
      return Math.round(lugar * (L - 1));
    });
    const [primeiro, ultimo] = canal === 'luma' ? [0, 2] : [canal, canal];
    for (let i = 0; i < l * a; i++) {
      if (!daImagem(dados, i * 4)) continue;
      const linha = Math.round((1 - nivelEm(dados, i * 4, canal) / 255) * (A - 1));
      const pixel = (linha * L + colunas[i % l]!) * 4;
      for (let byte = primeiro; byte <= ultimo; byte++) traco[pixel + byte]! += ganho;
      traco[pixel + 3] = 255;
    }
  }
  return { dados: traco, l: L, a: A };
}

/** Where a colour lies on the vectorscope, in radii from the centre: Cb to the right, Cr upward. */
export function croma(r: number, g: number, b: number): { cb: number; cr: number } {
  const y = luma(r, g, b);
  return { cb: ((b - y) * 0.5389) / 128, cr: ((r - y) * 0.635) / 128 };
}

/** Leaves room for the targets, which lie partly outside the circle. */
export function raioDoVetor(L: number, A: number): number {
  return Math.min(L, A) / 2 - 10;
}

/** The light that the vectorscope's dots add, as `L`×`A` pixels on black. */
export function tracoDoVetor({ dados }: Pixels, L: number, A: number): Pixels {
  const raio = raioDoVetor(L, A);
  const cobertura = new Float32Array(L * A);
  for (let i = 0; i < dados.length; i += 4) {
    if (!daImagem(dados, i)) continue;
    const { cb, cr } = croma(dados[i]!, dados[i + 1]!, dados[i + 2]!);
    const x = L / 2 + cb * raio - PONTO.lado / 2;
    const y = A / 2 - cr * raio - PONTO.lado / 2;
    for (let linha = Math.floor(y); linha < y + PONTO.lado; linha++) {
      const altura = parteCoberta(linha, y);
      for (let coluna = Math.floor(x); coluna < x + PONTO.lado; coluna++)
        cobertura[linha * L + coluna]! += altura * parteCoberta(coluna, x);
    }
  }
  const traco = new Uint8ClampedArray(L * A * 4);
  for (let i = 0; i < cobertura.length; i++) {
    if (!cobertura[i]) continue;
    for (const canal of RGB) traco[i * 4 + canal] = cobertura[i]! * PONTO.opacidade * PONTO.cor[canal];
    traco[i * 4 + 3] = 255;
  }
  return { dados: traco, l: L, a: A };
}

function contarNiveis({ dados }: Pixels, canal: Canal): Uint32Array {
  const contagem = new Uint32Array(256);
  for (let i = 0; i < dados.length; i += 4)
    if (daImagem(dados, i)) contagem[Math.round(nivelEm(dados, i, canal))]!++;
  return contagem;
}

/** Beside the picture a vignette leaves see-through black. A cut-out's matte is rarely all white. */
function daImagem(dados: Uint8ClampedArray, i: number): boolean {
  return dados[i + 3]! >= 250;
}

function nivelEm(dados: Uint8ClampedArray, i: number, canal: Canal): number {
  return canal === 'luma' ? luma(dados[i]!, dados[i + 1]!, dados[i + 2]!) : dados[i + canal]!;
}

/** Rec.709, as in the shader and in FFmpeg's own waveform. */
function luma(r: number, g: number, b: number): number {
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

/** How much of a pixel's side lies under a dot that begins at `inicio`. */
function parteCoberta(pixel: number, inicio: number): number {
  return Math.min(pixel + 1, inicio + PONTO.lado) - Math.max(pixel, inicio);
}
