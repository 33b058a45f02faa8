// Who speaks in the film's sounds, and which are songs, by what the page knows of their files already.

import { sonsLongosDe } from '../../comum/cortes.ts';
import { MENOR_CANCAO } from '../../comum/limites.ts';
import { numero } from '../../comum/numeros.ts';
import { revezam } from '../../comum/onda.ts';
import { faladosJuntos } from '../../comum/ouvidos.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { type OQueSoa, vozOuCancao } from '../../comum/voz-ou-cancao.ts';
import { APP } from '../app/estado.ts';
import { colunasDe, envelopeGuardado, esperarEnvelope } from '../timeline.ts';

/** Seconds. What is shorter may be a laugh. */
const MENOR_FALA = 5;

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

/** For whoever would rather take a voice for a song: where music plays, only words tell. */
export function soFala(clipe: Clipe): boolean {
  const { _feito, caminho } = clipe;
  const ouvida = Boolean(_feito || APP.transcricoes[caminho]?.palavras.length);
  return vozOuCancaoDe(clipe) === 'voz' && (ouvida || envelopeGuardado(caminho)?.timbre === 'voz');
}

/** Whether one is known to be a song, and somebody to speak in the other one. */
export function saoCancaoEVoz(um: Clipe, outro: Clipe): boolean {
  const ehCancao = (clipe: Clipe): boolean =>
    vozOuCancaoDe(clipe) === 'canção' && numero(clipe._duracaoArquivo) >= MENOR_CANCAO;
  return (ehCancao(um) && soFala(outro)) || (soFala(um) && ehCancao(outro));
}

/** Whether somebody is known to speak in both. */
export function saoDuasFalas(um: Clipe, outro: Clipe): boolean {
  return [um, outro].every((clipe) => soFala(clipe) && numero(clipe._duracaoArquivo) >= MENOR_FALA);
}

/** Whether these are the microphones of two people who talk to each other. Two parts of a narration speak on and on. */
export function saoDeUmaConversa(um: Clipe, outro: Clipe): boolean {
  const [onda, outra] = [um, outro].map(({ caminho }) => envelopeGuardado(caminho));
  const falam = [um, outro].every((som) => vozOuCancaoDe(som) === 'voz');
  return Boolean(falam && onda && outra && revezam(colunasDe(onda), colunasDe(outra)));
}

/** What is known of the clip's sound by now: nothing is heard or read for it. */
export function vozOuCancaoDe(clipe: Clipe): OQueSoa {
  const onda = envelopeGuardado(clipe.caminho);
  const palavras = APP.transcricoes[clipe.caminho]?.palavras;
  return vozOuCancao(clipe, { palavras, onda: onda && colunasDe(onda) });
}
