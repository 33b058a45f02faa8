// Tells whether a sound is made like music, like a voice or like noise, by its pitch: music holds its notes, which
// are level lines in a spectrogram, a voice glides, and noise has no pitch.

import type { Timbre } from '../../../comum/onda.ts';

/** Fills `destino` with samples of 16 bits at 48 kHz, from sample `de` of the sound on. */
type Leitor = (destino: Int16Array, de: number) => Promise<unknown>;

/** Stretches of two seconds, spread over the sound: they tell as much as all of it. */
const TRECHOS = 40;
const TRECHO = 96_000;
/** Voices and notes lie below 4 kHz, so each spectrum is made from sums of six samples. */
const REDUCAO = 6;
const TAXA = 48_000 / REDUCAO;
const JANELA = 2048;
const PASSO = JANELA / 4;

/**
 * How many lines are held at a time, on average: of a hundred pieces of music, 94 hold two and more. A single pure tone has one, and so
 * may speech over soft music; speech alone has 0.6 at most.
 */
const LINHAS_DE_MUSICA = 1.8;
const LINHAS_DE_MELODIA = 0.9;
/** The share of the spectra with a pitch from which on somebody speaks: a long recording may hold few words. */
const ALTURA_DE_VOZ = 0.01;
/** Below this power nothing is heard: some -70 dBFS. */
const SILENCIO = 1e-8;

/** The power at each frequency up to 4 kHz, during a quarter of a second. */
type Espectro = Float64Array;

export async function timbreDe(total: number, ler: Leitor): Promise<Timbre> {
  const trechos = await espectrosDe(total, ler);
  const todos = trechos.flat();
  const nivel = todos.reduce((soma, espectro) => soma + volume(espectro), 0) / todos.length;
  // A sound that is too short for a spectrum has no level either.
  if (!(nivel > SILENCIO)) return 'ruído';
  const firmes = linhas(trechos, nivel);
  if (firmes >= LINHAS_DE_MUSICA) return 'música';
  // Every other one will do, since they overlap: this takes as long as the spectra themselves.
  const metade = todos.filter((_, i) => i % 2 === 0);
  if (altura(metade, nivel) < ALTURA_DE_VOZ) return 'ruído';
  return firmes < LINHAS_DE_MELODIA ? 'voz' : 'melodia';
}

async function espectrosDe(total: number, ler: Leitor): Promise<Espectro[][]> {
  const amostras = new Int16Array(Math.min(TRECHO, total));
  const quantos = Math.min(TRECHOS, Math.ceil(total / TRECHO));
  const distancia = (total - amostras.length) / Math.max(1, quantos - 1);
  const trechos: Espectro[][] = [];
  for (let i = 0; i < quantos; i++) {
    await ler(amostras, Math.round(i * distancia));
    trechos.push(espectros(amostras));
  }
  return trechos;
}

const SUAVE = Float64Array.from(
  { length: JANELA },
  (_, i) => 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / JANELA),
);

function espectros(amostras: Int16Array): Espectro[] {
  const reduzidas = new Float64Array(Math.floor(amostras.length / REDUCAO));
  for (let i = 0; i < reduzidas.length; i++) {
    let soma = 0;
    for (let j = 0; j < REDUCAO; j++) soma += amostras[i * REDUCAO + j]!;
    reduzidas[i] = soma / (REDUCAO * 32768 * JANELA);
  }
  const prontos: Espectro[] = [];
  for (let de = 0; de + JANELA <= reduzidas.length; de += PASSO) {
    // Plain loops: the arrays' own map() takes longer than the transform.
    const onda = new Float64Array(JANELA);
    for (let i = 0; i < JANELA; i++) onda[i] = SUAVE[i]! * reduzidas[de + i]!;
    const { re, im } = fourier(onda);
    const espectro = new Float64Array(JANELA / 2);
    for (let k = 0; k < espectro.length; k++) espectro[k] = re[k]! ** 2 + im[k]! ** 2;
    prontos.push(espectro);
  }
  return prontos;
}

const indice = (hertz: number) => Math.round((hertz * JANELA) / TAXA);

/** Without the bass, which is so strong in some music that it would hide all the rest. */
function volume(espectro: Espectro): number {
  let soma = 0;
  for (let k = indice(150); k < espectro.length; k++) soma += espectro[k]!;
  return soma;
}

/** How many lines are held at a time, on average. Those 30 dB softer than the sound don't count, as a soft hum. */
function linhas(trechos: Espectro[][], nivel: number): number {
  const firmes = trechos.reduce((soma, trecho) => soma + linhasFirmes(trecho, nivel / 1000), 0);
  return firmes / trechos.flat().length;
}

/** In how many spectra a line is held, summed over all lines. Weaker ones than `piso` don't count. */
function linhasFirmes(trecho: Espectro[], piso: number): number {
  // Spectra overlap by three quarters: a line in four of them has outlasted any chance.
  const FIRME = 4;
  let soma = 0;
  let antes: { inicio: number; dura: number }[] = [];
  for (const espectro of trecho) {
    antes = picos(espectro, piso).map((pico) => {
      // Compared with where the line began, or a slow glide would pass for a note.
      const linha = antes.find(({ inicio }) => Math.abs(inicio - pico) <= 0.6);
      return linha ? { inicio: linha.inicio, dura: linha.dura + 1 } : { inicio: pico, dura: 1 };
    });
    for (const { dura } of antes) soma += dura === FIRME ? FIRME : dura > FIRME ? 1 : 0;
  }
  return soma;
}

/** The frequencies that stand out by 6 dB from those around them, to a fraction of an index. */
function picos(espectro: Espectro, piso: number): number[] {
  const achados: number[] = [];
  for (let k = indice(50); k < indice(3500); k++) {
    const [antes, aqui, depois] = [espectro[k - 1]!, espectro[k]!, espectro[k + 1]!];
    if (aqui < piso || aqui <= antes || aqui < depois) continue;
    let vizinhos = 0;
    for (let j = 3; j < 15; j++) vizinhos += (espectro[Math.max(0, k - j)]! + espectro[k + j]!) / 24;
    if (aqui < 4 * vizinhos) continue;
    const [a, b, c] = [Math.log(antes + 1e-20), Math.log(aqui), Math.log(depois + 1e-20)];
    achados.push(k + (a - c) / (2 * (a - 2 * b + c)));
  }
  return achados;
}

/** The share of the spectra that have a pitch. Soft ones don't count: the bass of a drum would have one as it fades. */
function altura(espectros: Espectro[], nivel: number): number {
  const comAltura = espectros.filter((espectro) => volume(espectro) > nivel / 10 && temAltura(espectro));
  return comAltura.length / espectros.length;
}

/** Whether the frequencies lie evenly apart, as the overtones of a pitch from 80 to 400 Hz do. */
function temAltura(espectro: Espectro): boolean {
  const amplitudes = new Float64Array(JANELA);
  for (let k = indice(100); k < indice(2000); k++) amplitudes[k] = Math.sqrt(espectro[k]!);
  const { re } = fourier(amplitudes);
  // What sounds deep also resembles itself a moment later. Only a pitch does so again after it didn't.
  const longe = re.findIndex((semelhanca) => semelhanca < 0);
  if (longe < 0) return false;
  return re.subarray(Math.max(longe, TAXA / 400), TAXA / 80).some((semelhanca) => semelhanca > 0.3 * re[0]!);
}

const GIROS = Float64Array.from({ length: JANELA }, (_, i) => Math.cos((2 * Math.PI * i) / JANELA));

/** The Fourier transform of `JANELA` real numbers, which it overwrites. */
function fourier(re: Float64Array): { re: Float64Array; im: Float64Array } {
  const im = new Float64Array(JANELA);
  for (let i = 1, j = 0; i < JANELA; i++) {
    let bit = JANELA / 2;
    for (; j & bit; bit >>= 1) j ^= bit;
    j ^= bit;
    if (i < j) [re[i], re[j]] = [re[j]!, re[i]!];
  }
  for (let meio = 1; meio < JANELA; meio *= 2) {
    for (let k = 0; k < meio; k++) {
      const giro = (k * JANELA) / (2 * meio);
      const cos = GIROS[giro]!;
      const sen = GIROS[giro + JANELA / 4]!;
      for (let i = k; i < JANELA; i += 2 * meio) {
        const j = i + meio;
        const x = re[j]! * cos - im[j]! * sen;
        const y = re[j]! * sen + im[j]! * cos;
        re[j] = re[i]! - x;
        im[j] = im[i]! - y;
        re[i]! += x;
        im[i]! += y;
      }
    }
  }
  return { re, im };
}
