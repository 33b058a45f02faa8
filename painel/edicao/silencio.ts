// Where the file of a clip is quiet, as the page knows it.

import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { porInicio } from '../../comum/projeto.ts';
import { SEM_SOM, type Silencio, silencioDe } from '../../comum/silencio.ts';
import { temTransicao } from '../../comum/transicoes.ts';
import { APP } from '../app/estado.ts';
import { medirMidia } from '../app/midias.ts';
import { lerTranscricao } from '../app/transcricoes.ts';
import { colunasDe, envelopeDe, esperarEnvelope } from '../timeline.ts';

/** Null where it can't be told. Nobody listens to the file for it: only the words that were heard before count. */
export async function silencioDoArquivo(caminho: string): Promise<Silencio | null> {
  if ((await medirMidia(caminho)).temAudio === false) return SEM_SOM;
  const [onda] = await Promise.all([esperarEnvelope(caminho), lerTranscricao(caminho)]);
  return pelaOnda(caminho, onda);
}

/** The same without waiting: null where the page has not read the file's waveform yet. */
export function silencioConhecido(caminho: string): Silencio | null {
  return pelaOnda(caminho, envelopeDe(caminho));
}

/**
 * The files whose waveforms a cut of these clips goes by: it lays the transitions beside them in the pauses. The page reads by
 * itself only those of the clips in view.
 */
export function arquivosNasPassagens(lugares: readonly ClipeNaTrilha[]): string[] {
  const cortados = new Set(lugares.map(({ clipe }) => clipe));
  const trilhas = new Set(lugares.map(({ trilha }) => trilha));
  const passagens = [...trilhas].flatMap(({ clipes }) => {
    const emOrdem = clipes.toSorted(porInicio);
    return emOrdem.slice(1).map((b, i) => [emOrdem[i]!, b] as const);
  });
  const caminhos = passagens
    .filter(([a, b]) => temTransicao(a) && (cortados.has(a) || cortados.has(b)))
    .flatMap(([a, b]) => [a.caminho, b.caminho]);
  return [...new Set(caminhos)];
}

function pelaOnda(caminho: string, onda: Awaited<ReturnType<typeof esperarEnvelope>>): Silencio | null {
  return onda && silencioDe(colunasDe(onda), APP.transcricoes[caminho]?.palavras);
}
