// Selecting with the pointer: one item, or several clips. Every change is told to the editor.

import { type ClipeNaTrilha, type SomPartilhado, somPartilhado } from '../../comum/clipes.ts';
import type { Clipe } from '../../comum/projeto.ts';
import type { Selecao } from '../app/estado.ts';
import { mantendoSelecao } from '../app/selecao.ts';
import { type AlvoDeClipe, type AlvoDeItem, type Lado, TL } from './estado.ts';
import { trilhas } from './geometria.ts';
import { agendar } from './tela.ts';

type Escolhido = Pick<AlvoDeItem, 'trilha' | 'tipo' | 'indice' | 'item'>;

/** Sets the main selection; the multiple one stays. */
export function escolher(alvo: Escolhido | null): void {
  TL.selecao = alvo && lugarDe(alvo);
  TL.aoSelecionar?.(alvo && { ...lugarDe(alvo), item: alvo.item, trilhaObj: alvo.trilha });
  agendar();
}

export function escolherVarios(lista: Selecao[]): void {
  TL.selecaoMultipla = lista;
  TL.aoSelecionarVarios?.(lista);
  agendar();
}

export function naMultipla(alvo: AlvoDeItem): boolean {
  return alvo.tipo === 'clipe' && TL.selecaoMultipla.some((lugar) => aponta(lugar, alvo));
}

/** Takes the clip into the multiple selection or out of it. A clip selected alone is its first member, and the main one is in it. */
export function alternar(alvo: AlvoDeClipe): void {
  const sozinho = TL.selecao?.tipo === 'clipe' ? [{ ...TL.selecao }] : [];
  const antes = TL.selecaoMultipla.length ? TL.selecaoMultipla : sozinho;
  const outros = antes.filter((lugar) => !aponta(lugar, alvo));
  const lista = outros.length < antes.length ? outros : [...antes, lugarDe(alvo)];
  const principal = lista.find(
    ({ trilha, indice }) => trilha === TL.selecao?.trilha && indice === TL.selecao.indice,
  );
  if (lista.length < 2 || !principal) escolher(lista[0] ? clipeNoLugar(lista[0]) : null);
  escolherVarios(lista);
}

/** Selects the clips of one track from the one at `desde` to the one pressed. */
export function estender(desde: Selecao, { trilha, indice }: AlvoDeClipe): void {
  const [de, ate] = [Math.min(desde.indice, indice), Math.max(desde.indice, indice)];
  const lugares = trilha.clipes.map((_, i) => lugarDe({ trilha, tipo: 'clipe', indice: i }));
  escolherVarios(lugares.slice(de, ate + 1));
}

/**
 * The clips that move and trim with this one, unless locked: those selected with it, and of those linked to any of them
 * the ones that follow.
 */
export function clipesJuntos(
  alvo: AlvoDeItem,
  segue: (ligado: Clipe, segurado: Clipe) => boolean = () => true,
): ClipeNaTrilha[] {
  const segurados = clipesSegurados(alvo).map(({ clipe }) => clipe);
  const junto = (clipe: Clipe) =>
    segurados.some((um) => um === clipe || (um.grupo && um.grupo === clipe.grupo && segue(clipe, um)));
  return clipesLivres().filter(({ clipe }) => clipe !== alvo.item && junto(clipe));
}

/** The sound that the held films share with their other halves, unless those go along, at these of the films' edges. */
export function somComOutraMetade(
  alvo: AlvoDeItem,
  lados: readonly Lado[],
  juntos: readonly ClipeNaTrilha[] = [],
): SomPartilhado[] {
  if (alvo.trilha.tipo !== 'video') return [];
  const filmes = clipesSegurados(alvo).flatMap(({ trilha, clipe }) => (trilha.tipo === 'video' ? clipe : []));
  const levados = new Set<unknown>(juntos.map(({ clipe }) => clipe));
  const outros = trilhas()
    .flatMap((uma) => (uma.tipo === 'video' ? uma.clipes : []))
    .filter((filme) => !levados.has(filme));
  return somPartilhado({ trilhas: [...trilhas()] }, filmes, { lados, outros });
}

/** The clip under the pointer, and those selected with it. */
function clipesSegurados(alvo: AlvoDeItem): ClipeNaTrilha[] {
  if (alvo.tipo !== 'clipe') return [];
  const escolhidos = new Set(naMultipla(alvo) ? TL.selecaoMultipla.map((um) => clipeNoLugar(um)?.item) : []);
  return clipesLivres().filter(({ clipe }) => clipe === alvo.item || escolhidos.has(clipe));
}

function clipesLivres(): ClipeNaTrilha[] {
  return trilhas()
    .filter(({ trancada, tipo }) => !trancada && tipo !== 'texto')
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ clipe, trilha })));
}

/** A drag that changes nothing must leave the sound in one piece. */
export function dividirSom(sons: readonly SomPartilhado[], dividir: boolean): void {
  if (!sons.length) return;
  mantendoSelecao(() => {
    for (const { trilha, inteiro, dividido } of sons) trilha.clipes = dividir ? dividido : inteiro;
  });
}

export function lugarDe({ trilha, tipo, indice }: Omit<Escolhido, 'item'>): Selecao {
  return { trilha: trilha.id, tipo, indice };
}

function aponta(lugar: Selecao, { trilha, indice }: AlvoDeItem): boolean {
  return lugar.trilha === trilha.id && lugar.indice === indice;
}

function clipeNoLugar({ trilha: id, indice }: Selecao): Escolhido | null {
  const trilha = trilhas().find((uma) => uma.id === id);
  const item = trilha?.clipes[indice];
  return trilha && item ? { trilha, tipo: 'clipe', indice, item } : null;
}
