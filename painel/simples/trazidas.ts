// Finds the music that the person has laid under the film by hand, such as a song that was dropped on the window with the
// shots. "Fazer tudo" treats it as what "Música" lays.

import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { pontosDeVolume } from '../../comum/envelope.ts';
import { clipesOuvidos, ditasDe, type Falas } from '../../comum/falas.ts';
import { MENOR_MUSICA } from '../../comum/limites.ts';
import { duracaoNaTimeline, emComum, type Projeto, type Trecho, trechoDoClipe } from '../../comum/projeto.ts';
import type { Sabido } from './perguntas.ts';
import { vozDoFilme } from './voz.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/** Seconds. Whoever speaks pauses more often than that, and hardly any song does. */
const FOLEGO = 15;
/** How many times as loud as its quietest fifth a voice is when it is loud: 20 dB. Under most songs something plays on. */
const VOZ_SOBRE_O_SILENCIO = 10;
/** dB. What is so much quieter than the voice is the sound of a room. */
const SALA = 20;

/** Where nobody has measured a loudness yet, the sound counts as music. */
export function musicasTrazidas(
  filme: Filme,
  { falas, volumes }: Pick<Sabido, 'falas' | 'volumes'>,
): ClipeNaTrilha[] {
  const musicas = longosPorBaixo(filme).filter(({ clipe }) => falas.get(clipe.caminho)?.length === 0);
  const resto = semEstes(filme, musicas);
  const ditas = ditasDe(resto, falas);
  const daVoz = volumes.get(vozDoFilme(resto, falas)?.clipe.caminho ?? '');
  return musicas.filter(({ trilha, clipe }) => {
    const seu = volumes.get(clipe.caminho);
    const daSala = typeof seu === 'number' && typeof daVoz === 'number' && seu < daVoz - SALA;
    const trecho = trechoDoClipe(clipe);
    return !daSala && ditas.some((dita) => dita.trilha.id !== trilha.id && emComum(dita, trecho) > 0);
  });
}

/** The files with words of which it has to be known whether they have pauses: else they are songs. */
export function talvezCantadas(filme: Filme, falas: Falas): string[] {
  return longosPorBaixo(filme).flatMap(({ clipe: { caminho } }) =>
    falas.get(caminho)?.length ? caminho : [],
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

/** Long sounds of their own, as loud as they came. */
function longosPorBaixo(filme: Filme): ClipeNaTrilha[] {
  const filmados = new Set(
    filme.trilhas.flatMap(({ tipo, clipes }) =>
      tipo === 'video' ? clipes.map(({ caminho }) => caminho) : [],
    ),
  );
  return clipesOuvidos(filme).filter(
    ({ trilha, clipe }) =>
      trilha.tipo === 'audio' &&
      !trilha.trancada &&
      !filmados.has(clipe.caminho) &&
      duracaoNaTimeline(clipe) >= MENOR_MUSICA &&
      clipe.volume === 1 &&
      !clipe.audio &&
      trilha.volume === 1 &&
      pontosDeVolume(trilha.envelope).every(({ v }) => v === 1),
  );
}
