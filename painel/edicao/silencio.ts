// Where the file of a clip is quiet, as the page knows it.

import { SEM_SOM, type Silencio, silencioDe } from '../../comum/silencio.ts';
import { APP } from '../app/estado.ts';
import { medirMidia } from '../app/midias.ts';
import { lerTranscricao } from '../app/transcricoes.ts';
import { envelopeDe, esperarEnvelope } from '../timeline.ts';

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

function pelaOnda(caminho: string, onda: Awaited<ReturnType<typeof esperarEnvelope>>): Silencio | null {
  const niveis = onda?.niveis[0];
  return niveis ? silencioDe({ duracao: onda.duracao, niveis }, APP.transcricoes[caminho]?.palavras) : null;
}
