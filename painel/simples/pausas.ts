// The first step of the recipe: takes the pauses out of every clip in which somebody speaks.

import {
  type ClipeNaTrilha,
  emSincronia,
  trechoNaTimeline,
  trechoNoArquivo,
  vaosEntre,
} from '../../comum/clipes.ts';
import { dizAlgo } from '../../comum/ouvidos.ts';
import { dentroDe, segundosFora, valeCortar } from '../../comum/pausas.ts';
import {
  type Clipe,
  duracaoNaTimeline,
  emComum,
  fimNoArquivo,
  MENOR_TRECHO,
  type Projeto,
  type Trecho,
  trechoDoClipe,
} from '../../comum/projeto.ts';
import { clipesOuvidos, type Dita, ditasDe, type Falas } from './ouvidas.ts';
import type { Sabido } from './perguntas.ts';

/** A clip, and what stays of its file. */
export type Corte = ClipeNaTrilha & {
  trechos: Trecho[];
  /** The files that other microphones have recorded meanwhile: they are cut with it. */
  juntos: string[];
};

type Filme = Pick<Projeto, 'trilhas'>;

/** Another microphone runs along with at least so much of a clip, and fills no more than so much of its pauses. */
const MESMO_MOMENTO = { corre: 0.8, soaNasPausas: 0.3 };

/** What has to be measured before the pauses can be cut. */
export function arquivosPorMedir(filme: Filme, falas: Falas): string[] {
  const ouvidos = clipesOuvidos(filme);
  const sons = clipesFalados(filme, falas).flatMap((lugar) => [lugar, ...sonsPorCima(ouvidos, lugar)]);
  return [...new Set(sons.map(({ clipe }) => clipe.caminho))];
}

/**
 * A pause is where nobody speaks, on whatever track. Clips whose words nobody hears have none, unless another microphone
 * has recorded them better. Where nobody has heard the file, its sound decides.
 */
export function cortesDoFilme(filme: Filme, { falas, comSom }: Pick<Sabido, 'falas' | 'comSom'>): Corte[] {
  const ditas = ditasDe(filme, falas);
  const falam = new Set(ditas.map(({ clipe }) => clipe));
  const ouvidos = clipesOuvidos(filme);
  return clipesFalados(filme, falas).flatMap((lugar) => {
    const { clipe } = lugar;
    const [de, ate] = [clipe.entrada, fimNoArquivo(clipe)];
    const comVoz = comSom.get(clipe.caminho) ?? [];
    const pausas = vaosEntre(comVoz, de, ate).map((vao) => trechoNaTimeline(clipe, vao));
    const sons = sonsPorCima(ouvidos, lugar);
    const juntos = sons.filter(
      (som) =>
        !som.trilha.trancada &&
        emComum(trechoDoClipe(som.clipe), trechoDoClipe(clipe)) >
          MESMO_MOMENTO.corre * duracaoNaTimeline(clipe) &&
        pausaJunto(som.clipe, comSom.get(som.clipe.caminho) ?? [], pausas),
    );
    if (falas.get(clipe.caminho) && ![lugar, ...juntos].some((um) => falam.has(um.clipe))) return [];
    const vozes = sons
      .filter((som) => !juntos.includes(som))
      .flatMap((som) => falaDe(som.clipe, ditas))
      .map((voz) => trechoNoArquivo(clipe, voz));
    const ficam = [...comVoz, ...vozes].sort((a, b) => a.inicio - b.inicio);
    const trechos = dentroDe(vaosEntre(vaosEntre(ficam, de, ate), de, ate), de, ate);
    if (!valeCortar({ trechos, removido: segundosFora(trechos, ate - de) })) return [];
    return { ...lugar, trechos, juntos: juntos.map((som) => som.clipe.caminho) };
  });
}

/**
 * Films in which somebody speaks, as far as anybody has heard them. One whose sound was separated is cut by way of that.
 * Narrations and songs stay whole.
 */
function clipesFalados(filme: Filme, falas: Falas): ClipeNaTrilha[] {
  const imagens = filme.trilhas.filter(({ tipo }) => tipo === 'video');
  const soltas = imagens.filter(({ trancada }) => !trancada).flatMap(({ clipes }) => clipes);
  return clipesOuvidos(filme).filter(({ trilha, clipe }) => {
    const palavras = falas.get(clipe.caminho);
    return (
      !trilha.trancada &&
      (!palavras || dizAlgo(clipe, palavras)) &&
      (imagens.includes(trilha) || soltas.some((imagem) => emSincronia(imagem, clipe)))
    );
  });
}

/** What is heard over a clip, but for its own sound. */
function sonsPorCima(ouvidos: readonly ClipeNaTrilha[], { trilha, clipe }: ClipeNaTrilha): ClipeNaTrilha[] {
  const trecho = trechoDoClipe(clipe);
  return ouvidos.filter(
    (som) =>
      som.trilha !== trilha &&
      emComum(trechoDoClipe(som.clipe), trecho) > MENOR_TRECHO &&
      !(clipe.grupo && som.clipe.grupo === clipe.grupo) &&
      !emSincronia(som.clipe, clipe),
  );
}

/** Whether a sound is silent where the clip is: another microphone has recorded the same moment. */
function pausaJunto(som: Clipe, comSom: readonly Trecho[], pausas: readonly Trecho[]): boolean {
  const dele = trechoDoClipe(som);
  const total = soma(pausas.map((pausa) => emComum(pausa, dele)));
  const soa = comSom.map((trecho) => trechoNaTimeline(som, trecho));
  const cheias = soma(pausas.flatMap((pausa) => soa.map((trecho) => emComum(trecho, pausa))));
  return total > 0 && cheias < MESMO_MOMENTO.soaNasPausas * total;
}

/** Up to its last word: a cut in between would part what follows from the picture. */
function falaDe(clipe: Clipe, ditas: readonly Dita[]): Trecho[] {
  const ultima = ditas.findLast((dita) => dita.clipe === clipe);
  return ultima ? [{ inicio: clipe.inicio, fim: ultima.fim }] : [];
}

const soma = (segundos: readonly number[]): number =>
  segundos.reduce((total, um) => total + Math.max(0, um), 0);
