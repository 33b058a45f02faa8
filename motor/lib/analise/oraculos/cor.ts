// Whether a conversion kept the levels of the picture. Wrong colour tags or a change of range move the means
// of the channels by several levels.

import { resolve } from 'node:path';
import { arredondar } from '../../../../comum/numeros.ts';
import { rodar, semSequencia } from '../../programas/ff.ts';
import { exigirArquivo } from './medir.ts';
import { comVirgula, type Resultado, resultado, semRuido } from './resultado.ts';

/** From 0 to 255 for video of 8 bits. */
export type Canais = Record<'y' | 'u' | 'v', number>;

/**
 * At least one of `referencia` and `esperado` has to be there.
 */
export type OpcoesDeCor = {
  /** The file before the conversion. */
  referencia?: string;
  /** Wins over `referencia`. */
  esperado?: Canais;
  /** Levels. */
  tolerancia?: number;
  /** How many of the first frames are averaged. */
  quadros?: number;
};

type Julgamento = Resultado<{ medido: Canais; diferenca: Canais }, Canais>;

const NOMES = { y: 'luma', u: 'croma U', v: 'croma V' };

/**
 * Averages the first frames of the file and holds them against `esperado`, or else against the
 * same average of the reference. Throws when there is nothing to compare with, or when a file has
 * no frames to measure.
 */
export async function lumaCroma(
  arquivo: string,
  { referencia, esperado, tolerancia = 1, quadros = 12 }: OpcoesDeCor = {},
): Promise<Julgamento> {
  await exigirArquivo('lumaCroma', arquivo);
  // Checked even where `esperado` wins, so a wrong path is told and not silently ignored.
  if (referencia) await exigirArquivo('lumaCroma', referencia);
  const alvo = esperado ?? (referencia && (await mediasYUV(referencia, quadros)));
  if (!alvo)
    throw new Error('lumaCroma: passe `referencia` (arquivo antes do round-trip) ou `esperado` {y,u,v}');
  return julgarCor(await mediasYUV(arquivo, quadros), alvo, tolerancia);
}

/**
 * Kept apart from the measuring, so that it can be judged from given numbers. The channel that
 * moved furthest decides for all three.
 */
export function julgarCor(medido: Canais, alvo: Canais, tolerancia: number): Julgamento {
  const diferenca = porCanal((canal) => semRuido(medido[canal] - alvo[canal]));
  // On a tie the earlier channel stays, so +1 in luma and -1 in U name the luma.
  const pior = (['y', 'u', 'v'] as const).reduce((a, b) =>
    Math.abs(diferenca[b]) > Math.abs(diferenca[a]) ? b : a,
  );
  const ok = Math.abs(diferenca[pior]) <= tolerancia;
  // A negative number brings its own sign; only the plus has to be added.
  const desvio = (canal: keyof Canais): string =>
    (diferenca[canal] >= 0 ? '+' : '') + comVirgula(diferenca[canal], 2);
  const mensagem = ok
    ? `luma ${desvio('y')} · U ${desvio('u')} · V ${desvio('v')} níveis (limite ${tolerancia})`
    : `${NOMES[pior]} mudou ${desvio(pior)} níveis no round-trip (limite ${tolerancia}): confira as tags de ` +
      'cor (bt709/range) e o conversor de pixel; a saída não preserva a imagem';
  // Rounded for the report alone: the verdict above uses the full values, so 1.004 fails a limit
  // of 1 though it is reported as 1.
  const curtos = (canais: Canais): Canais => porCanal((canal) => arredondar(canais[canal], 2));
  const medida = { medido: curtos(medido), diferenca: curtos(diferenca) };
  return resultado({ oraculo: 'lumaCroma', alvo: curtos(alvo), tolerancia }, ok, medida, mensagem);
}

/**
 * Has ffmpeg print the statistics of each frame on the standard output, throws the picture away,
 * and averages what was printed for each channel.
 */
async function mediasYUV(arquivo: string, quadros: number): Promise<Canais> {
  const { stdout } = await rodar(
    [
      ...['-hide_banner', '-v', 'error', ...semSequencia(arquivo), '-i', resolve(arquivo), '-an'],
      ...['-frames:v', String(quadros), '-vf', 'signalstats,metadata=print:file=-', '-f', 'null', '-'],
    ],
    { timeout: 120_000 },
  );
  return porCanal((canal) => {
    // The keys are YAVG, UAVG and VAVG, hence the upper case.
    const linhas = stdout.matchAll(new RegExp(`signalstats\\.${canal.toUpperCase()}AVG=([\\d.]+)`, 'g'));
    // The filters see more frames than ffmpeg writes.
    const valores = Array.from(linhas, ([, valor]) => Number(valor)).slice(0, quadros);
    // Must come before the sum, because `reduce` without a first value throws a less helpful error
    // on an empty list.
    if (!valores.length)
      throw new Error('signalstats não devolveu quadros — o arquivo não tem vídeo legível');
    return valores.reduce((a, b) => a + b) / valores.length;
  });
}

function porCanal(valor: (canal: keyof Canais) => number): Canais {
  return { y: valor('y'), u: valor('u'), v: valor('v') };
}
