// What goes along when an agent moves a clip or changes its length: its linked clips, its captions, and what
// follows it on its track.

import { criarDonoDeCartela } from '../../comum/cartelas.ts';
import { dividirClipeEm, podeDividir } from '../../comum/divisao.ts';
import { arredondar } from '../../comum/numeros.ts';
import {
  type Cartela,
  CLIPE_PADRAO,
  type Clipe,
  PARTE_DA_TRANSICAO,
  type Projeto,
  porInicio,
  type Trilha,
} from '../../comum/projeto.ts';
import { vinculadosA } from '../../comum/vinculos.ts';
import type { ClipeNaTrilha } from './achar.ts';
import { ehLegenda, FOLGA, trilhasDeTexto } from './cartelas.ts';
import {
  criarQuemDiz,
  legendasDe,
  levarLegendas,
  partirLegendas,
  quemDizia,
  removerLegendasMudas,
} from './legendas.ts';
import { dur, fimDe } from './medidas.ts';
import { levarVinculados, repartirSom } from './vinculos.ts';

/** The fields that say when a clip plays which moment of its file. */
const TEMPOS = ['inicio', 'entrada', 'saida', 'velocidade', 'envelopeVelocidade'] as const;

/**
 * Call it before a clip's times change, and what it answers once the clips behind it have moved: that brings its
 * linked clips and its captions along, and warns of the captions that went with words that were trimmed off.
 */
export function antesDeMudar(projeto: Projeto, alvo: ClipeNaTrilha): () => string | undefined {
  repartirSom(projeto);
  const { clipe } = alvo;
  const antes = { ...clipe };
  const legendas = legendasDe(projeto, alvo, ...vinculadosA(projeto, [clipe]));
  const quemDiz = criarQuemDiz(projeto);
  const levadas = legendas.filter((legenda) => quemDiz(legenda).length > 0);
  return () => {
    if (TEMPOS.some((campo) => clipe[campo] !== antes[campo])) {
      levarVinculados(projeto, clipe, antes);
      levarLegendas(clipe, antes, levadas);
    }
    const sairam = removerLegendasMudas(projeto, alvo, legendas, levadas);
    return sairam ? `${sairam} cartela(s) de legenda da fala cortada saíram junto` : undefined;
  };
}

/**
 * Moves the track's clips that start at `aPartirDe` or later, the clips linked to them, and the cards that go with
 * these. Counts them all.
 */
export function deslocarSeguintes(
  projeto: Projeto,
  trilha: Trilha,
  aPartirDe: number,
  delta: number,
  excecao?: Clipe,
): number {
  if (Math.abs(delta) < FOLGA) return 0;
  const segue = ({ inicio }: { inicio: number }): boolean => inicio >= aPartirDe - FOLGA;
  const daTrilha = trilha.clipes.filter((clipe) => clipe !== excecao && segue(clipe));
  const juntos = vinculadosA(projeto, daTrilha).filter(({ clipe }) => clipe !== excecao);
  const clipes = new Set([...daTrilha, ...juntos.map(({ clipe }) => clipe)]);
  const trilhas = new Set([trilha, ...juntos.map((junto) => junto.trilha)]);

  partirLegendas(projeto, trilha, Math.min(...daTrilha.map(({ inicio }) => inicio)));
  const quemDiz = criarQuemDiz(projeto);
  const donoDe = criarDonoDeCartela(projeto, trilha.tipo === 'audio' ? trilha : undefined);
  const vaiJunto = (cartela: Cartela): boolean => {
    const dizem = quemDiz(cartela);
    if (dizem.length) return dizem.some((clipe) => clipes.has(clipe));
    const dizia = ehLegenda(cartela) && quemDizia(projeto, cartela);
    return segue(cartela) && (dizia ? clipes.has(dizia) : trilhas.has(donoDe(cartela) ?? trilha));
  };
  const cartelas = trilhasDeTexto(projeto).flatMap(({ textos }) => textos.filter(vaiJunto));

  const movido = (tempo: number): number => Math.max(0, arredondar(tempo + delta, 3));
  // A sound that begins before its film loses what would lie before the start, or it would run late.
  for (const clipe of clipes)
    if (podeDividir(clipe, -delta)) Object.assign(clipe, dividirClipeEm({ ...clipe }, -delta, String));
  for (const item of [...clipes, ...cartelas]) item.inicio = movido(item.inicio);
  for (const cartela of cartelas) {
    cartela.fim = movido(cartela.fim);
    // Left behind, it would stretch a card that moved back by as much.
    if (typeof cartela.fimOriginal === 'number') cartela.fimOriginal = movido(cartela.fimOriginal);
  }
  return clipes.size + cartelas.length;
}

/** Fits the next clip to this one's transition, which pulls or pushes it; a cut only pushes. Counts what moved. */
export function acomodarTransicao(projeto: Projeto, trilha: Trilha, clipe: Clipe): number {
  const seguinte = clipeSeguinte(trilha, clipe);
  if (!seguinte) return 0;
  const comum = sobreposicao(clipe, seguinte);
  const delta = arredondar(fimDe(clipe) - comum, 3) - seguinte.inicio;
  if (!comum && delta <= FOLGA) return 0;
  return deslocarSeguintes(projeto, trilha, seguinte.inicio, delta, clipe);
}

/** Where what follows a clip that ends at `fim` begins. A clip that overlaps it by a transition is part of that. */
export function pontoSeguinte(trilha: Trilha, clipe: Clipe, fim: number): number {
  return Math.min(fim, clipeSeguinte(trilha, clipe)?.inicio ?? fim);
}

export function clipeSeguinte({ clipes }: Trilha, clipe: Clipe): Clipe | undefined {
  return clipes.filter(({ inicio }) => inicio > clipe.inicio + FOLGA).sort(porInicio)[0];
}

/** The seconds that two neighbours share under the first one's transition; 0 for a cut. */
export function sobreposicao(clipe: Clipe, seguinte: Clipe): number {
  if (!clipe.transicao || clipe.transicao === 'corte') return 0;
  const pedida = clipe.transicaoDuracao || CLIPE_PADRAO.transicaoDuracao;
  return Math.min(pedida, PARTE_DA_TRANSICAO * Math.min(dur(clipe), dur(seguinte)));
}
