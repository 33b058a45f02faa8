// Finds the marker of calibration material, a white flash with a beep, to the millisecond. A bright shot that stays and a
// voice are no marker: a film made of those would be told to have its sound moved.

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
/** A flash lasts a few frames; a shot after a darker one stays bright. */
const MAIOR_FLASH_MS = 200;
const MAIOR_BIPE_MS = 500;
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
  const claros = pulsos(brilhos.map((nivel) => nivel > (menor + maior) / 2));
  return separados(claros.filter(({ de, ate }) => ate < brilhos.length && ate - de <= MAIOR_FLASH_MS));
}

/** Milliseconds. Each window holds one period of a tone of 1 kHz. */
export function bipesEm(amostras: Float32Array): number[] {
  const niveis = Array.from({ length: Math.floor(amostras.length / AMOSTRAS_POR_MS) }, (_, ms) => {
    const janela = amostras.subarray(ms * AMOSTRAS_POR_MS, (ms + 1) * AMOSTRAS_POR_MS);
    return Math.sqrt(janela.reduce((soma, valor) => soma + valor * valor, 0) / AMOSTRAS_POR_MS);
  });
  const [, maior] = extremos(niveis);
  if (maior < MENOR_BIPE) return [];
  const altos = pulsos(niveis.map((nivel) => nivel > 0.3 * maior));
  return separados(
    altos.filter(
      ({ de, ate }) =>
        ate - de <= MAIOR_BIPE_MS && ehTom(amostras.subarray(de * AMOSTRAS_POR_MS, ate * AMOSTRAS_POR_MS)),
    ),
  );
}

/** Whether the wave comes round at equal distances, as no voice does. Its edges may be blurred by a codec. */
function ehTom(amostras: Float32Array): boolean {
  const subidas = [...amostras.keys()].filter((i) => i > 0 && amostras[i]! >= 0 && amostras[i - 1]! < 0);
  const periodos = subidas.slice(1).map((subida, i) => subida - subidas[i]!);
  const comum = periodos.toSorted((a, b) => a - b)[Math.floor(periodos.length / 2)] ?? 0;
  const iguais = periodos.filter((periodo) => Math.abs(periodo - comum) <= Math.max(1, comum * 0.05));
  return iguais.length >= 5 && iguais.length >= periodos.length * 0.8;
}

/** Two minutes have too many values to be spread into `Math.max`. */
function extremos(valores: readonly number[]): [menor: number, maior: number] {
  return [
    valores.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY),
    valores.reduce((a, b) => Math.max(a, b), Number.NEGATIVE_INFINITY),
  ];
}

/** The milliseconds for which a signal is on, the last one not counted. */
type Pulso = { de: number; ate: number };

function pulsos(sinal: readonly boolean[]): Pulso[] {
  const todos: Pulso[] = [];
  for (const [ms, ligado] of sinal.entries()) {
    if (!ligado) continue;
    const ultimo = todos.at(-1);
    if (ultimo?.ate === ms) ultimo.ate++;
    else todos.push({ de: ms, ate: ms + 1 });
  }
  return todos;
}

/** Where they begin, less those that follow too closely. One that is on from the very start hides no later one. */
function separados(lista: readonly Pulso[]): number[] {
  const inicios: number[] = [];
  for (const { de } of lista)
    if (de - (inicios.at(-1) || Number.NEGATIVE_INFINITY) >= SEPARACAO_MS) inicios.push(de);
  return inicios;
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
