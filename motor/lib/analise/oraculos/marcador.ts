// Finds the marker of calibration material, a white flash with a beep, to the millisecond.

import { arredondar } from '../../../../comum/numeros.ts';
import { brilho, lerVideoCinza } from './cinza.ts';
import { AMOSTRAS_POR_MS, lerAudioMono } from './medir.ts';

/** `flash` and `bipe` in seconds; `ms` is positive when the beep comes after the flash. */
export type Par = { flash: number; bipe: number; ms: number };

/** `orfaos` are the seconds of the flashes that have no beep. */
export type LeituraDoMarcador = { pares: Par[]; orfaos: number[]; flashes: number; bipes: number };

/** Levels between the darkest frame and the brightest. */
const MENOR_FLASH = 60;
/** Of full scale. */
const MENOR_BIPE = 0.02;
const SEPARACAO_MS = 300;
const ALCANCE_MS = 500;

/** Null for a file without a marker. `inicioDaImagem` is the millisecond of the first frame. */
export async function sincroniaPorMarcador(
  arquivo: string,
  inicioDaImagem: number,
  limite: number,
): Promise<LeituraDoMarcador | null> {
  const flashes = flashesEm((await lerVideoCinza(arquivo, { lado: 8, taxa: 1000, limite })).map(brilho));
  if (!flashes.length) return null;
  const bipes = bipesEm(await lerAudioMono(arquivo, limite));
  if (!bipes.length) return null;
  return parear(
    flashes.map((ms) => ms + inicioDaImagem),
    bipes,
  );
}

/** Milliseconds, from the brightness at each millisecond. */
export function flashesEm(brilhos: readonly number[]): number[] {
  const [menor, maior] = extremos(brilhos);
  if (!(maior - menor >= MENOR_FLASH)) return [];
  return bordas(brilhos.map((nivel) => nivel > (menor + maior) / 2));
}

/** Milliseconds. Each window holds one period of a tone of 1 kHz. */
export function bipesEm(amostras: Float32Array): number[] {
  const niveis = Array.from({ length: Math.floor(amostras.length / AMOSTRAS_POR_MS) }, (_, ms) => {
    const janela = amostras.subarray(ms * AMOSTRAS_POR_MS, (ms + 1) * AMOSTRAS_POR_MS);
    return Math.sqrt(janela.reduce((soma, valor) => soma + valor * valor, 0) / AMOSTRAS_POR_MS);
  });
  const [, maior] = extremos(niveis);
  return maior < MENOR_BIPE ? [] : bordas(niveis.map((nivel) => nivel > 0.3 * maior));
}

/** Two minutes have too many values to be spread into `Math.max`. */
function extremos(valores: readonly number[]): [menor: number, maior: number] {
  return [
    valores.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY),
    valores.reduce((a, b) => Math.max(a, b), Number.NEGATIVE_INFINITY),
  ];
}

/** Where the signal rises. A signal that is on from its start has an edge at 0, which hides no later one. */
function bordas(sinal: readonly boolean[]): number[] {
  const subidas: number[] = [];
  for (let ms = 1; ms < sinal.length; ms++) {
    const ultima = subidas.at(-1) ?? Number.NEGATIVE_INFINITY;
    if (sinal[ms] && !sinal[ms - 1] && ms - ultima >= SEPARACAO_MS) subidas.push(ms);
  }
  return sinal[0] ? [0, ...subidas] : subidas;
}

function parear(flashes: readonly number[], bipes: readonly number[]): LeituraDoMarcador {
  const leitura: LeituraDoMarcador = { pares: [], orfaos: [], flashes: flashes.length, bipes: bipes.length };
  const segundos = (ms: number): number => arredondar(ms / 1000, 3);
  for (const flash of flashes) {
    const bipe = bipes.reduce((a, b) => (Math.abs(b - flash) < Math.abs(a - flash) ? b : a));
    const ms = bipe - flash;
    if (Math.abs(ms) > ALCANCE_MS) leitura.orfaos.push(segundos(flash));
    else leitura.pares.push({ flash: segundos(flash), bipe: segundos(bipe), ms });
  }
  return leitura;
}
