// Finds the offset between sound and picture of a film without a marker: the lag at which the changes of
// the sound best match the changes of the picture. Every series has one value for each millisecond.

import { arredondar } from '../../../../comum/numeros.ts';
import { lerVideoCinza, mudancas } from './cinza.ts';
import { AMOSTRAS_POR_MS, lerAudioMono } from './medir.ts';

/** `correlacao` is the peak of the normalised cross-correlation. */
export type LeituraDaCorrelacao = { lagMs: number; correlacao: number };

const MAIOR_LAG = 300;
/** The envelope sums the last 5 ms, so the centre of each value lies 2 ms before its place. */
const ENVELOPE = { janela: 5, atraso: 2 };
/** Each millisecond is named by its start, which reads as sound that is this much early. */
const RESIDUO_MS = 1;

/** Null when picture or sound hardly changes. */
export async function sincroniaPorCorrelacao(
  arquivo: string,
  { fps, inicioDaImagem }: { fps: number; inicioDaImagem: number },
  limite: number,
): Promise<LeituraDaCorrelacao | null> {
  if (!fps) return null;
  const quadros = await lerVideoCinza(arquivo, { lado: 24, limite });
  if (quadros.length < 10) return null;
  const total = Math.ceil(Math.min(limite, quadros.length / fps + 1) * 1000);
  const periodo = Math.max(3, Math.round(1000 / fps));

  const imagem = new Float64Array(total);
  for (const [i, mudanca] of mudancas(quadros).entries())
    somarEm(imagem, Math.round(((i + 1) / fps) * 1000) + inicioDaImagem, mudanca);
  const energia = new Float64Array(total);
  (await lerAudioMono(arquivo, limite)).forEach((amostra, k) => {
    somarEm(energia, Math.floor(k / AMOSTRAS_POR_MS), amostra * amostra);
  });

  return melhorLag(suavizar(imagem, periodo), suavizar(atividadeDoSom(energia, periodo), periodo));
}

function somarEm(serie: Float64Array, ms: number, valor: number): void {
  if (ms >= 0 && ms < serie.length) serie[ms]! += valor;
}

/**
 * How much the envelope changes across one frame. The difference is centred on its instant: one that looks
 * back would read the sound as half a frame late.
 */
function atividadeDoSom(energia: Float64Array, periodo: number): Float64Array {
  const envelope = mediaMovel(energia, ENVELOPE.janela).map(Math.sqrt);
  const meio = Math.floor(periodo / 2);
  return envelope.map((_, t) => {
    const [antes, depois] = [t - meio + ENVELOPE.atraso, t + meio + ENVELOPE.atraso];
    return t >= meio && depois < envelope.length ? Math.abs(envelope[depois]! - envelope[antes]!) : 0;
  });
}

/** Each window is summed anew: a running sum would leave rounding errors where the series is silent. */
function mediaMovel(serie: Float64Array, janela: number): Float64Array {
  return serie.map((_, i) => {
    let soma = 0;
    for (let k = Math.max(0, i - janela + 1); k <= i; k++) soma += serie[k]!;
    return soma / janela;
  });
}

/** Smoothed over one frame, and centred on 0. */
function suavizar(serie: Float64Array, periodo: number): Float64Array {
  const suave = mediaMovel(serie, periodo);
  const media = suave.reduce((soma, valor) => soma + valor, 0) / suave.length;
  return suave.map((valor) => valor - media);
}

function melhorLag(imagem: Float64Array, som: Float64Array): LeituraDaCorrelacao | null {
  const [daImagem, doSom] = [produto(imagem, imagem, 0), produto(som, som, 0)];
  if (daImagem < 1e-9 || doSom < 1e-12) return null;
  const curva = Array.from(
    { length: 2 * MAIOR_LAG + 1 },
    (_, i) => produto(imagem, som, i - MAIOR_LAG) / Math.sqrt(daImagem * doSom),
  );
  const pico = Math.max(...curva);
  const lugar = curva.indexOf(pico);
  const lag = lugar - MAIOR_LAG + vertice(curva[lugar - 1], pico, curva[lugar + 1]);
  return { lagMs: Math.round(lag + RESIDUO_MS) + 0, correlacao: arredondar(pico, 3) };
}

function produto(a: Float64Array, b: Float64Array, lag: number): number {
  let soma = 0;
  const fim = Math.min(a.length, b.length - lag);
  for (let i = Math.max(0, -lag); i < fim; i++) soma += a[i]! * b[i + lag]!;
  return soma;
}

/** How far from the peak the parabola through it and its neighbours has its top. */
function vertice(antes: number | undefined, pico: number, depois: number | undefined): number {
  if (antes === undefined || depois === undefined) return 0;
  const curvatura = antes - 2 * pico + depois;
  return curvatura ? (0.5 * (antes - depois)) / curvatura : 0;
}
