// The takes that pages have started. Nobody but a page can stop them, and a browser that was killed stops
// nothing: a take about which no page asks any more is ended and kept.

import type { ServerResponse } from 'node:http';
import type { TakeDeAudio, TakeDeVideo } from '../../comum/api.ts';

/** The takes of one kind of recording. */
export type DasPaginas<Take> = {
  /** `resposta` is that of the start: when its page has left meanwhile, the take is cancelled already. */
  seguir: (id: string, resposta: Pick<ServerResponse, 'destroyed'>) => void;
  /** A page has asked about this take. */
  ouvir: (id: string) => void;
  /** Gives the take also when it was ended for want of a page. */
  parar: (id: string) => Promise<Take>;
  largar: (id: string) => void;
  ids: () => string[];
};

/** `calada` is how many looks have passed since a page last asked. */
type Aberta<Take> = { calada: number; relogio: NodeJS.Timeout; fim?: Promise<Take> };

/**
 * Three minutes, since a hidden page asks only once a minute. They are counted in looks and not read from a
 * clock, which would run on while the machine sleeps.
 */
const ENTRE_OLHADAS = 5000;
const OLHADAS_SEM_PAGINA = 36;

export function criarDasPaginas<Take extends TakeDeAudio | TakeDeVideo>(
  pararTake: (id: string) => Promise<Take>,
): DasPaginas<Take> {
  const abertas = new Map<string, Aberta<Take>>();

  function olhar(id: string, aberta: Aberta<Take>): void {
    if (++aberta.calada < OLHADAS_SEM_PAGINA || aberta.fim) return;
    aberta.fim = pararTake(id);
    // Somebody else has ended it, and there is nothing to collect.
    aberta.fim.catch(() => largar(id));
  }

  function largar(id: string): void {
    clearInterval(abertas.get(id)?.relogio);
    abertas.delete(id);
  }

  return {
    seguir(id, resposta) {
      if (resposta.destroyed || abertas.has(id)) return;
      const relogio = setInterval(() => olhar(id, aberta), ENTRE_OLHADAS).unref();
      const aberta: Aberta<Take> = { calada: 0, relogio };
      abertas.set(id, aberta);
    },
    ouvir(id) {
      const aberta = abertas.get(id);
      if (aberta) aberta.calada = 0;
    },
    parar(id) {
      const fim = abertas.get(id)?.fim;
      largar(id);
      return fim ?? pararTake(id);
    },
    largar,
    ids: () => [...abertas.keys()],
  };
}
