// Whether a file is as long as its edit, and whether picture and sound end together.

import { isDeepStrictEqual } from 'node:util';
import type { MedidaDeDuracao } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { exigirArquivo, exigirNumero, type Sonda, sondar } from './medir.ts';
import { peloQueHa } from './pacotes.ts';
import { comVirgula, emMs, indeterminado, type Resultado, resultado, semRuido } from './resultado.ts';

/** Seconds of the source. */
export type Fatia = { de: number; ate: number; velocidade?: number | null };

/** The allowed error is so many `quadros`, at `fps` or else at the file's own rate. */
type Folga = { fps?: number; quadros?: number };

/** Sound is coded in blocks: AAC's 1024 samples are about 21 ms. */
const BLOCO_DE_SOM = 0.025;

/**
 * Adds up how long each slice lasts once its speed is applied. An empty list throws, as an
 * expected length of 0 would only hide a wrong call.
 */
export function duracaoEsperada(fatias: readonly Fatia[]): number {
  if (!Array.isArray(fatias) || !fatias.length)
    throw new Error('duracaoEsperada: passe a lista de fatias [{de, ate, velocidade}]');
  return fatias.reduce((soma: number, fatia: Fatia) => soma + duracaoDaFatia(fatia), 0);
}

/**
 * Judges the length by what `peloQueHa` makes of the probed header, not by the header alone.
 */
export async function duracao(
  arquivo: string,
  esperado: number,
  folga: Folga = {},
): Promise<Resultado<MedidaDeDuracao>> {
  await exigirArquivo('duracao', arquivo);
  exigirNumero('esperado', esperado);
  return julgarDuracao(await peloQueHa(arquivo, await sondar(arquivo)), esperado, folga);
}

/** The failure of a file that holds less than its own header tells; null for a whole one. */
export async function duracaoPerdida(arquivo: string): Promise<Resultado<MedidaDeDuracao> | null> {
  const cabecalho = await sondar(arquivo);
  const sonda = await peloQueHa(arquivo, cabecalho);
  const declarada = duracaoDe(cabecalho);
  // Nothing is lost when the header gives no length to hold the file to, or when the second
  // reading agrees with it in every field.
  if (declarada === null || isDeepStrictEqual(sonda, cabecalho)) return null;
  // The header's own length is the target here, with the usual slack of one frame.
  const lido = julgarDuracao(sonda, declarada);
  return lido.ok ? null : lido;
}

/**
 * Judges the length first, and the two ends only if that is right, so a file with both faults is
 * told about its length. A probe without any length is undetermined.
 */
export function julgarDuracao(
  sonda: Sonda,
  esperado: number,
  { fps, quadros = 1 }: Folga = {},
): Resultado<MedidaDeDuracao> {
  // One frame at 25 fps is 0.04 s. A rate of 0 falls through to the next choice like a missing
  // one, which keeps the division finite.
  const limite = quadros / (fps || sonda.video?.fps || 30);
  const criterio = { oraculo: 'duracao', alvo: esperado, tolerancia: arredondar(limite, 4) } as const;
  const video = sonda.video?.duracao ?? null;
  const audio = sonda.audio?.duracao ?? null;
  const lida = duracaoDe(sonda);
  if (lida === null)
    return indeterminado(criterio, 'o ffprobe não informou a duração: o arquivo está truncado ou corrompido');
  const medida = { container: sonda.container, video, audio, erroMs: emMs(lida - esperado) };
  // At 30 fps the ends may lie 33 + 25 = 58 ms apart, since the sound can only stop at the end of
  // a block.
  const falha = foraDoEsperado(lida, esperado, limite) ?? desencontro(video, audio, limite + BLOCO_DE_SOM);
  const certa = `${comVirgula(lida, 2)} s, erro de ${medida.erroMs} ms (limite ${emMs(limite)} ms)`;
  return resultado(criterio, falha === null, medida, falha ?? certa);
}

/**
 * The picture comes first, so sound that runs on past it does not lengthen the file; that is left
 * to `desencontro`. The container counts only when neither stream tells its length.
 */
function duracaoDe({ video, audio, container }: Sonda): number | null {
  return video?.duracao ?? audio?.duracao ?? container;
}

function duracaoDaFatia({ de, ate, velocidade }: Fatia): number {
  exigirNumero('de', de);
  exigirNumero('ate', ate);
  const fator = velocidade ?? 1;
  // Written as a negation so that NaN is refused along with 0 and negative speeds.
  if (!(fator > 0)) throw new Error('duracaoEsperada: velocidade precisa ser > 0');
  return (ate - de) / fator;
}

function foraDoEsperado(lida: number, esperado: number, limite: number): string | null {
  const diferenca = Math.abs(lida - esperado);
  // A miss of exactly the limit passes. Floating point can put it a hair above, as 1.04 - 1 is
  // slightly more than 0.04, hence `semRuido`.
  if (semRuido(diferenca - limite) <= 0) return null;
  const [verbo, conselho] =
    lida < esperado
      ? ['faltam', 'o final foi cortado — confira o fim do último clipe e o -shortest']
      : ['sobram', 'há trecho a mais — confira fatias duplicadas ou -t ausente'];
  return (
    `saiu com ${comVirgula(lida, 2)} s e o esperado era ${comVirgula(esperado, 2)} s ` +
    `(${verbo} ${comVirgula(diferenca, 2)} s): ${conselho}`
  );
}

/**
 * Null when the ends are close enough, or when one of the streams has no length and there is
 * nothing to compare.
 */
function desencontro(video: number | null, audio: number | null, limite: number): string | null {
  if (video === null || audio === null) return null;
  const diferenca = Math.abs(video - audio);
  if (semRuido(diferenca - limite) <= 0) return null;
  const conselho =
    audio < video
      ? 'o áudio acaba antes — complete com apad/ajuste a rampa'
      : 'o áudio passa da imagem — corte com -shortest';
  return (
    `imagem ${comVirgula(video, 2)} s e som ${comVirgula(audio, 2)} s acabam em instantes diferentes ` +
    `(${emMs(diferenca)} ms, limite ${emMs(limite)} ms): ${conselho}`
  );
}
