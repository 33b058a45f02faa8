// Which tracks and clips of a project can be heard at all.

import { pontosDeVolume } from './envelope.ts';
import { tempoParado } from './projeto/duracao.ts';
import type { Clipe, Trilha } from './projeto/tipos.ts';
import { type OQueE, vozOuCancao } from './voz-ou-cancao.ts';

/** One whose fader or volume line stands at 0 is as silent as a muted one. */
export function trilhaSoa(trilha: Trilha, trilhas: readonly Trilha[]): boolean {
  if (trilha.mudo || trilha.oculta || !(trilha.solo || !trilhas.some(({ solo }) => solo))) return false;
  return trilha.volume > 0 && pontosDeVolume(trilha.envelope).some(({ v }) => v > 0);
}

/** Whether what lies on the track is heard as loud as its clips say. */
export function ehNeutra({ volume, envelope }: Pick<Trilha, 'volume' | 'envelope'>): boolean {
  return volume === 1 && pontosDeVolume(envelope).every(({ v }) => v === 1);
}

/** Whoever imports a file notes that it has no sound. A photo or a frozen film is silent. */
export function clipeSoa(clipe: Clipe): boolean {
  return !clipeCalado(clipe) && clipe._canais !== 0 && !tempoParado(clipe);
}

/** Whether somebody has silenced it. */
export function clipeCalado({ mudo, volume }: Pick<Clipe, 'mudo' | 'volume'>): boolean {
  return mudo || volume <= 0;
}

/** Whether any of its file's words are said in the part that the clip plays. */
export function dizAlgo(
  { entrada, saida }: Pick<Clipe, 'entrada' | 'saida'>,
  palavras: readonly { de: number; ate: number }[],
): boolean {
  return palavras.some(({ de, ate }) => ate > entrada && de < (saida ?? Number.POSITIVE_INFINITY));
}

/** Tells which clips are heard. A film whose sound was separated is heard through it. */
export function quemSoa(trilhas: readonly Trilha[]): (clipe: Clipe) => boolean {
  const soam = clipesQueSoam(trilhas);
  const ouvidos = new Set(soam);
  const grupos = new Set(soam.flatMap(({ grupo }) => grupo || []));
  return (clipe) => ouvidos.has(clipe) || (clipe.grupo !== undefined && grupos.has(clipe.grupo));
}

/** The same, also once no track is heard alone any more. */
export function quemSoaSemSolo(trilhas: readonly Trilha[]): (clipe: Clipe) => boolean {
  return quemSoa(trilhas.map((trilha) => ({ ...trilha, solo: false })));
}

/** The first of these clips that is heard, else the first. */
export function primeiroOuvido<Lugar extends { clipe: Clipe }>(
  lugares: readonly Lugar[],
  trilhas: readonly Trilha[],
): Lugar | undefined {
  const soa = quemSoa(trilhas);
  return lugares.find(({ clipe }) => soa(clipe)) ?? lugares[0];
}

/**
 * Each file of the film once, in the order of the tracks. Those that aren't heard themselves come last, as a muted camera after
 * the microphones that are linked to it.
 */
export function arquivosPorSom(trilhas: readonly Trilha[]): string[] {
  const clipes = [...clipesQueSoam(trilhas), ...trilhas.flatMap((trilha) => trilha.clipes)];
  return [...new Set(clipes.flatMap(({ caminho }) => caminho || []))];
}

/**
 * The files whose speech tells in which language this one is spoken: those of the films that are heard, those on its own tracks,
 * and other sounds in which somebody is known to speak, as in the second recorder of an interview. Music may be sung in another
 * language.
 */
export function faladosJuntos(
  trilhas: readonly Trilha[],
  arquivo: string,
  oQueE: OQueE = (clipe) => vozOuCancao(clipe),
): string[] {
  const soa = quemSoa(trilhas);
  const juntos = new Map<string, boolean>();
  for (const { tipo, clipes } of trilhas) {
    const falada = tipo === 'video' || clipes.some(({ caminho }) => caminho === arquivo);
    for (const clipe of clipes) {
      const { caminho } = clipe;
      if (!caminho || juntos.get(caminho) || (caminho !== arquivo && !soa(clipe))) continue;
      // A talk may lie there in a thousand pieces, and its sound is looked at once.
      juntos.set(caminho, falada || (!juntos.has(caminho) && oQueE(clipe) === 'voz'));
    }
  }
  return [...juntos].flatMap(([caminho, fala]) => (fala ? caminho : []));
}

/**
 * Tells which clips are the voice of this track: its own, those that are linked to them, as separated sound and a second
 * microphone are, and those that were found to speak beside it.
 */
export function vozDe(trilha: Trilha): (clipe: Clipe, onde: Trilha) => boolean {
  const ligados = new Set(trilha.clipes.flatMap(({ grupo }) => grupo || []));
  return ({ grupo, _falaCom }, onde) =>
    onde === trilha || _falaCom === trilha.id || (grupo !== undefined && ligados.has(grupo));
}

/** Those that are heard themselves. */
function clipesQueSoam(trilhas: readonly Trilha[]): Clipe[] {
  return trilhas
    .filter((trilha) => trilhaSoa(trilha, trilhas))
    .flatMap(({ clipes }) => clipes.filter(clipeSoa));
}
