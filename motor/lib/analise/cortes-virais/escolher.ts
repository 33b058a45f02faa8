// Ranks the stretches of a talk and takes the best that don't overlap. Pure: words and levels are given.

import { chave } from '../../../../comum/a-traduzir.ts';
import type { AnaliseViral, CorteViral, PalavraFalada } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { textoDe } from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { intervalo } from '../palavras.ts';
import {
  type Candidato,
  candidatosPorPalavra,
  candidatosPorSentenca,
  comRespiro,
  EPSILON,
  type Janela,
  TOLERANCIA_DURACAO,
} from './candidatos.ts';
import type { Curva } from './energia.ts';
import { medirFala, type Nota, pontuar } from './pontuar.ts';
import { sentencasDe } from './sentencas.ts';

/**
 * With `duracao` null, the limits are `minDur` and `maxDur`; otherwise a candidate must also come
 * close to that one length. `quantos` is a ceiling, and fewer cuts come back when no more fit.
 */
export type Procura = Janela & { quantos: number };

type Pontuado = Candidato & Nota;

/** `escritas` are the same words as the person writes them: the cuts are chosen by what was heard. */
export function escolherCortes(
  palavras: readonly PalavraCronometrada[],
  curva: Curva,
  procura: Procura,
  escritas: readonly PalavraFalada[] = palavras,
): AnaliseViral {
  const { minDur, maxDur, duracao, quantos } = procura;
  const sentencas = sentencasDe(palavras);
  // Measured once for the whole talk, so that each candidate is scored against the same density
  // and loudness.
  const fala = medirFala(palavras, sentencas, curva);
  const comNota = (candidato: Candidato): Pontuado => ({ ...candidato, ...pontuar(candidato, fala) });

  const inteiros = candidatosPorSentenca(sentencas, procura).map(comNota).sort(porPontos);
  // Cuts inside sentences join in when one length is asked for, or when whole sentences fill too
  // few places: 3 that fit where 5 are wanted.
  const porPalavra = duracao !== null || semSobrepor(inteiros, quantos).length < quantos;
  // Both kinds compete in one list, and at equal points the shorter goes first. EPSILON allows for
  // the error of subtracting floats.
  const candidatos = inteiros
    .concat(porPalavra ? candidatosPorPalavra(palavras, sentencas, procura).map(comNota) : [])
    .filter(({ de, ate }) => duracao === null || Math.abs(ate - de - duracao) <= TOLERANCIA_DURACAO + EPSILON)
    .sort((a, b) => porPontos(a, b) || intervalo(a.de, a.ate) - intervalo(b.de, b.ate));
  if (!candidatos.length)
    return semCortes(
      palavras,
      `nenhum trecho de fala contínua entre ${arredondar(minDur, 3)} e ${arredondar(maxDur, 3)} s — ` +
        'diminua a duração mínima ou aumente a máxima',
    );

  const fimDoSom = curva.at(-1)?.t ?? 0;
  // Breathing room comes after the choice, so neither the points nor the overlap test see it. The
  // answer runs in order of time, not of points.
  const escolhidos = semSobrepor(candidatos, quantos)
    .sort((a, b) => a.de - b.de)
    .map((escolhido) => comRespiro(escolhido, palavras, procura, fimDoSom));
  return {
    duracao: fimDaFala(palavras),
    sentencas: sentencas.length,
    ...(porPalavra && { porPalavra }),
    cortes: escolhidos.map((escolhido) => corteDe(escolhido, palavras, escritas)),
  };
}

export function semCortes(palavras: readonly PalavraCronometrada[], aviso: string): AnaliseViral {
  return { duracao: fimDaFala(palavras), cortes: [], aviso };
}

function porPontos(a: Nota, b: Nota): number {
  return b.pontos - a.pontos;
}

/** The first ones that overlap none before them. Cuts that only touch don't overlap. */
function semSobrepor(candidatos: readonly Pontuado[], quantos: number): Pontuado[] {
  const escolhidos: Pontuado[] = [];
  // Relies on the best coming first, and gives up nothing once taken: a stretch of 10 to 40 s
  // keeps out both 5 to 20 and 30 to 50, even if those two have more points together.
  for (const candidato of candidatos) {
    if (escolhidos.length >= quantos) break;
    const cruza = ({ de, ate }: Candidato) => candidato.de < ate - EPSILON && de < candidato.ate - EPSILON;
    if (!escolhidos.some(cruza)) escolhidos.push(candidato);
  }
  return escolhidos;
}

function fimDaFala(palavras: readonly PalavraCronometrada[]): number {
  return palavras.at(-1)?.ate ?? 0;
}

function corteDe(
  escolhido: Pontuado,
  palavras: readonly PalavraCronometrada[],
  escritas: readonly PalavraFalada[],
): CorteViral {
  const { de, ate, pontos, motivos } = escolhido;
  // A taught term may stand for several words that were heard.
  const ditas = escritas.filter(ditaEm(de, ate));
  // `dur` is rounded by itself and may differ from the rounded ends: 1.004 to 3.996 gives 1 and 4,
  // but 2.99. Inside `palavras`, `de` and `ate` are the word's own, so `ouvida` is what was heard
  // under that word.
  return {
    de: arredondar(de, 2),
    ate: arredondar(ate, 2),
    dur: arredondar(ate - de, 2),
    pontos,
    motivos: motivos.length ? motivos : [chave('trecho de fala contínua')],
    texto: textoDe(ditas).slice(0, 400),
    palavras: ditas.map(({ texto, de, ate, corrigido }) => ({
      texto,
      de: arredondar(de, 3),
      ate: arredondar(ate, 3),
      ...(corrigido && { ouvida: textoDe(palavras.filter(ditaEm(de, ate))) }),
    })),
  };
}

/**
 * A word belongs where its middle lies, with the end excluded. One from 4.8 to 5.4 s has its
 * middle at 5.1: a cut that ends at 5 leaves it to one that starts there.
 */
function ditaEm(de: number, ate: number): (palavra: PalavraCronometrada) => boolean {
  return (palavra) => de <= (palavra.de + palavra.ate) / 2 && (palavra.de + palavra.ate) / 2 < ate;
}
