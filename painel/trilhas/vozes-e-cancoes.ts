// Who speaks in the film's sounds, and which are songs, by what the page knows of their files already.

import { sonsLongosDe } from '../../comum/cortes.ts';
import { faladosJuntos } from '../../comum/ouvidos.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { type OQueSoa, vozOuCancao } from '../../comum/voz-ou-cancao.ts';
import { APP } from '../app/estado.ts';
import { colunasDe, envelopeGuardado, esperarEnvelope } from '../timeline.ts';

/** For whoever looks for a voice, or for music: a long sound counts, unless somebody is known to speak in it. */
export function talvezCancoes(): ReadonlySet<Clipe> {
  return new Set([...sonsLongosDe(APP.projeto)].filter((clipe) => vozOuCancaoDe(clipe) !== 'voz'));
}

/** The files that are heard in one language with this one. */
export async function ouvidosCom(caminho: string): Promise<string[]> {
  await lerOndasDosSons();
  return faladosJuntos(APP.projeto.trilhas, caminho, vozOuCancaoDe);
}

/** Call it before asking, where the answer can wait: the waveforms tell voices from songs. `novo` is a file that is about to come. */
export async function lerOndasDosSons(novo?: string): Promise<void> {
  const sons = APP.projeto.trilhas.flatMap(({ tipo, clipes }) => (tipo === 'audio' ? clipes : []));
  const arquivos = new Set([novo ?? [], ...sons.map(({ caminho }) => caminho)].flat());
  await Promise.all([...arquivos].map(esperarEnvelope));
}

/** What is known of the clip's sound by now: nothing is heard or read for it. */
export function vozOuCancaoDe(clipe: Clipe): OQueSoa {
  const onda = envelopeGuardado(clipe.caminho);
  const palavras = APP.transcricoes[clipe.caminho]?.palavras;
  return vozOuCancao(clipe, { palavras, onda: onda && colunasDe(onda) });
}
