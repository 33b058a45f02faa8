// How captions look, whatever they say: new ones look like most of those that the film has.

import { acendePalavras, ehLegenda, veioDeSrt } from '../legendas.ts';
import type { Cartela, Projeto } from '../projeto/tipos.ts';
import { ditasDe } from './ditas.ts';
import { CAMPOS_DO_MODELO, comAnimacao } from './modelos.ts';

/** The fields that say how a card looks. */
const JEITO = [...CAMPOS_DO_MODELO, 'deslocaX', 'deslocaY', 'fonte', 'maiusculas'] as const;

type Formato = { modo: 'dinamica' | 'bloco'; palavras: number };

type Visual = Partial<Pick<Cartela, (typeof JEITO)[number]>>;

/** Those of what the film says. Captions from a file may be in another language, and are seldom dressed alike. */
export function legendasDaFala({ trilhas }: Pick<Projeto, 'trilhas'>): Cartela[] {
  return trilhas.flatMap(({ textos }) => textos.filter((uma) => ehLegenda(uma) && !veioDeSrt(uma)));
}

/** These without the lines of a file that stand beside others. Where all came from a file, they are what is read. */
export function semTraducao(legendas: readonly Cartela[]): readonly Cartela[] {
  const daFala = legendas.filter((uma) => !veioDeSrt(uma));
  return daFala.length ? daFala : legendas;
}

export function visualDaCartela(cartela: Cartela): Visual {
  return Object.fromEntries(JEITO.map((campo) => [campo, cartela[campo]]));
}

/** That of most of them, for captions that are to stand beside them or in their place. Undefined without any. */
export function visualDasLegendas(legendas: readonly Cartela[]): Visual | undefined {
  const vezes = new Map<string, { visual: Visual; quantas: number }>();
  for (const visual of legendas.map(visualDaCartela)) {
    const nome = JSON.stringify(visual);
    vezes.set(nome, { visual, quantas: (vezes.get(nome)?.quantas ?? 0) + 1 });
  }
  return [...vezes.values()].sort((a, b) => b.quantas - a.quantas)[0]?.visual;
}

export function comVisual(cartela: Cartela, visual: Visual): Cartela {
  return comAnimacao({ ...cartela, ...visual }, visual.animacao ?? cartela.animacao);
}

/** Whether most of them write in capitals. Undefined where nothing tells, as in numbers, many scripts, and words of one letter. */
export function emCapitais(legendas: readonly Pick<Cartela, 'texto'>[]): boolean | undefined {
  const textos = legendas
    .map(({ texto }) => texto)
    .filter((texto) => /\p{L}{2}/u.test(texto) && texto.toLowerCase() !== texto.toUpperCase());
  if (!textos.length) return undefined;
  return textos.filter((texto) => texto === texto.toUpperCase()).length > textos.length / 2;
}

/**
 * How the words of most of them stand together: as phrases, or a few at a time, in capitals or lit up one by one. Phrases may
 * light up, too. Undefined without any.
 */
export function formatoDasLegendas(legendas: readonly Cartela[]): Formato | undefined {
  if (!legendas.length) return undefined;
  const palavras = palavrasNas(legendas);
  const altas = emCapitais(legendas);
  const aosPoucos = acendem(legendas) ? altas || !saoFrases(legendas) : (altas ?? palavras < 3);
  return { modo: aosPoucos ? 'dinamica' : 'bloco', palavras };
}

/** Whether new ones that stand together so can look like these. What lights up phrases suits single words, too. */
export function servemDeExemplo(legendas: readonly Cartela[], modo: string | undefined): boolean {
  return formatoDasLegendas(legendas)?.modo === modo || (modo === 'dinamica' && acendem(legendas));
}

function acendem(legendas: readonly Cartela[]): boolean {
  return legendas.filter(({ animacao }) => acendePalavras(animacao)).length > legendas.length / 2;
}

/** Many phrases are short, too. Somebody may have joined a few of other captions. */
function saoFrases(legendas: readonly Cartela[]): boolean {
  return legendas.filter((uma) => ouvidasEm(uma) > 3).length > legendas.length / 10;
}

/** What was typed beside a word that is said doesn't count. */
function ouvidasEm(legenda: Cartela): number {
  return ditasDe(legenda).filter(({ posta, ouvida }) => !posta && ouvida !== '').length;
}

/** Captions of three words also hold the one or two that are left of a sentence. */
function palavrasNas(legendas: readonly Cartela[]): number {
  const poucas = legendas.filter(({ ritmo }) => ritmo === 'rajada');
  if (poucas.length <= legendas.length / 2) return 3;
  const comUma = poucas.filter((uma) => ouvidasEm(uma) === 1);
  return comUma.length > poucas.length / 2 ? 1 : 2;
}
