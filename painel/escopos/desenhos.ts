// Draws each scope from a sample, with its graticule, onto a surface of `L`×`A` that holds the background.

import {
  circulo,
  estampar,
  GRADE,
  grade,
  type Lugar,
  linha,
  REFERENCIA,
  relevo,
  somando,
  type Tinta,
  type Traco,
} from './pincel.ts';
import {
  alturasDosNiveis,
  croma,
  type ModoDeOnda,
  type Pixels,
  RGB,
  raioDoVetor,
  tracoDaOnda,
  tracoDoVetor,
} from './sinal.ts';

const CORES_DO_HISTOGRAMA = [
  'rgb(255 60 60 / 0.62)',
  'rgb(60 230 90 / 0.62)',
  'rgb(70 110 255 / 0.62)',
] as const;

/** The colour bars. */
const ALVOS: Record<string, [r: number, g: number, b: number]> = {
  R: [255, 0, 0],
  G: [0, 255, 0],
  B: [0, 0, 255],
  Cy: [0, 255, 255],
  Mg: [255, 0, 255],
  Yl: [255, 255, 0],
};
const ALVO: Traco = { cor: 'rgb(255 255 255 / 0.55)' };

/** Every skin tone lies at this angle from the Cb axis. */
const ANGULO_DA_PELE = (123 * Math.PI) / 180;
const PELE: Traco = { cor: 'rgb(255 190 150 / 0.6)', tracejado: [5, 4] };

export function histograma(amostra: Pixels, tinta: Tinta, L: number, A: number): void {
  const superficie = { tinta, L, A };
  const alturas = alturasDosNiveis(amostra, RGB);
  grade(superficie);
  somando(tinta, () => {
    for (const canal of RGB) relevo(superficie, alturas[canal]!, A - 2, CORES_DO_HISTOGRAMA[canal]);
  });
}

export function formaOnda(amostra: Pixels, tinta: Tinta, L: number, A: number, modo: ModoDeOnda): void {
  const superficie = { tinta, L, A };
  // More columns than the sample has would leave empty ones, which show as stripes across the trace.
  const colunas = modo === 'luma' ? Math.min(L, amostra.l) : L;
  somando(tinta, () => estampar(superficie, tracoDaOnda(amostra, colunas, A, modo)));
  grade(superficie);
  // The legal range: a trace on these lines is white or black that is lost.
  for (const y of [0.5, A - 0.5]) linha(tinta, REFERENCIA, [0, y], [L, y]);
}

export function vetorscopio(amostra: Pixels, tinta: Tinta, L: number, A: number): void {
  const raio = raioDoVetor(L, A);
  const em = (cb: number, cr: number): Lugar => [L / 2 + cb * raio, A / 2 - cr * raio];
  for (const parte of [0.25, 0.5, 0.75, 1]) circulo(tinta, GRADE, em(0, 0), parte * raio);
  linha(tinta, GRADE, em(-1, 0), em(1, 0));
  linha(tinta, GRADE, em(0, -1), em(0, 1));
  linha(tinta, PELE, em(0, 0), em(Math.cos(ANGULO_DA_PELE), Math.sin(ANGULO_DA_PELE)));
  for (const [nome, cor] of Object.entries(ALVOS)) {
    const { cb, cr } = croma(...cor);
    alvo(tinta, nome, em(cb, cr));
  }
  somando(tinta, () => estampar({ tinta, L, A }, tracoDoVetor(amostra, L, A)));
}

function alvo(tinta: Tinta, nome: string, [x, y]: Lugar): void {
  linha(tinta, ALVO, [x - 5, y - 5], [x + 5, y - 5], [x + 5, y + 5], [x - 5, y + 5], [x - 5, y - 5]);
  tinta.fillStyle = ALVO.cor;
  tinta.font = '11px "Inter Variable", system-ui, sans-serif';
  tinta.textBaseline = 'middle';
  tinta.fillText(nome, x + 13, y);
}
