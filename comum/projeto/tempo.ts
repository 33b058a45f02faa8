// Ties a clip's place on the timeline to its file, for whoever can't measure the file first: where the
// cut ends, and which moment of the file stands at which moment of the clip.

import { FRESTA } from '../limites.ts';
import { RE_IMAGEM } from '../midia.ts';
import { arredondar, numero } from '../numeros.ts';
import { escrito } from '../registro.ts';
import { ativa, pontos, tempoDeFonte } from '../velocidade.ts';
import { type Corte, duracaoClipe, tempoParado } from './duracao.ts';
import type { Clipe, Projeto } from './tipos.ts';

/** A span of seconds, of the timeline or of a file. A list of them is in time order, and none overlaps another. */
export type Trecho = { inicio: number; fim: number };

/** No clip or stretch is shorter: a cut that would leave less takes the rest along. */
export const MENOR_TRECHO = 0.05;
/** Seconds of its file that a clip plays at least, by the project's rules: reading a project moves its end. */
export const MENOR_CORTE = 0.1;

/** Seconds. Times that are less apart are the same, and differ by rounding. */
export const TOLERANCIA = 1e-6;
/** Seconds by which a picture may be off without anybody seeing it. */
export const NOTAVEL = 0.04;

export function meioDe({ inicio, fim }: Trecho): number {
  return (inicio + fim) / 2;
}

/** Whether it plays or stands at this moment. At its end, the next one does. */
export function contem({ inicio, fim }: Trecho, t: number): boolean {
  return inicio <= t && t < fim;
}

/** Seconds that both spans hold; negative when they are apart. */
export function emComum(a: Trecho, b: Trecho): number {
  return Math.min(a.fim, b.fim) - Math.max(a.inicio, b.inicio);
}

/** The span that both hold, for those that have any in common. */
export function emAmbos(a: Trecho, b: Trecho): Trecho {
  return { inicio: Math.max(a.inicio, b.inicio), fim: Math.min(a.fim, b.fim) };
}

/** The span that holds all of these, of which there is at least one. */
export function emVolta(trechos: readonly Trecho[]): Trecho {
  return {
    inicio: Math.min(...trechos.map(({ inicio }) => inicio)),
    fim: Math.max(...trechos.map(({ fim }) => fim)),
  };
}

/** The length that a file is taken to have until it is measured. */
const SEM_MEDIDA = 4;

/** Where the cut ends, in seconds of the file. Like the render, it never runs past a measured end. */
export function fimNoArquivo(clipe: Partial<Corte>): number {
  const medida = numero(clipe._duracaoArquivo);
  if (clipe.saida === null || clipe.saida === undefined) return medida > 0 ? medida : SEM_MEDIDA;
  return medida > 0 ? Math.min(numero(clipe.saida), medida) : numero(clipe.saida);
}

/** Seconds of the file that the cut holds, at least `MENOR_TRECHO`. */
export function duracaoBruta(clipe: Partial<Corte>): number {
  return Math.max(MENOR_TRECHO, fimNoArquivo(clipe) - numero(clipe.entrada));
}

/** The render's length of the clip; one whose file is not measured yet still gets a box to be held by. */
export function duracaoNaTimeline(clipe: Partial<Corte>): number {
  return duracaoClipe(clipe, fimNoArquivo(clipe));
}

/** The timeline second at which the clip ends. */
export function fimDoClipe(clipe: Partial<Corte> & Pick<Clipe, 'inicio'>): number {
  return clipe.inicio + duracaoNaTimeline(clipe);
}

/** Where the last picture ends. A film without pictures has no such end. */
export function fimDaImagem({ trilhas }: Pick<Projeto, 'trilhas'>): number {
  const clipes = trilhas.flatMap((trilha) => (trilha.tipo === 'video' ? trilha.clipes : []));
  return clipes.reduce((fim, clipe) => Math.max(fim, fimDoClipe(clipe)), 0) || Number.POSITIVE_INFINITY;
}

/**
 * Seconds of the film that the render makes. Pictures and cards decide, those of hidden tracks too; sound counts only where
 * no clip has a picture, so a song that outlasts the film adds nothing to it.
 */
export function duracaoDoFilme(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  duracaoDe: (clipe: Clipe) => number = duracaoNaTimeline,
): number {
  const comImagem = trilhas.filter(({ tipo }) => tipo !== 'audio');
  const contam = comImagem.some(({ clipes }) => clipes.length) ? comImagem : trilhas;
  const clipes = contam.flatMap((trilha) => trilha.clipes.map((clipe) => clipe.inicio + duracaoDe(clipe)));
  const acaba = Math.max(0, ...clipes);
  const lido = Math.max(0, ...comImagem.flatMap(({ textos }) => textos.map(({ fim }) => fim)));
  // Cards are timed more roughly than clips: the last caption would end the film on a black frame.
  return arredondar(lido > acaba + FRESTA ? lido : acaba, 3);
}

export function trechoDoClipe(clipe: Partial<Corte> & Pick<Clipe, 'inicio'>): Trecho {
  return { inicio: clipe.inicio, fim: fimDoClipe(clipe) };
}

/**
 * The second of the file reached `rel` timeline seconds into the clip, reading forwards whatever `reverso`
 * says. A still stays at its entry. Only a ramp stops at the end of the cut.
 */
export function tempoNoArquivo(clipe: Partial<Corte>, rel: unknown): number {
  const entrada = numero(clipe.entrada);
  if (tempoParado(clipe)) return entrada;
  const dentro = Math.max(0, numero(rel));
  if (!ativa(clipe.envelopeVelocidade)) return entrada + dentro * (numero(clipe.velocidade) || 1);
  const bruta = duracaoBruta(clipe);
  return entrada + Math.min(bruta, tempoDeFonte(pontos(clipe.envelopeVelocidade, bruta), dentro));
}

/**
 * The second of the file that the render shows `rel` seconds into the clip. A reversed clip runs from the
 * end of its cut, and its ramp counts from there: the render turns the cut round before it changes speed. Frozen, it stays
 * there.
 */
export function tempoNoArquivoComReverso(clipe: Partial<Corte & { reverso: boolean }>, rel: unknown): number {
  const adiante = tempoNoArquivo(clipe, rel);
  if (!clipe.reverso || RE_IMAGEM.test(escrito(clipe.caminho))) return adiante;
  const entrada = numero(clipe.entrada);
  return Math.max(entrada, entrada + duracaoBruta(clipe) - (adiante - entrada));
}
