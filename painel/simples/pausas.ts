// The first step of the recipe: takes the pauses out of every clip in which somebody speaks.

import type { PalavraFalada } from '../../comum/api.ts';
import {
  type ClipeNaTrilha,
  type ComSom,
  criarGravadosJuntos,
  emSincronia,
  porMedirAoLado,
  somDosOutros,
  trechoNaTimeline,
  trechoNoArquivo,
  unidos,
  vaosEntre,
} from '../../comum/clipes.ts';
import { clipesOuvidos, type Dita, ditasDe, quemFala } from '../../comum/falas.ts';
import { limitar } from '../../comum/numeros.ts';
import { picoEntre } from '../../comum/onda.ts';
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
import type { Sabido } from './perguntas.ts';

/** A clip, and what stays of its file. */
export type Corte = ClipeNaTrilha & { trechos: Trecho[] };

type Filme = Pick<Projeto, 'trilhas'>;
type Medidos = Pick<Sabido, 'falas' | 'comSom'> & Partial<Pick<Sabido, 'ondas'>>;

/** Seconds. In what is shorter and holds no word, the picture only flashes. */
const CURTO = 0.5;
/** A sound with less than this share of a quiet word's peak is noise: that is 15 dB, and a soft laugh lies some 10 dB under the voice. */
const SOB_A_FALA = 0.18;
/** The share of the words that may have been heard where nobody speaks: they don't tell how loud a quiet word is. */
const FORA_DO_LUGAR = 0.1;

/** What has to be measured before the pauses can be cut: first what tells who was recorded together, then who speaks. */
export function arquivosPorMedir(filme: Filme, sabido: Pick<Sabido, 'falas' | 'comSom'>): string[] {
  const lugares = clipesCortaveis(filme);
  const aoLado = porMedirAoLado(filme, lugares, sabido.comSom);
  if (aoLado.length) return aoLado;
  return [...new Set(lugares.filter(quemFala(filme, sabido)).map(({ clipe }) => clipe.caminho))];
}

/** The files that have short sounds without a word: their waveforms tell which of these are noise. */
export function arquivosComSonsSemPalavra({ falas, comSom }: Medidos): string[] {
  return [...comSom].flatMap(([caminho, trechos]) => {
    const palavras = falas.get(caminho);
    return palavras?.length && trechos.some(semPalavraEm(palavras)) ? caminho : [];
  });
}

/** A pause is where nobody speaks, on whatever track. Clips in which nobody does have none. */
export function cortesDoFilme(filme: Filme, sabido: Medidos): Corte[] {
  const { falas, comSom } = sabido;
  const daFala = semRuidos(sabido);
  const ditas = ditasDe(filme, falas);
  const ouvidos = clipesOuvidos(filme);
  const fala = quemFala(filme, { falas, comSom });
  const gravadosCom = criarGravadosJuntos(filme, comSom);
  const cortados = new Set<Clipe>();
  return clipesCortaveis(filme).flatMap((lugar) => {
    const { clipe } = lugar;
    // What was recorded together is cut once.
    if (cortados.has(clipe) || !fala(lugar)) return [];
    const [de, ate] = [clipe.entrada, fimNoArquivo(clipe)];
    const juntos = gravadosCom(lugar);
    const outros = sonsPorCima(ouvidos, lugar).filter((som) => !juntos.some((um) => um.clipe === som.clipe));
    const vozes = outros.flatMap((som) => falaDe(som.clipe, ditas)).map((voz) => trechoNoArquivo(clipe, voz));
    const ficam = [...(daFala.get(clipe.caminho) ?? []), ...somDosOutros(clipe, juntos, daFala), ...vozes];
    const trechos = dentroDe(unidos(ficam), de, ate);
    if (!valeCortar({ trechos, removido: segundosFora(trechos, ate - de) })) return [];
    for (const um of juntos) cortados.add(um.clipe);
    return { ...lugar, trechos };
  });
}

/** Tells at which second of the film a moment is once these cuts are made. */
export function semPausas(cortes: readonly Corte[]): (t: number) => number {
  const saem = cortes.flatMap(({ clipe, trechos }) => {
    const { inicio, fim } = trechoDoClipe(clipe);
    const ficam = trechos.map((trecho) => trechoNaTimeline(clipe, trecho));
    return vaosEntre(ficam, inicio, fim);
  });
  return (t) => saem.reduce((agora, { inicio, fim }) => agora - limitar(t - inicio, 0, fim - inicio), t);
}

/**
 * Without the moments in which the noise of a street rises above silence. A laugh, a clap or a word that was not understood is louder,
 * and stays. So does all sound of a file that nobody has heard, or whose waveform was not read.
 */
function semRuidos({ falas, comSom, ondas }: Medidos): ComSom {
  return new Map(
    [...comSom].map(([caminho, trechos]) => {
      const [palavras, onda] = [falas.get(caminho), ondas?.get(caminho)];
      if (!palavras || !onda) return [caminho, trechos];
      const picos = palavras.map(({ de, ate }) => picoEntre(onda, de, ate)).sort((a, b) => a - b);
      const baixa = picos[Math.floor(picos.length * FORA_DO_LUGAR)] ?? 0;
      const semPalavra = semPalavraEm(palavras);
      const ehRuido = (trecho: Trecho): boolean =>
        semPalavra(trecho) && picoEntre(onda, trecho.inicio, trecho.fim) < baixa * SOB_A_FALA;
      return [caminho, trechos.filter((trecho) => !ehRuido(trecho))];
    }),
  );
}

/** Tells which sounds are short and hold no word. */
function semPalavraEm(palavras: readonly PalavraFalada[]): (trecho: Trecho) => boolean {
  return ({ inicio, fim }) =>
    fim - inicio < CURTO && !palavras.some(({ de, ate }) => de < fim && ate > inicio);
}

/**
 * The pictures of the film. One whose sound was separated is cut by way of that. One that nobody hears, as a camera beside
 * microphones, comes last: its file still tells the pauses. Narrations and songs stay whole.
 */
function clipesCortaveis(filme: Filme): ClipeNaTrilha[] {
  const imagens = filme.trilhas
    .filter(({ tipo, trancada }) => tipo === 'video' && !trancada)
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })));
  const ouvidos = clipesOuvidos(filme);
  const sons = ouvidos.filter(
    ({ trilha, clipe }) =>
      !trilha.trancada &&
      (trilha.tipo === 'video' || imagens.some((imagem) => emSincronia(imagem.clipe, clipe))),
  );
  const mudas = imagens.filter(
    ({ trilha, clipe }) => !trilha.oculta && !ouvidos.some((som) => emSincronia(som.clipe, clipe)),
  );
  return [...sons, ...mudas];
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
