// Keeps a track glued together when a clip changes length or leaves: what is remembered are the gaps
// between neighbours, never their places. Everything here runs inside the caller's undo step.

import { agrupar } from '../../comum/agrupar.ts';
import {
  type ClipeNaTrilha,
  emSincronia,
  juntarTomadas,
  repartirSom,
  vinculadosA,
} from '../../comum/clipes.ts';
import {
  acompanharLinhas,
  assentarTransicoes,
  gruposTrancados,
  mudarDuracoes,
  removerClipes,
  substitutoDe,
} from '../../comum/cortes.ts';
import { comOutrosVizinhos } from '../../comum/crossfades.ts';
import { arredondar } from '../../comum/numeros.ts';
import {
  type Clipe,
  duracaoNaTimeline,
  fimDoClipe,
  type Projeto,
  porInicio,
  type Trilha,
} from '../../comum/projeto.ts';
import type { SilencioPorArquivo } from '../../comum/silencio.ts';
import { temTransicao } from '../../comum/transicoes.ts';
import { APP } from '../app/estado.ts';
import { avisarSeVozesFicam } from './vozes-que-ficam.ts';

/** Where a clip was. `folga` counts from the end of the clip before, or from 0; a negative one is an overlap. */
export type Folga = { clipe: Clipe; inicio: number; folga: number; duracao: number };

/** A gap or an overlap below this is two clips touching. */
const COLADO = 0.04;

/** The track's gaps, in order of start. */
export function medirFolgas({ clipes }: Trilha): Folga[] {
  let fim = 0;
  return clipes.toSorted(porInicio).map((clipe) => {
    const { inicio } = clipe;
    const medida = { clipe, inicio, folga: inicio - fim, duracao: duracaoNaTimeline(clipe) };
    fim = inicio + medida.duracao;
    return medida;
  });
}

/**
 * Lays the listed clips again, with the lengths they have now and the gaps they had. Each track closes up alone, but what is
 * linked to a locked picture stays with it, and the others count on from where it ended:
 *
 *     locked     | a  | b  | c  |        | a  | b  | c  |
 *     sounds     | a  | b  | c  |   ->   | a  |    | c  |
 */
export function recolarComFolgas(trilha: Trilha, folgas: readonly Folga[]): void {
  const trancados = gruposTrancados(APP.projeto);
  // Never rounded itself: over a long track the errors would add up.
  let posicao = 0;
  for (const { clipe, inicio, folga, duracao } of folgas) {
    if (clipe.grupo && trancados.has(clipe.grupo)) {
      posicao = inicio + duracao;
      continue;
    }
    // 10.04 − 10 comes out a hair under 0.04.
    const colado = arredondar(Math.abs(folga), 6) < COLADO;
    posicao = Math.max(0, posicao + (colado ? 0 : folga));
    clipe.inicio = arredondar(posicao, 3);
    posicao += duracaoNaTimeline(clipe);
  }
  trilha.clipes.sort(porInicio);
}

/** The gaps of a track as an edit found them, and what takes the volume lines along. */
export type Medidas = { folgas: readonly Folga[]; levarLinhas: () => void };

/**
 * Runs a change of one clip's length; with ripple on, the clips after it follow. It answers what it measured
 * before, which a drag passes back at its next move: measured again, the gaps would gather rounding errors, and a
 * clip that was for a moment shorter than its overlap would have changed places with its neighbour for good.
 */
export function comRipple(trilha: Trilha, edicao: () => void, medidas = medir(trilha)): Medidas {
  edicao();
  recolarComFolgas(trilha, medidas.folgas);
  medidas.levarLinhas();
  return medidas;
}

function medir(trilha: Trilha): Medidas {
  return { folgas: APP.ripple ? medirFolgas(trilha) : [], levarLinhas: acompanharLinhasComRipple() };
}

/** Call it before an edit closes tracks up, and the function that it returns afterwards. Without ripple, none closes. */
export function acompanharLinhasComRipple(): () => void {
  return APP.ripple ? acompanharLinhas(APP.projeto) : () => {};
}

type ClipesDaTrilha = { trilha: Trilha; clipes: readonly Clipe[] };

export function porTrilha(lugares: readonly ClipeNaTrilha[]): ClipesDaTrilha[] {
  return [...agrupar(lugares, ({ trilha }) => trilha)].map(([trilha, seus]) => ({
    trilha,
    clipes: seus.map(({ clipe }) => clipe),
  }));
}

/** In the studio, a change of length moves the clips' own tracks alone. */
export function mudarDuracao(lugares: readonly ClipeNaTrilha[], escrever: (clipe: Clipe) => void): void {
  void avisarSeVozesFicam();
  for (const lugar of porTrilha(lugares)) {
    if (APP.modo === 'simples') comRippleDaTomada(APP.projeto, lugar, escrever);
    else comRipple(lugar.trilha, () => lugar.clipes.forEach(escrever));
  }
}

/**
 * The same where nobody thinks of tracks: all that belongs to the film goes along. For a separated sound, its films are
 * changed, and take it along.
 */
export function comRippleDaTomada(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipes }: ClipesDaTrilha,
  escrever: (clipe: Clipe) => void,
): void {
  const deAudio = trilha.tipo === 'audio';
  if (deAudio) repartirSom(projeto, trilha);
  const juntos = deAudio ? vinculadosA(projeto, clipes).filter((um) => um.trilha.tipo === 'video') : [];
  const lugares = clipes.flatMap((clipe): ClipeNaTrilha[] => {
    const filmes = juntos.filter((um) => um.clipe.grupo === clipe.grupo && emSincronia(um.clipe, clipe));
    return filmes.length ? filmes : [{ trilha, clipe }];
  });
  for (const seus of porTrilha(lugares)) mudarDuracoes(projeto, seus, escrever, APP.ripple);
}

/** The fields that a trim has left on each clip. */
export type Aparados = ReadonlyMap<Clipe, Partial<Clipe>>;

/** The same for a trim by hand, with the clips as they were before it. What is linked to one of them goes along by itself. */
export function apararTomada(projeto: Pick<Projeto, 'trilhas'>, trilha: Trilha, aparados: Aparados): void {
  const feitos: Clipe[] = [];
  for (const uma of [trilha, ...projeto.trilhas.filter((outra) => outra !== trilha)]) {
    const ligados = new Set(vinculadosA(projeto, feitos).map(({ clipe }) => clipe));
    const clipes = uma.clipes.filter((clipe) => aparados.has(clipe) && !ligados.has(clipe));
    if (clipes.length)
      mudarDuracoes(
        projeto,
        { trilha: uma, clipes },
        (clipe) => Object.assign(clipe, aparados.get(clipe)),
        APP.ripple,
      );
    feitos.push(...clipes);
  }
}

/** With ripple on, the gap before each clip goes with it and the gap after it stays. */
export function removerComRipple(trilha: Trilha, clipes: readonly Clipe[]): void {
  const saem = trilha.clipes.filter((clipe) => clipes.includes(clipe)).reverse();
  comOutrosVizinhos([trilha], () => retirar(trilha, new Set(saem)));
}

/** In Simple mode, where nobody thinks of tracks, all goes along that belongs to the film. */
export function removerComTudo(
  projeto: Pick<Projeto, 'trilhas'>,
  alvos: readonly ClipeNaTrilha[],
  silencioDe: SilencioPorArquivo,
): void {
  const livres = projeto.trilhas.filter(({ trancada }) => !trancada);
  const saem = new Set(alvos.map(({ clipe }) => clipe));
  for (const trilha of livres) juntarTomadas(trilha, saem);
  comOutrosVizinhos(livres, () => removerClipes(projeto, alvos, { fechar: APP.ripple }));
  for (const trilha of new Set(alvos.map((alvo) => alvo.trilha)))
    assentarTransicoes(projeto, trilha, silencioDe);
}

function retirar(trilha: Trilha, saem: ReadonlySet<Clipe>): void {
  if (!APP.ripple) {
    trilha.clipes = trilha.clipes.filter((clipe) => !saem.has(clipe));
    return;
  }
  let folgas: Folga[] | null = null;
  const tirados = [...saem].map((clipe) => ({ trilha, clipe }));
  for (const clipe of saem) {
    folgas ??= medirFolgas(trilha);
    const lugar = folgas.findLastIndex((medida) => medida.clipe === clipe);
    const [saiu] = folgas.splice(lugar, 1);
    const [novo, depois] = folgas.slice(lugar);
    // The one that was laid over it to replace it begins where it began, and the next one follows that.
    if (saiu && novo && novo.clipe === substitutoDe({ trilha, clipe }, tirados)) {
      const fim = Math.max(fimDoClipe(clipe), fimDoClipe(novo.clipe));
      if (depois) depois.folga = Math.max(0, depois.clipe.inicio - fim);
      novo.folga = saiu.folga;
    }
    // The next one lay over it for a chosen transition alone. Over the clip before, both would speak at once. A linked one
    // keeps the overlap, as its separated sound does, for which nobody has chosen.
    else if (saiu && novo && !clipe.grupo && temTransicao(clipe) && !clipe._crossfadeAuto)
      novo.folga = Math.min(0, saiu.folga);
    // The other gaps stand as measured, unless an overlap now carries its clip past the one before.
    if (!ultrapassa(folgas[lugar], folgas[lugar - 1])) continue;
    ficarCom(trilha, folgas);
    folgas = null;
  }
  if (folgas) ficarCom(trilha, folgas);
}

function ultrapassa(seguinte: Folga | undefined, anterior: Folga | undefined): boolean {
  return seguinte !== undefined && anterior !== undefined && anterior.duracao + seguinte.folga < 0;
}

function ficarCom(trilha: Trilha, folgas: readonly Folga[]): void {
  trilha.clipes = folgas.map(({ clipe }) => clipe);
  recolarComFolgas(trilha, folgas);
}
