// How an agent's change of a clip's times moves what follows on its track. What goes along with the clips is decided in
// comum/cortes/levar-junto.ts.

import { vinculadosA } from '../../comum/clipes.ts';
import {
  devolverBordas,
  durarComoAntes,
  durarMais,
  levandoJunto,
  papelNoFilme,
  puxarDesde,
  sobreporNaPausa,
} from '../../comum/cortes.ts';
import { ajustarCrossfades, notarEscolha } from '../../comum/crossfades.ts';
import { FRESTA, LIMITES } from '../../comum/limites.ts';
import { arredondar } from '../../comum/numeros.ts';
import {
  CLIPE_PADRAO,
  type Clipe,
  fimDoClipe,
  PARTE_DA_TRANSICAO,
  type Projeto,
  porInicio,
  type Trilha,
} from '../../comum/projeto.ts';
import type { SilencioPorArquivo } from '../../comum/silencio.ts';
import { espacoDaTransicao, temTransicao } from '../../comum/transicoes.ts';
import { avisos, comLegendasSoltas, FOLGA } from './cartelas.ts';
import { dur, fimDe } from './medidas.ts';
import { notarTrancados } from './trancados.ts';

/** Runs a change of the track's times, with all that goes along. */
export function mudarTempos(
  projeto: Projeto,
  trilha: Trilha,
  edicao: () => void,
): ReturnType<typeof comAvisos> {
  return comAvisos(projeto, () => levandoJunto(projeto, trilha, edicao));
}

/** Runs a change of the film's times. Counts the clips and cards that moved, and warns of captions that went. */
export function comAvisos(
  projeto: Projeto,
  edicao: () => void,
): { moveu: number; aviso: string | undefined } {
  const cartelas = projeto.trilhas.flatMap(({ textos }) => textos);
  const clipes = projeto.trilhas.flatMap((uma) => uma.clipes);
  const antes = clipes.map(({ inicio }) => inicio);
  const fins = clipes.map(fimDoClipe);
  const [movidos, contarTrancados] = [contarMovidos(projeto), notarTrancados(projeto)];
  comLegendasSoltas(projeto, edicao);
  const ficaram = new Set(projeto.trilhas.flatMap(({ textos }) => textos));
  const sairam = cartelas.filter((cartela) => !ficaram.has(cartela)).length;
  return {
    moveu: movidos(),
    aviso: avisos(
      sairam > 0 && `${sairam} cartela(s) de legenda da fala cortada saíram junto`,
      contarTrancados(
        clipes.filter((clipe, i) => clipe.inicio !== antes[i] || fimDoClipe(clipe) !== fins[i]),
      ),
    ),
  };
}

/** Call it before an edit, and the function that it returns afterwards: it counts the clips and cards that moved. */
export function contarMovidos({ trilhas }: Projeto): () => number {
  const itens = trilhas.flatMap(({ clipes, textos }) => [...clipes, ...textos]);
  const antes = itens.map(({ inicio }) => inicio);
  return () => itens.filter(({ inicio }, i) => inicio !== antes[i]).length;
}

/** Moves the track's clips that start at `aPartirDe` or later, and all that goes along. Counts what moved. */
export function deslocarSeguintes(
  projeto: Projeto,
  trilha: Trilha,
  aPartirDe: number,
  delta: number,
  excecao?: Clipe,
): number {
  const [clipe] = desde(trilha, aPartirDe, excecao).sort(porInicio);
  if (!clipe || Math.abs(delta) < FOLGA) return 0;
  const movidos = contarMovidos(projeto);
  comLegendasSoltas(projeto, () => puxarDesde(projeto, { trilha, clipe }, -delta));
  return movidos();
}

/** The clips alone, for a change that `mudarTempos` runs. */
export function deslocar(clipes: readonly Clipe[], delta: number): void {
  for (const clipe of clipes) clipe.inicio = Math.max(0, arredondar(clipe.inicio + delta, 3));
}

/**
 * Fits the next clip to this one's transition: over the pauses that were cut out there, as far as `silencioDe` tells of them, else
 * by pulling or pushing it. A cut only pushes. Where somebody has just chosen the transition (`nova`), this clip lasts longer
 * instead, if it can, and does so with each next neighbour. Counts what moved.
 */
export function acomodarTransicao(
  projeto: Projeto,
  trilha: Trilha,
  clipe: Clipe,
  { silencioDe = null, nova = false }: { silencioDe?: SilencioPorArquivo | null; nova?: boolean } = {},
): number {
  const seguinte = clipeSeguinte(trilha, clipe);
  if (!seguinte) {
    durarComoAntes(clipe);
    if (nova && temTransicao(clipe)) clipe._duraMais = 0;
    return 0;
  }
  // Between two pictures over the film, the film is seen: the second one stands where it is meant.
  const longe = seguinte.inicio > fimDe(clipe) + FRESTA;
  if (longe && papelNoFilme(projeto, { trilha, clipe }) !== 'filme') return 0;
  const emenda = { a: clipe, b: seguinte };
  let moveu = 0;
  const puxar = (segundos: number): void => {
    moveu += deslocarSeguintes(projeto, trilha, seguinte.inicio, -segundos, clipe);
  };
  const podeDurar = !longe && (nova || clipe._duraMais !== undefined);
  const devolveu = devolverBordas(projeto, emenda);
  const cabe = Math.max(LIMITES.clipe.transicaoDuracao.menor, espacoDaTransicao(trilha, clipe, seguinte));
  if (transicaoQueCabe(clipe, seguinte) > cabe) clipe.transicaoDuracao = arredondar(cabe, 3);
  const comum = transicaoQueCabe(clipe, seguinte);
  if (!comum || !silencioDe || !sobreporNaPausa(projeto, emenda, { segundos: comum, silencioDe }, puxar)) {
    const delta = arredondar(fimDe(clipe) - comum, 3) - seguinte.inicio;
    const durou = podeDurar && durarMais(projeto, clipe, -delta);
    if (!durou && (comum || devolveu || delta > FOLGA)) puxar(-delta);
  }
  if (nova || clipe._escolhidaEm !== undefined) notarEscolha(trilha, clipe);
  // Separated sounds lie over each other now as their pictures do, and give way as they do.
  for (const som of vinculadosA(projeto, [clipe, seguinte]))
    if (som.trilha.tipo === 'audio') ajustarCrossfades(som.trilha);
  return moveu;
}

/** A sound that ends before this one does is heard over it, as a sentence over a song. */
export function clipeSeguinte({ tipo, clipes }: Trilha, clipe: Clipe): Clipe | undefined {
  const passa = (um: Clipe): boolean => tipo !== 'audio' || fimDe(um) > fimDe(clipe);
  return clipes.filter((um) => um.inicio > clipe.inicio + FOLGA && passa(um)).sort(porInicio)[0];
}

/** The seconds that two neighbours share under the first one's transition; 0 for a cut. */
function transicaoQueCabe(clipe: Clipe, seguinte: Clipe): number {
  if (!temTransicao(clipe)) return 0;
  const pedida = clipe.transicaoDuracao || CLIPE_PADRAO.transicaoDuracao;
  return Math.min(pedida, PARTE_DA_TRANSICAO * Math.min(dur(clipe), dur(seguinte)));
}

function desde({ clipes }: Trilha, ponto: number, excecao?: Clipe): Clipe[] {
  return clipes.filter((clipe) => clipe !== excecao && clipe.inicio >= ponto - FOLGA);
}
