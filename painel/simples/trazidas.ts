// Finds the music that the person has laid under the film by hand, such as a song that was dropped on the window with the
// shots. "Fazer tudo" treats it as what "Música" lays, and there a new song takes its place.

import { agrupar } from '../../comum/agrupar.ts';
import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { especieDoSom, filmados } from '../../comum/cortes.ts';
import { clipesOuvidos, ditasDe, type Falas } from '../../comum/falas.ts';
import { MENOR_MUSICA } from '../../comum/limites.ts';
import { numero } from '../../comum/numeros.ts';
import { ehNeutra } from '../../comum/ouvidos.ts';
import {
  duracaoNaTimeline,
  emComum,
  fimDaImagem,
  fimNoArquivo,
  type Projeto,
  type Trecho,
  trechoDoClipe,
} from '../../comum/projeto.ts';
import type { Sabido } from './perguntas.ts';
import { vozDoFilme } from './voz.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/** A song that was cut to a film shorter than itself plays through at least this part of it. */
const PARTE_DO_FILME = 0.75;
/** Seconds. Whoever speaks pauses more often than that, and hardly any song does. */
const FOLEGO = 15;
/** How many times as loud as its quietest fifth a voice is when it is loud: 20 dB. Under most songs something plays on. */
const VOZ_SOBRE_O_SILENCIO = 10;
/** dB. What is so much quieter than the voice is the sound of a room. */
const SALA = 20;

/** What "Fazer tudo" may set: somebody speaks over it, and nobody has set how loud it is. */
export function musicasTrazidas(filme: Filme, sabido: Pick<Sabido, 'falas' | 'volumes'>): ClipeNaTrilha[] {
  const musicas = cancoesTrazidas(filme, sabido).filter(comoVeio);
  const ditas = ditasDe(semEstes(filme, musicas), sabido.falas);
  const sobVoz = musicas.filter(({ clipe }) => {
    const trecho = trechoDoClipe(clipe);
    return ditas.some((dita) => emComum(dita, trecho) > 0);
  });
  // A divided song is music in all its pieces.
  const arquivos = new Set(sobVoz.map(({ clipe }) => clipe.caminho));
  return musicas.filter(({ clipe }) => arquivos.has(clipe.caminho));
}

/** All of it, as loud as it may be. Where nobody has measured a loudness yet, the sound counts as music. */
export function cancoesTrazidas(
  filme: Filme,
  { falas, volumes }: Pick<Sabido, 'falas' | 'volumes'>,
): ClipeNaTrilha[] {
  const cancoes = longosPorBaixo(filme).filter(
    ({ trilha, clipe }) => !trilha.trancada && falas.get(clipe.caminho)?.length === 0,
  );
  const daVoz = volumes.get(vozDoFilme(semEstes(filme, cancoes), falas)?.clipe.caminho ?? '');
  return cancoes.filter(({ clipe: { caminho } }) => {
    const seu = volumes.get(caminho);
    return typeof seu !== 'number' || typeof daVoz !== 'number' || seu >= daVoz - SALA;
  });
}

/** The files with words, or that nobody has heard, of which it has to be known whether they have pauses: else they are songs. */
export function talvezCantadas(filme: Filme, falas: Falas): string[] {
  return longosPorBaixo(filme).flatMap(({ clipe: { caminho } }) =>
    falas.get(caminho)?.length === 0 ? [] : caminho,
  );
}

/** The film without these clips. */
export function semEstes({ trilhas }: Filme, lugares: readonly ClipeNaTrilha[]): Filme {
  const saem = new Set(lugares.map(({ clipe }) => clipe));
  return {
    trilhas: trilhas.map((trilha) => ({ ...trilha, clipes: trilha.clipes.filter((um) => !saem.has(um)) })),
  };
}

/**
 * Whether a sound falls silent as whoever speaks does. A narration whose pauses were cut out before is still silent between
 * its words, and that shows in its waveform.
 */
export function temPausas(comSom: readonly Trecho[], onda: Uint8Array = new Uint8Array()): boolean {
  const dura = (comSom.at(-1)?.fim ?? 0) - (comSom[0]?.inicio ?? 0);
  if ((comSom.length - 1) * FOLEGO > dura) return true;
  // The first of three bytes is a column's highest peak.
  const emOrdem = onda.filter((_, i) => i % 3 === 0).sort();
  const nivel = (parte: number): number => emOrdem[Math.floor(parte * emOrdem.length)] ?? 0;
  return nivel(0.9) > VOZ_SOBRE_O_SILENCIO * nivel(0.2);
}

/** Long sounds that belong to no picture, but for those that somebody treats as a voice. */
function longosPorBaixo(filme: Filme): ClipeNaTrilha[] {
  const doFilme = filmados(filme);
  const sons = clipesOuvidos(filme).filter(
    ({ trilha, clipe }) =>
      trilha.tipo === 'audio' && !doFilme.has(clipe.caminho) && !clipe.audio && !clipe.grupo,
  );
  const menor = Math.min(MENOR_MUSICA, PARTE_DO_FILME * fimDaImagem(filme));
  return [...agrupar(sons, ({ clipe }) => clipe.caminho).values()].flatMap((pedacos) => {
    const dura = pedacos.reduce((soma, { clipe }) => soma + duracaoNaTimeline(clipe), 0);
    const doArquivo = Math.max(
      ...pedacos.map(({ clipe }) => numero(clipe._duracaoArquivo, fimNoArquivo(clipe))),
    );
    const som = especieDoSom(pedacos[0]!.clipe, doArquivo);
    return dura >= menor && (som === 'canção' || som === 'fundo') ? pedacos : [];
  });
}

/** Whether nobody has set how loud it is. */
function comoVeio({ trilha, clipe }: ClipeNaTrilha): boolean {
  return clipe.volume === 1 && ehNeutra(trilha);
}
