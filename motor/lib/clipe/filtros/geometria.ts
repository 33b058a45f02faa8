// What retimes, turns, stretches and frames a clip. Its mask takes the same way as its picture, or the
// alpha would fall beside the subject.

import { esticamento } from '../../../../comum/forma.ts';
import { tempoParado } from '../../../../comum/projeto/duracao.ts';
import type { Clipe } from '../../../../comum/projeto/tipos.ts';
import { curto, decimais, linha } from '../../programas/grafo.ts';
import type { Cores } from '../../programas/rec709.ts';
import type { InfoDeMidia } from '../../programas/sonda.ts';
import { expressaoSetpts, pontos, ativa as rampaAtiva } from '../velocidade.ts';
import { campo } from './campo.ts';
import { enquadrar } from './enquadrar.ts';
import type { Camera } from './movimento.ts';

export type ContextoDeQuadro = {
  /** Size and frame rate of the output. */
  L: number;
  A: number;
  fps: number;
  /** The project's way to fit a picture of another shape. */
  encaixe: string;
  /** The clip's file; a `largura` of 0 is an unknown one. Its colours became numbers by `matriz`; null is RGB. */
  info: Pick<InfoDeMidia, 'largura' | 'altura' | 'duracao' | 'anamorfica' | 'furos'> & Cores;
  /** Seconds of the clip on the timeline. */
  duracaoFinal: number;
};

export type Passagem = {
  /** Makes this pass's labels unique in the graph. */
  indice: string;
  fonte: string;
  saida: string;
  encaixe: string;
  camera: Pick<Camera, 'quadro' | 'imagem'>;
  /** Filters on the source's own pixels, before anything resizes them. */
  antes: readonly string[];
  /** The project's frame rate, when it must be set before the framing. */
  taxa: readonly string[];
  /** Filters on the framed picture. */
  depois: readonly string[];
};

/** The graph lines from the label `fonte` to a framed picture at the label `saida`. */
export function geometria(clipe: Clipe, ctx: ContextoDeQuadro, passagem: Passagem): string[] {
  const { indice, fonte, saida, antes, depois } = passagem;
  const { quadro, imagem } = passagem.camera;
  const parado = tempoParado(clipe) > 0;
  const filtros = [
    ...antes,
    ...(clipe.reverso && !parado ? ['reverse'] : []),
    ...emPixelsQuadrados(ctx),
    ...esticar(clipe),
    ...(parado ? [] : mudarVelocidade(clipe, ctx)),
    ...(clipe.espelhar ? ['hflip'] : []),
    ...(VIRADAS.get(Number(clipe.girar)) ?? []),
    ...passagem.taxa,
  ];
  const pronta = filtros.length ? `pre${indice}` : fonte;
  const antesDeEnquadrar = filtros.length ? [linha([fonte], filtros, [pronta])] : [];
  if (imagem)
    return [
      ...antesDeEnquadrar,
      linha([pronta], [`scale=${imagem.join(':')}:flags=lanczos`, ...depois], [saida]),
    ];
  return [
    ...antesDeEnquadrar,
    ...enquadrar(passagem.encaixe, ...quadro, pronta, saida, depois.map((filtro) => `,${filtro}`).join('')),
  ];
}

const VIRADAS = new Map([
  [90, ['transpose=1']],
  [180, ['transpose=1', 'transpose=1']],
  [270, ['transpose=2']],
]);

/** By the probe's sides, since neither a still nor a mask tells the shape of its pixels. */
function emPixelsQuadrados({ info }: ContextoDeQuadro): string[] {
  return info.anamorfica ? [`scale=${info.largura}:${info.altura}:flags=lanczos`, 'setsar=1'] : [];
}

function esticar(clipe: Clipe): string[] {
  const fatores = esticamento(clipe);
  if (!fatores) return [];
  // Both sides stay even.
  const lado = (nome: string, fator: number): string => `trunc(${nome}*${decimais(fator, 4)}/2)*2`;
  return [`scale=w=${lado('iw', fatores.x)}:h=${lado('ih', fatores.y)}:flags=lanczos`];
}

/** From the clip's start on, or its first frame would give way to the second wherever both are nearest to the film's second. */
export const naTaxa = (fps: number): string => `fps=${fps}:start_time=0`;

function mudarVelocidade(clipe: Clipe, { fps, info }: ContextoDeQuadro): string[] {
  const taxa = naTaxa(fps);
  const envelope = clipe.envelopeVelocidade;
  if (rampaAtiva(envelope)) {
    const { de, ate } = trecho(clipe, info);
    const fonte = Math.max(0.05, ate - de);
    const lenta = Math.min(...pontos(envelope, fonte).map(({ v }) => v));
    // Above 60 frames a second the cost grows much faster than what the eye gains.
    const alvo = Math.min(60, Math.max(fps, Math.round(fps / lenta)));
    return [
      ...(clipe.suave && lenta < 0.9 ? [sintetizar(alvo)] : []),
      `setpts='${expressaoSetpts(envelope, fonte) ?? 'PTS'}'`,
      taxa,
    ];
  }
  const v = campo(clipe, 'velocidade') || 1;
  if (v === 1) return [];
  const tempo = `setpts=PTS/${curto(v)}`;
  return clipe.suave && v < 1 ? [sintetizar(Math.round(fps / v)), tempo, taxa] : [tempo];
}

/** From where to where the clip reads its file, in seconds. */
export function trecho(clipe: Clipe, { duracao }: { duracao: number }): { de: number; ate: number } {
  const saida = clipe.saida == null ? duracao : campo(clipe, 'saida');
  return { de: campo(clipe, 'entrada'), ate: duracao > 0 ? Math.min(saida, duracao) : saida };
}

/** Draws the frames between the frames, so that slow motion flows. */
function sintetizar(fps: number): string {
  return `minterpolate=fps=${fps}:mi_mode=mci:mc_mode=aobmc:me_mode=bidir:vsbmc=1`;
}
