// Learns from a caption that the person corrected: which of their words took the place of what was heard.

import { mantida, type Passo, trechosMudados } from '../../../../comum/alinhar.ts';
import type { CartelasVizinhas, TrocaAprendida } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { alinharFalas } from '../alinhar.ts';
import { semelhanca } from '../fonetica.ts';
import { curta } from './ensinar.ts';
import type { Aprendizado } from './estado.ts';
import { formasDe, palavrasDe } from './formas.ts';
import { reescreverTermos } from './grafia.ts';
import { aprenderLicao, desaprenderLicao, type Licao } from './licoes.ts';

/** From here on, one may be the other misheard; below, the person wrote something else. */
const MESMA_COISA = 0.45;
/** Words on either side that tell where a correction holds. */
const EM_VOLTA = 2;

/**
 * Gives what was learned. `vizinhas` is what the cards on either side say, and `ouvido` the text before any edit: what an earlier
 * one has taught of these words holds no more.
 */
export function aprenderDeEdicao(
  estado: Aprendizado,
  antes: string,
  depois: string,
  vizinhas?: CartelasVizinhas,
  ouvido = antes,
): TrocaAprendida[] {
  for (const licao of licoesDe(ouvido, antes, vizinhas)) desaprenderLicao(estado, licao);
  const trocas = licoesDe(ouvido, depois, vizinhas)
    .filter((licao) => aprenderLicao(estado, licao))
    .map(({ ouvido, correto, nota }) => ({ de: ouvido, para: correto, nota: arredondar(nota, 3) }));
  return [...trocas, ...reescreverTermos(estado, { antes, depois, vizinhas })];
}

/** Takes back what was learned from an edit that the person has undone. */
export function desaprenderEdicao(
  estado: Aprendizado,
  antes: string,
  depois: string,
  vizinhas?: CartelasVizinhas,
  ouvido = antes,
): void {
  for (const licao of licoesDe(ouvido, depois, vizinhas)) desaprenderLicao(estado, licao);
  for (const licao of licoesDe(ouvido, antes, vizinhas)) aprenderLicao(estado, licao);
  reescreverTermos(estado, { antes: depois, depois: antes, vizinhas, desfeita: true });
}

function licoesDe(
  antes: string,
  depois: string,
  vizinhas: CartelasVizinhas = { antes: '', depois: '' },
): (Licao & { nota: number })[] {
  const passos = [
    ...palavrasDe(vizinhas.antes).map(mantida),
    ...alinharFalas(palavrasDe(antes), palavrasDe(depois)),
    ...palavrasDe(vizinhas.depois).map(mantida),
  ];
  const emMaiusculas = !passos.some(({ palavra }) => /\p{Ll}/u.test(palavra));
  return trechosMudados(passos).flatMap(({ de, ate }) => {
    const trecho = passos.slice(de, ate);
    const antesDele = passos.slice(0, de).filter(({ tipo }) => tipo !== 'tirada');
    const depoisDele = passos.slice(ate).filter(({ tipo }) => tipo !== 'posta');
    const tiradas = trecho.filter(({ tipo }) => tipo === 'tirada');
    const postas = trecho.filter(({ tipo }) => tipo === 'posta');
    // Only added or only removed, words say nothing about how they were heard.
    if (!tiradas.length || !postas.length || !curta(juntar(tiradas)) || !curta(juntar(postas))) return [];
    const frase = { anterior: antesDele.at(-1)?.palavra, emMaiusculas };
    const { correto, ouvido, inicio, fim } = formasDe(tiradas.map(daPalavra), postas.map(daPalavra), frase);
    const nota = semelhanca(ouvido, correto);
    if (nota < MESMA_COISA) return [];
    const contexto = juntar([
      ...[...antesDele, ...tiradas.slice(0, inicio)].slice(-EM_VOLTA),
      ...[...tiradas.slice(fim), ...depoisDele].slice(0, EM_VOLTA),
    ]);
    return [{ ouvido, correto, contexto: contexto || null, nota }];
  });
}

function daPalavra({ palavra }: Passo): string {
  return palavra;
}

function juntar(passos: readonly Passo[]): string {
  return passos.map(daPalavra).join(' ');
}
