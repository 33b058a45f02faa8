// What the film says: the words of its files that are heard, each in the clip that says it. Captions write these alone,
// and pauses are cut only out of clips in which somebody speaks.

import type { PalavraFalada } from './api.ts';
import { quemDizEm } from './cartelas.ts';
import {
  type ClipeNaTrilha,
  type ComSom,
  criarGravadosJuntos,
  emPassagens,
  emSincronia,
  trechoNaTimeline,
} from './clipes.ts';
import { type Dita, semAbafadas } from './falas/abafadas.ts';
import { quemRepete } from './falas/repetidas.ts';
import { ganhoDoClipe } from './ganho.ts';
import { clipeSoa, trilhaSoa } from './ouvidos.ts';
import { type Clipe, fimNoArquivo, meioDe, type Projeto } from './projeto.ts';

export { type Dita, emFrases } from './falas/abafadas.ts';
export { quemRepete } from './falas/repetidas.ts';

/** The words of each file, in seconds of the file; null where nobody has heard it. */
export type Falas = ReadonlyMap<string, readonly PalavraFalada[] | null>;

/** Clips that play different parts of one file, as cuts have left them, and what they say. */
export type Tomada = { caminho: string; pedacos: Clipe[]; ditas: Dita[] };

/** dBFS. Readings of earlier formats don't tell how loud a word is. */
const NIVEL_DE_FALA = -20;
/** dBFS. Nobody hears what is quieter. */
const INAUDIVEL = -60;

/** The clips that are heard, but for the music that the recipe lays. */
export function clipesOuvidos({ trilhas }: Pick<Projeto, 'trilhas'>): ClipeNaTrilha[] {
  return trilhas
    .filter((trilha) => trilha.tipo !== 'texto' && trilhaSoa(trilha, trilhas))
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .filter(({ clipe }) => clipe.caminho && clipeSoa(clipe) && !clipe.reverso && !clipe._simplesMusica);
}

/** The files that the film is heard to play, the longest first: short takes are heard in the language of the longest. */
export function arquivosOuvidos(projeto: Pick<Projeto, 'trilhas'>): string[] {
  const duracoes = new Map<string, number>();
  for (const { clipe } of clipesOuvidos(projeto))
    duracoes.set(clipe.caminho, Math.max(duracoes.get(clipe.caminho) ?? 0, fimNoArquivo(clipe)));
  return [...duracoes].sort(([, a], [, b]) => b - a).map(([caminho]) => caminho);
}

export function falasDoFilme(projeto: Pick<Projeto, 'trilhas'>, falas: Falas): Tomada[] {
  const tomadas = tudoOQueSoa(projeto, falas);
  const contam = new Set(semAbafadas(tomadas.flatMap(({ ditas }) => ditas)));
  return tomadas.map((tomada) => ({ ...tomada, ditas: tomada.ditas.filter((dita) => contam.has(dita)) }));
}

export function ditasDe(projeto: Pick<Projeto, 'trilhas'>, falas: Falas): Dita[] {
  return falasDoFilme(projeto, falas).flatMap(({ ditas }) => ditas);
}

/** All words that can be heard, and those that count: of what is said at the same time on two tracks, the louder. */
export function ditasPorForca(
  projeto: Pick<Projeto, 'trilhas'>,
  falas: Falas,
): { todas: Dita[]; contam: ReadonlySet<Dita> } {
  const todas = tudoOQueSoa(projeto, falas).flatMap(({ ditas }) => ditas);
  return { todas, contam: new Set(semAbafadas(todas)) };
}

/**
 * Tells in which clips somebody speaks, for whoever cuts their pauses. A picture is also heard through its separated sound and
 * through the microphones that were recorded with it. Where nobody has heard a file, its sound decides.
 */
export function quemFala(
  filme: Pick<Projeto, 'trilhas'>,
  { falas, comSom }: { falas: Falas; comSom: ComSom },
): (lugar: ClipeNaTrilha) => boolean {
  const porOuvir = clipesOuvidos(filme).filter(({ clipe }) => !falas.get(clipe.caminho));
  const falam = new Set([...porOuvir, ...ditasDe(filme, falas)].map(({ clipe }) => clipe));
  const gravadosCom = criarGravadosJuntos(filme, comSom);
  return (lugar) =>
    [lugar, ...gravadosCom(lugar)].some(({ clipe }) => falam.has(clipe)) ||
    [...falam].some((clipe) => emSincronia(clipe, lugar.clipe));
}

/**
 * The clips that are a voice, for music to give way to. Of a line that two microphones have recorded the film says one, and
 * both are a voice: the quieter one repeats words that are said at that moment, which no song does.
 */
export function clipesQueFalam(projeto: Pick<Projeto, 'trilhas'>, falas: Falas): Set<Clipe> {
  const { todas, contam } = ditasPorForca(projeto, falas);
  const repetem = quemRepete([...contam]);
  const faladas = new Map<Clipe, { texto: string; inicio: number }[]>(todas.map(({ clipe }) => [clipe, []]));
  for (const { clipe, palavra, inicio } of todas) faladas.get(clipe)!.push({ texto: palavra.texto, inicio });
  return new Set([...faladas].flatMap(([clipe, palavras]) => (repetem(palavras) ? clipe : [])));
}

/** All words that can be heard, also under a louder voice. */
function tudoOQueSoa(projeto: Pick<Projeto, 'trilhas'>, falas: Falas): Tomada[] {
  const trilhas = new Map(clipesOuvidos(projeto).map(({ trilha, clipe }) => [clipe, trilha]));
  return emPassagens([...trilhas.keys()]).map((pedacos) => {
    const { caminho } = pedacos[0]!;
    const quemDiz = quemDizEm(pedacos);
    const ditas = (falas.get(caminho) ?? []).flatMap((palavra): Dita[] => {
      const noArquivo = { inicio: palavra.de, fim: palavra.ate };
      const clipe = quemDiz(noArquivo);
      if (!clipe) return [];
      const trilha = trilhas.get(clipe)!;
      const trecho = trechoNaTimeline(clipe, noArquivo);
      const ganho = ganhoDoClipe(clipe, trilha, projeto.trilhas, meioDe(trecho));
      const nivel = (palavra.nivel ?? NIVEL_DE_FALA) + 20 * Math.log10(ganho);
      return nivel > INAUDIVEL ? [{ trilha, clipe, ...trecho, palavra, nivel }] : [];
    });
    return { caminho, pedacos, ditas };
  });
}
