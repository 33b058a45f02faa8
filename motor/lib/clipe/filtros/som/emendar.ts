// Joins streams of one sound without a click.

import { linha } from '../../../programas/grafo.ts';
import { somar } from '../../../programas/som.ts';

/** Samples a second of every stream here. */
const TAXA = 48000;
export const amostras = (segundos: number): number => Math.round(segundos * TAXA);

/** Seconds. A cut without any fade clicks. */
export const FADE_MINIMO = 0.02;
/** Seconds over which one stream fades into the next. */
export const FUSAO = 0.012;

/** Some lines of a graph, and the filters that go on from the label `fonte`. */
export type Comeco = { partes: string[]; fonte: string; filtros: string[] };

/** `dura` counts samples. The stream goes on for `FUSAO` more. */
export type Pedaco = { rotulo: string; dura: number };

/**
 * One stream after the other, each faded into the next. Every other one goes into a stream of its own, and those two
 * are added up: the filter that is made for this loses whole pieces in FFmpeg 7.
 */
export function emendar(pedacos: readonly Pedaco[], saida: string): Comeco {
  const partes: string[] = [];
  const fila = (resto: number): string => {
    const desta = pedacos.flatMap((pedaco, i) => (i % 2 === resto ? [{ ...pedaco, i }] : []));
    const prontos = desta.map(({ rotulo, dura, i }) => {
      const [anterior, seguinte] = [pedacos[i - 1], pedacos[i + 1]];
      const filtros = [
        ...(anterior ? [`afade=t=in:ss=0:ns=${fusao(dura)}:${CURVA}`] : []),
        ...(seguinte ? [`afade=t=out:ss=${dura}:ns=${fusao(seguinte.dura)}:${CURVA}`] : []),
        'apad',
        `atrim=end_sample=${dura + (seguinte?.dura ?? 0)}`,
        'asetpts=N/SR/TB',
      ];
      partes.push(linha([rotulo], filtros, [`${rotulo}f`]));
      return `${rotulo}f`;
    });
    if (resto) prontos.unshift(silencio(partes, pedacos[0]!.dura, `${saida}v`));
    partes.push(linha(prontos, [`concat=n=${prontos.length}:v=0:a=1`], [`${saida}${resto}`]));
    return `${saida}${resto}`;
  };
  partes.push(linha([fila(0), fila(1)], somar(2), [saida]));
  const total = pedacos.reduce((soma, { dura }) => soma + dura, 0);
  return { partes, fonte: saida, filtros: [`atrim=end_sample=${total}`] };
}

/**
 * From a source of its own: a delay gives nothing before its first sample arrives, and the film would wait for it while
 * its pictures pile up.
 */
function silencio(partes: string[], dura: number, saida: string): string {
  const fonte = 'anullsrc=channel_layout=stereo:sample_rate=48000';
  partes.push(linha([], [fonte, 'aformat=sample_fmts=fltp', `atrim=end_sample=${dura}`], [saida]));
  return saida;
}

/** Rises and falls without a bend, which would be heard in a low tone, and both together are always whole. */
const CURVA = 'curve=hsin';

/** Samples of the fade into a piece, which may be shorter than others. */
const fusao = (dura: number): number => Math.max(1, Math.min(amostras(FUSAO), dura));

/** Silence in front, in whole milliseconds for each of the two channels. */
export function atraso(segundos: number): string[] {
  const ms = Math.round(segundos * 1000);
  return ms > 0 ? [`adelay=${ms}|${ms}`] : [];
}
