// How ffmpeg gets at a clip's piece of its file: what it reads, and where the piece lies in what it read.

import { tempoParado } from '../../../comum/projeto/duracao.ts';
import type { Clipe } from '../../../comum/projeto/tipos.ts';
import { GRAO, type TrechoEsparso } from '../../lib/clipe/esparso.ts';
import { pontos } from '../../lib/clipe/velocidade.ts';
import { cortar } from '../../lib/programas/busca.ts';
import type { Fonte } from './fontes.ts';

/** Seconds of the file. */
export type Janela = { de: number; ate: number };

/** Seconds read beyond both ends of a piece with a `grade`, which may move a frame across either. */
export const MARGEM = 0.1;

/**
 * Seconds read before a piece of sound. What a decoder gives first after a seek is silent or too quiet: 26 ms of an MP3,
 * up to 80 ms of Opus.
 */
const PREPARO = 0.1;

/** What has to be read for the piece. */
export function janelaDe(fonte: Fonte): Janela {
  const { de, ate, busca, grade, info, leitura } = fonte;
  const fim = ate + (quadrosAdiante(fonte) ?? 0);
  // A film is read from a keyframe on, which lies earlier by itself.
  const soSom = leitura.tipo === 'arquivo' && (!info.largura || info.relogio?.capa);
  if (!busca) return { de: soSom ? Math.max(0, de - PREPARO) : de, ate: fim };
  return { de: busca.desde, ate: Math.max(fim, busca.quadro + 2 * GRAO) + (grade ? MARGEM : 0) };
}

/** Seconds without a frame from which a picture counts as standing still. */
export const PAUSA = 0.09;

/** Seconds of the piece that its file no longer has; 0 for what nobody sees. */
export function segundosQueFaltam({ clipe, ate, info, leitura }: Fonte): number {
  const faltam = ate - info.duracao;
  const inteiro = tempoParado(clipe) || !info.duracao || leitura.tipo !== 'arquivo';
  return inteiro || faltam <= PAUSA ? 0 : faltam;
}

/**
 * Seconds of the file beyond the piece's end that a smooth slow motion needs: the filter that draws the frames between
 * the frames keeps the last ones back, and the picture would stand still for as long.
 */
export function quadrosAdiante({ clipe, info, leitura, mascara }: Fonte): number | undefined {
  const lenta = clipe.suave && !tempoParado(clipe) && taxaMaisLenta(clipe) < 1;
  return lenta && leitura.tipo === 'arquivo' && !mascara ? 3 / (info.fps || 30) : undefined;
}

/** The piece in seconds of an input that begins with `janela`. */
export function trechoEm(
  janela: Janela,
  { de, ate, busca }: Pick<Fonte, 'de' | 'ate' | 'busca'>,
): TrechoEsparso {
  return { de: de - janela.de, ate: ate - janela.de, quadro: (busca?.quadro ?? de) - janela.de };
}

/** The second of what is read at which the file's sound begins. */
export function inicioDoSom(janela: Janela, { info, leitura }: Fonte): number {
  return leitura.tipo === 'arquivo' ? Math.max(0, (info.relogio?.atrasoDoSom ?? 0) - janela.de) : 0;
}

/** ffmpeg's options for the file that follows. */
export function abrirJanela(janela: Janela, { info: { relogio, fps, furos }, origem }: Fonte): string[] {
  // A cover has no time of its own, and claims 90,000 frames a second.
  return [...(relogio?.capa ? ['-r', String(fps)] : []), ...(furos ?? []), ...cortar(janela, origem)];
}

/** As many frames of each second as the clip shows at its slowest, which a slow motion needs all. */
export function taxaDeLeitura({ clipe, info }: Fonte, fps: number): number {
  return Math.min(info.fps || fps, fps / taxaMaisLenta(clipe));
}

function taxaMaisLenta({ velocidade, envelopeVelocidade }: Clipe): number {
  return Math.min(1, velocidade, ...pontos(envelopeVelocidade).map(({ v }) => v));
}

/**
 * The second at which the mask's file is opened, where its times are rounded and those of the picture are not:
 * Matroska and WebM keep them in whole milliseconds.
 */
export function mascaraArredondadaDesde({ leitura, mascara, grade, de }: Fonte): number | undefined {
  if (!mascara || grade || mascara.tipo === 'parada' || leitura.tipo === 'parada') return undefined;
  const arredonda = (caminho: string): boolean => /\.(?:mkv|webm)$/i.test(caminho);
  if (!arredonda(mascara.caminho) || arredonda(leitura.caminho)) return undefined;
  return mascara.tipo === 'arquivo' ? de : 0;
}
