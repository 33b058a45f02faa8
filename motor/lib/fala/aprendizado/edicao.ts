// Learns from a caption that the person corrected: which of their words took the place of what was heard.

import type { TrocaAprendida } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { normalizar, semelhanca } from '../fonetica.ts';
import { curta, ensinarCorrecao } from './ensinar.ts';
import type { Aprendizado } from './estado.ts';

/** From here on, one may be the other misheard; below, the person wrote something else. */
const MESMA_COISA = 0.45;
/** The table of a comparison grows with the square of the texts. No caption has as many words. */
const MAIOR_TABELA = 1_000_000;

/** Gives what was learned. */
export function aprenderDeEdicao(estado: Aprendizado, antes: string, depois: string): TrocaAprendida[] {
  const passos = alinhar(palavrasDe(antes), palavrasDe(depois));
  return trechosMudados(passos).flatMap(({ de, ate }) => {
    const trecho = passos.slice(de, ate);
    const ouvido = juntar(trecho.filter(({ tipo }) => tipo === 'tirada'));
    const correto = juntar(trecho.filter(({ tipo }) => tipo === 'posta'));
    // Only added or only removed, words say nothing about how they were heard.
    if (!ouvido || !correto || !curta(ouvido) || !curta(correto)) return [];
    const nota = semelhanca(ouvido, correto);
    if (nota < MESMA_COISA) return [];
    const ensinada = ensinarCorrecao(estado, ouvido, correto, contextoDe(passos, de, ate));
    return ensinada ? [{ de: ouvido, para: correto, nota: arredondar(nota, 3) }] : [];
  });
}

/** A kept word is spelled as it was before. */
type Passo = { tipo: 'igual' | 'tirada' | 'posta'; palavra: string };

function palavrasDe(texto: string): string[] {
  return texto.split(/\s+/).filter(Boolean);
}

/** How one list of words becomes the other, with as many kept as possible. */
function alinhar(antes: readonly string[], depois: readonly string[]): Passo[] {
  if (antes.length * depois.length > MAIOR_TABELA) return [];
  const a = antes.map(normalizar);
  const b = depois.map(normalizar);
  const comuns = tabelaDeComuns(a, b);
  const passos: Passo[] = [];
  let i = a.length;
  let j = b.length;
  while (i > 0 || j > 0) {
    if (i > 0 && j > 0 && a[i - 1] === b[j - 1]) {
      passos.push({ tipo: 'igual', palavra: antes[--i]! });
      j--;
    } else if (j === 0 || (i > 0 && comuns[i - 1]![j]! >= comuns[i]![j - 1]!)) {
      passos.push({ tipo: 'tirada', palavra: antes[--i]! });
    } else {
      passos.push({ tipo: 'posta', palavra: depois[--j]! });
    }
  }
  return passos.reverse();
}

/** At [i][j] the most words that the first i and the first j have in common, in the same order. */
function tabelaDeComuns(a: readonly string[], b: readonly string[]): number[][] {
  const tabela = [Array<number>(b.length + 1).fill(0)];
  for (const palavra of a) {
    const acima = tabela.at(-1)!;
    const linha = [0];
    for (const [j, outra] of b.entries())
      linha.push(palavra === outra ? acima[j]! + 1 : Math.max(acima[j + 1]!, linha[j]!));
    tabela.push(linha);
  }
  return tabela;
}

/** The longest stretches without a kept word. */
function trechosMudados(passos: readonly Passo[]): { de: number; ate: number }[] {
  const trechos: { de: number; ate: number }[] = [];
  for (const [i, { tipo }] of passos.entries()) {
    if (tipo === 'igual') continue;
    const atual = trechos.at(-1);
    if (atual?.ate === i) atual.ate++;
    else trechos.push({ de: i, ate: i + 1 });
  }
  return trechos;
}

/** Up to two kept words on each side. */
function contextoDe(passos: readonly Passo[], de: number, ate: number): string | null {
  const iguais = (lado: readonly Passo[]) => lado.filter(({ tipo }) => tipo === 'igual');
  const antes = iguais(passos.slice(Math.max(0, de - 2), de));
  const depois = iguais(passos.slice(ate, ate + 3)).slice(0, 2);
  return juntar([...antes, ...depois]) || null;
}

function juntar(passos: readonly Passo[]): string {
  return passos.map(({ palavra }) => palavra).join(' ');
}
