// Which clips have a sound element while the needle stands at a moment, and where each waits or plays.

import { type Clipe, type Trilha, tempoParado } from '../../comum/projeto.ts';
import { type ClipeAchado, cenasEntre, noInstante, type Posto, postosEntre } from './cena.ts';

export type SomPedido = ClipeAchado & {
  chave: string;
  /** Heard now; otherwise `dentro` is where its sound will begin. */
  noAr: boolean;
};

/** An element for every clip would hold up the first picture for seconds, and browsers refuse past 1,000. */
const MAXIMO_DE_SONS = 24;
/** Seconds from the needle within which an element is made. */
const PERTO = 10;
/** Beyond which it is released: further out, so that scrubbing at the border doesn't make it over and over. */
const LONGE = 15;

/**
 * The clips of sound tracks, and the video clips that others cover, near `t`; in project order, those of
 * sound tracks first. `existe` tells the keys that have an element already.
 */
export function planejarSons(
  trilhas: readonly Trilha[],
  t: number,
  existe: (chave: string) => boolean,
): SomPedido[] {
  const encobertos = cenasEntre(trilhas, t - LONGE, t + LONGE).flatMap(({ inicio, fim, encobertos }) =>
    encobertos.map((posto) => ({ ...posto, inicio, fim })),
  );
  const trechos = [...postosEntre(trilhas, 'audio', t - LONGE, t + LONGE), ...encobertos].filter(
    (posto) => temSom(posto.c) && (distancia(posto, t) <= PERTO || existe(chaveDe(posto))),
  );

  const escolhidos = new Map<string, Posto>();
  for (const trecho of trechos.toSorted((a, b) => urgencia(a, t) - urgencia(b, t))) {
    const chave = chaveDe(trecho);
    if (escolhidos.size < MAXIMO_DE_SONS && !escolhidos.has(chave)) escolhidos.set(chave, trecho);
  }
  return trechos.flatMap((trecho): SomPedido[] => {
    const chave = chaveDe(trecho);
    if (escolhidos.get(chave) !== trecho) return [];
    const noAr = trecho.inicio <= t && t < trecho.fim;
    return [{ ...noInstante(trecho, noAr ? t : trecho.inicio), chave, noAr }];
  });
}

/** No element plays backward, and a still has nothing to play. */
const temSom = (c: Clipe): boolean => Boolean(c.caminho) && !c.reverso && !tempoParado(c);

/** Names the clip and not its place, so that a drag keeps the element. */
const chaveDe = ({ trilha, c }: Posto): string => `${trilha.id}|${c._id}`;

const distancia = ({ inicio, fim }: Posto, t: number): number => Math.max(0, inicio - t, t - fim);

/** What sounds comes first, then what is to come, then what is over. */
const urgencia = (posto: Posto, t: number): number => distancia(posto, t) + (posto.fim <= t ? LONGE : 0);
