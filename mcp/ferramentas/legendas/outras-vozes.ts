// Whom a call of `legendar` leaves out: it captions one track, and somebody may speak on others, as in an interview or in
// sentences that were recorded over the shots.

import { agrupar } from '../../../comum/agrupar.ts';
import {
  type ClipeNaTrilha,
  type ComSom,
  emAmbasAsListas,
  trechoNaTimeline,
  trechosNoAparo,
  unidos,
} from '../../../comum/clipes.ts';
import { arquivosOuvidos, clipesOuvidos, ditasDe, type Falas } from '../../../comum/falas.ts';
import { outrosMicrofones } from '../../../comum/microfones.ts';
import type { Clipe, Projeto, Trecho, Trilha } from '../../../comum/projeto.ts';
import { trechosComSom } from '../../../motor/lib/analise/cortes.ts';
import { doCache } from '../../../motor/lib/fala/transcricao.ts';
import { chamada } from '../../chamada.ts';
import { falasConhecidas } from '../../projeto.ts';
import { legendasDoFilme } from './existentes.ts';
import type { Pedido } from './pedido.ts';

/** Captions stay for a moment between sentences. What sounds for a larger part without any says something else. */
const LIDO = 0.75;

/** Where the other files sound that nobody has heard. To transcribe them would take minutes that nobody asked for. */
export async function medirOutras(projeto: Projeto, { caminhos }: Pedido): Promise<ComSom> {
  const { signal } = chamada();
  const comSom = new Map<string, readonly Trecho[]>();
  for (const arquivo of arquivosOuvidos(projeto)) {
    if (caminhos.includes(arquivo) || (await doCache(arquivo))) continue;
    // A file that is lost says nothing.
    const medido = await trechosComSom(arquivo, { signal }).catch(() => null);
    signal.throwIfAborted();
    comSom.set(arquivo, medido?.trechos ?? []);
  }
  return comSom;
}

/** Answers what to tell of them. */
export async function avisoDasOutras(
  projeto: Projeto,
  { alvosEm, doFilme }: Pedido,
  comSom: ComSom,
): Promise<string | undefined> {
  const falas = await falasConhecidas(arquivosOuvidos(projeto));
  const outras = outrasFaladas(projeto, { falas, comSom }, { alvo: alvosEm(projeto)[0]!.trilha, doFilme });
  if (!outras.length) return undefined;
  const nomes = outras.map(({ nome }) => `"${nome}"`).join(', ');
  return `nada mudou em outras trilhas que se ouvem: ${nomes} — se alguém fala ali, chame legendar com trilha`;
}

/**
 * The tracks beside `alvo` on which somebody speaks, or may speak where nobody has heard the file, while no caption is read.
 * Who asks for the whole film means also those that have captions: these may look unlike the new ones now.
 */
export function outrasFaladas(
  projeto: Projeto,
  { falas, comSom }: { falas: Falas; comSom: ComSom },
  { alvo, doFilme }: { alvo: Trilha; doFilme: boolean },
): Trilha[] {
  const legendas = legendasDoFilme(projeto);
  const legendados = new Set(legendas.map(({ _ouvidaEm }) => _ouvidaEm));
  const lidas = unidos(legendas);
  const ditas = agrupar(ditasDe(projeto, falas), ({ clipe }) => clipe.caminho);
  const daqui = new Set(alvo.clipes.map(({ caminho }) => caminho));
  const microfones = outrosMicrofones(projeto, alvo.clipes);
  const ficouDeFora = (arquivo: string, lugares: readonly ClipeNaTrilha[]): boolean => {
    if (daqui.has(arquivo)) return false;
    if (legendados.has(arquivo)) return doFilme;
    const suas = unidos(ditas.get(arquivo) ?? lugares.flatMap(({ clipe }) => somDe(clipe, comSom)));
    // The captions hold what the first microphone has caught of somebody who speaks into this one.
    if (microfones.includes(arquivo) && !falas.get(arquivo)) return suas.length > 0;
    return segundos(emAmbasAsListas(suas, lidas)) < LIDO * segundos(suas);
  };
  const arquivos = agrupar(clipesOuvidos(projeto), ({ clipe }) => clipe.caminho);
  const deFora = [...arquivos].flatMap(([arquivo, lugares]) =>
    ficouDeFora(arquivo, lugares) ? lugares : [],
  );
  return [...new Set(deFora.map(({ trilha }) => trilha))];
}

function somDe(clipe: Clipe, comSom: ComSom): Trecho[] {
  const trechos = trechosNoAparo(clipe, comSom.get(clipe.caminho) ?? []);
  return trechos.map((trecho) => trechoNaTimeline(clipe, trecho));
}

function segundos(trechos: readonly Trecho[]): number {
  return trechos.reduce((soma, { inicio, fim }) => soma + fim - inicio, 0);
}
