// Finds the music and the noise that the person has laid under the film by hand, such as a song that was dropped on the window with
// the shots. "Fazer tudo" treats music as what "Música" lays, and there a new song takes its place.

import { agrupar } from '../../comum/agrupar.ts';
import { type ClipeNaTrilha, unidos } from '../../comum/clipes.ts';
import { especiePorDuracao, filmados } from '../../comum/cortes.ts';
import { clipesOuvidos, type Dita, ditasDe, type Falas } from '../../comum/falas.ts';
import { MENOR_CANCAO, MENOR_MUSICA } from '../../comum/limites.ts';
import { numero } from '../../comum/numeros.ts';
import { ehNeutra } from '../../comum/ouvidos.ts';
import { dentroDe } from '../../comum/pausas.ts';
import {
  duracaoDoFilme,
  duracaoNaTimeline,
  emAmbos,
  emComum,
  fimDaImagem,
  fimNoArquivo,
  type Projeto,
  type Trecho,
  trechoDoClipe,
} from '../../comum/projeto.ts';
import { type OQueSoa, vozOuCancao } from '../../comum/voz-ou-cancao.ts';
import { type Corte, semPausas } from './pausas.ts';
import type { Sabido } from './perguntas.ts';
import { vozDoFilme } from './voz.ts';

type Filme = Pick<Projeto, 'trilhas'>;
/** All clips of one file. */
type Som = [ClipeNaTrilha, ...ClipeNaTrilha[]];
/** Whether a sound that plays at `tocado` is in the way of what is said over it. */
type Atrapalha = (ditas: readonly Dita[], tocado: readonly Trecho[]) => boolean;
type Ouvidos = Pick<Sabido, 'falas'> & Partial<Pick<Sabido, 'ondas'>>;
type Medidos = Ouvidos & Pick<Sabido, 'volumes'>;

/** A song that was cut to a film shorter than itself plays through at least this part of it. */
const PARTE_DO_FILME = 0.75;
/** Seconds. So much of a voice that was recorded for the film has to be heard: an opening may ring on under the first words. */
const NARRADOS = 2;
/** In the shots themselves, whoever speaks through more of a short song than this talks over it. A few remarks are no talk. */
const PARTE_FALADA = 0.3;
/** Seconds. So does whoever speaks on for so long, also where the rest of the film is silent. */
const FALA_SEGUIDA = 3.5;
/** Seconds. A longer pause ends that. */
const FOLEGO = 1.5;
/** dB. What is so much quieter than the voice is the sound of a room. */
const SALA = 20;

/** What "Fazer tudo" may set: somebody speaks over it, and nobody has set how loud it is. */
export function musicasTrazidas(filme: Filme, sabido: Medidos): ClipeNaTrilha[] {
  return sobVoz(filme, sabido, sonsTrazidos(filme, sabido, 'canção'));
}

/**
 * The same of what isn't the film's music, and stays when that comes: rain and the like, and short songs. `cortes` are the pauses that
 * are about to be cut: without them, a few remarks may fill the film.
 */
export function ruidosECancoesCurtas(
  filme: Filme,
  sabido: Medidos,
  cortes = (): readonly Corte[] => [],
): ClipeNaTrilha[] {
  const curtas = sonsTrazidos(filme, sabido, 'canção', curtosPorBaixo(filme, sabido));
  const momento = semPausas(curtas.some(comoVeio) ? cortes() : []);
  return [
    ...sobVoz(filme, sabido, sonsTrazidos(filme, sabido, 'ruído')),
    ...sobVoz(filme, sabido, curtas, sobConversa(filme, momento)),
  ];
}

/** Those over which somebody speaks, be it a single word. `atrapalha` may ask for more. */
function sobVoz(
  filme: Filme,
  sabido: Medidos,
  sons: readonly ClipeNaTrilha[],
  atrapalha: Atrapalha = (ditas) => ditas.length > 0,
): ClipeNaTrilha[] {
  const trazidos = sons.filter(comoVeio);
  const ditas = ditasDe(semEstes(filme, trazidos), faladas(filme, sabido));
  // A divided song is music in all its pieces.
  return [...agrupar(trazidos, ({ clipe }) => clipe.caminho).values()].flatMap((pedacos) => {
    const tocado = pedacos.map(({ clipe }) => trechoDoClipe(clipe));
    const porCima = tocado.flatMap((trecho) =>
      ditas
        .filter((dita) => emComum(dita, trecho) > 0)
        .map((dita) => ({ ...dita, ...emAmbos(dita, trecho) })),
    );
    return atrapalha(porCima, tocado) ? pedacos : [];
  });
}

/**
 * Asks for a talk, or a narration. What a song plays behind the film's end doesn't count. `momento` tells where a second of the film is
 * once its pauses are cut.
 */
function sobConversa(filme: Filme, momento: (t: number) => number): Atrapalha {
  const doFilme = filmados(filme);
  const noFilme = (trechos: readonly Trecho[]): Trecho[] =>
    trechos.map(({ inicio, fim }) => ({ inicio: momento(inicio), fim: momento(fim) }));
  return (ditas, tocado) => {
    const narradas = ditas.filter(({ clipe }) => !doFilme.has(clipe.caminho));
    const palavras = noFilme(ditas);
    const falas = unidos(palavras.map(({ inicio, fim }) => ({ inicio, fim: fim + FOLEGO })));
    const som = noFilme(dentroDe(tocado, 0, duracaoDoFilme(filme)));
    return (
      segundosDe(narradas) > NARRADOS ||
      segundosDe(palavras) > PARTE_FALADA * segundosDe(som) ||
      falas.some(({ inicio, fim }) => fim - FOLEGO - inicio >= FALA_SEGUIDA)
    );
  };
}

function segundosDe(trechos: readonly Trecho[]): number {
  return trechos.reduce((soma, { inicio, fim }) => soma + fim - inicio, 0);
}

/**
 * All long sounds, or these, that are known to be songs, or noise, as loud as they may be; with undefined, those of which nobody knows
 * it. One that nobody has measured yet counts as loud.
 */
export function sonsTrazidos(
  filme: Filme,
  sabido: Medidos,
  soa: OQueSoa,
  porBaixo = longosPorBaixo(filme),
): ClipeNaTrilha[] {
  const { volumes } = sabido;
  const sons = porBaixo.flatMap((pedacos) =>
    oQueSoa(pedacos[0], sabido) === soa ? pedacos.filter(({ trilha }) => !trilha.trancada) : [],
  );
  const voz = vozDoFilme(semEstes(filme, sons), faladas(filme, sabido));
  const daVoz = volumes.get(voz?.clipe.caminho ?? '');
  return sons.filter(({ clipe: { caminho } }) => {
    const seu = volumes.get(caminho);
    return typeof seu !== 'number' || typeof daVoz !== 'number' || seu >= daVoz - SALA;
  });
}

/** The files of long sounds of which nobody knows yet whether they are songs. */
export function arquivosEmDuvida(filme: Filme, sabido: Ouvidos): string[] {
  return longosPorBaixo(filme).flatMap((pedacos) =>
    oQueSoa(pedacos[0], sabido) ? [] : pedacos[0].clipe.caminho,
  );
}

/** The files of shorter ones, whose waveforms may tell that they are songs. */
export function arquivosDeSonsCurtos(filme: Filme, sabido: Ouvidos): string[] {
  return curtosPorBaixo(filme, sabido).map(([{ clipe }]) => clipe.caminho);
}

/** What was heard, without the words of songs. A file that nobody has heard, and that holds nothing but noise, has none. */
export function faladas(filme: Filme, sabido: Ouvidos): Falas {
  const { falas } = sabido;
  const cancoes = longosPorBaixo(filme).flatMap(([um]) => (oQueSoa(um, sabido) === 'canção' ? um : []));
  const ruidos = clipesOuvidos(filme).filter(
    (um) => !falas.get(um.clipe.caminho) && oQueSoa(um, sabido) === 'ruído',
  );
  return new Map([
    ...falas,
    ...[...cancoes, ...ruidos].map(({ clipe }): [string, []] => [clipe.caminho, []]),
  ]);
}

/** The film without these clips. */
export function semEstes({ trilhas }: Filme, lugares: readonly ClipeNaTrilha[]): Filme {
  const saem = new Set(lugares.map(({ clipe }) => clipe));
  return {
    trilhas: trilhas.map((trilha) => ({ ...trilha, clipes: trilha.clipes.filter((um) => !saem.has(um)) })),
  };
}

function longosPorBaixo(filme: Filme): Som[] {
  return sonsPorBaixo(filme, MENOR_MUSICA).filter((pedacos) => {
    const som = especiePorDuracao(pedacos[0].clipe, duracaoDoArquivo(pedacos));
    return som === 'longo' || som === 'fundo';
  });
}

/**
 * Most are voices, and over music nobody can tell spoken words from sung ones: only those count in which no word was heard. A voice
 * that is turned down is worse than a song that is too loud.
 */
function curtosPorBaixo(filme: Filme, { falas }: Ouvidos): Som[] {
  const longos = new Set(longosPorBaixo(filme).map(([{ clipe }]) => clipe.caminho));
  return sonsPorBaixo(filme, MENOR_CANCAO).filter(
    (pedacos) =>
      falas.get(pedacos[0].clipe.caminho)?.length === 0 &&
      !longos.has(pedacos[0].clipe.caminho) &&
      // An effect may be heard again and again.
      (pedacos.length === 1 || duracaoDoArquivo(pedacos) >= MENOR_CANCAO),
  );
}

/** What plays for so many seconds, or through most of the film, and belongs to no picture, but for what somebody treats as a voice. */
function sonsPorBaixo(filme: Filme, segundos: number): Som[] {
  const doFilme = filmados(filme);
  const sons = clipesOuvidos(filme).filter(
    ({ trilha, clipe }) =>
      trilha.tipo === 'audio' && !doFilme.has(clipe.caminho) && !clipe.audio && !clipe.grupo,
  );
  const menor = Math.min(segundos, PARTE_DO_FILME * fimDaImagem(filme));
  return [...agrupar(sons, ({ clipe }) => clipe.caminho).values()].filter((pedacos): pedacos is Som => {
    return pedacos.reduce((soma, { clipe }) => soma + duracaoNaTimeline(clipe), 0) >= menor;
  });
}

function duracaoDoArquivo(pedacos: readonly ClipeNaTrilha[]): number {
  return Math.max(...pedacos.map(({ clipe }) => numero(clipe._duracaoArquivo, fimNoArquivo(clipe))));
}

function oQueSoa({ clipe }: ClipeNaTrilha, { falas, ondas }: Ouvidos): OQueSoa {
  const { caminho } = clipe;
  return vozOuCancao(clipe, { palavras: falas.get(caminho), onda: ondas ? ondas.get(caminho) : null });
}

/** Whether nobody has set how loud it is. What "Fazer tudo" has turned down once, and somebody up again, stays so. */
function comoVeio({ trilha, clipe }: ClipeNaTrilha): boolean {
  return clipe.volume === 1 && !clipe._posta && ehNeutra(trilha);
}
