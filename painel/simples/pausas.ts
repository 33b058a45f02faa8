// The first step of the recipe: takes the pauses out of every clip in which somebody speaks.

import {
  type ClipeNaTrilha,
  criarGravadosJuntos,
  emSincronia,
  porMedirAoLado,
  somDosOutros,
  trechoNoArquivo,
  unidos,
} from '../../comum/clipes.ts';
import { dizAlgo } from '../../comum/ouvidos.ts';
import { dentroDe, segundosFora, valeCortar } from '../../comum/pausas.ts';
import {
  type Clipe,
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
export type Corte = ClipeNaTrilha & { trechos: Trecho[] };

type Filme = Pick<Projeto, 'trilhas'>;

/** What has to be measured before the pauses can be cut. */
export function arquivosPorMedir(
  filme: Filme,
  { falas, comSom }: Pick<Sabido, 'falas' | 'comSom'>,
): string[] {
  const ouvidos = clipesOuvidos(filme);
  const falados = clipesFalados(filme, falas);
  const sons = falados.flatMap((lugar) => [lugar, ...sonsPorCima(ouvidos, lugar)]);
  const aoLado = porMedirAoLado(filme, [...falados, ...imagensMudas(filme, ouvidos)], comSom);
  return [...new Set([...sons.map(({ clipe }) => clipe.caminho), ...aoLado])];
}

/**
 * A pause is where nobody speaks, on whatever track. Clips whose words nobody hears have none, unless a microphone has
 * recorded them better. Where nobody has heard the file, its sound decides.
 */
export function cortesDoFilme(filme: Filme, { falas, comSom }: Pick<Sabido, 'falas' | 'comSom'>): Corte[] {
  const ditas = ditasDe(filme, falas);
  const falam = new Set(ditas.map(({ clipe }) => clipe));
  const ouvidos = clipesOuvidos(filme);
  const soam = new Set(ouvidos.map(({ clipe }) => clipe));
  const gravadosCom = criarGravadosJuntos(filme, comSom);
  const cortados = new Set<Clipe>();
  return [...clipesFalados(filme, falas), ...imagensMudas(filme, ouvidos)].flatMap((lugar) => {
    const { clipe } = lugar;
    const [de, ate] = [clipe.entrada, fimNoArquivo(clipe)];
    const juntos = gravadosCom(lugar);
    const calado = ({ clipe: um }: ClipeNaTrilha): boolean =>
      Boolean(falas.get(um.caminho)) && !falam.has(um);
    // What was recorded together is cut once.
    if (cortados.has(clipe) || [lugar, ...juntos].filter((um) => soam.has(um.clipe)).every(calado)) return [];
    const outros = sonsPorCima(ouvidos, lugar).filter((som) => !juntos.some((um) => um.clipe === som.clipe));
    const vozes = outros.flatMap((som) => falaDe(som.clipe, ditas)).map((voz) => trechoNoArquivo(clipe, voz));
    const ficam = [...(comSom.get(clipe.caminho) ?? []), ...somDosOutros(clipe, juntos, comSom), ...vozes];
    const trechos = dentroDe(unidos(ficam), de, ate);
    if (!valeCortar({ trechos, removido: segundosFora(trechos, ate - de) })) return [];
    for (const um of juntos) cortados.add(um.clipe);
    return { ...lugar, trechos };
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

/** Pictures that nobody hears, as a camera beside microphones. Their files still tell the pauses. */
function imagensMudas({ trilhas }: Filme, ouvidos: readonly ClipeNaTrilha[]): ClipeNaTrilha[] {
  return trilhas
    .filter(({ tipo, trancada, oculta }) => tipo === 'video' && !trancada && !oculta)
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .filter(({ clipe }) => !ouvidos.some((som) => som.clipe === clipe || emSincronia(som.clipe, clipe)));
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

/** Up to its last word: a cut in between would part what follows from the picture. */
function falaDe(clipe: Clipe, ditas: readonly Dita[]): Trecho[] {
  const ultima = ditas.findLast((dita) => dita.clipe === clipe);
  return ultima ? [{ inicio: clipe.inicio, fim: ultima.fim }] : [];
}
