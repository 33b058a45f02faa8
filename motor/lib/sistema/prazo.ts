// Time limits on work that may hang. They are counted in looks and not read from a clock, which runs on while the
// computer sleeps or the process is halted: on waking, it would end work that has had no chance to get on.

export type Prazo = {
  /** Gives the work its whole time again. */
  renovar(): void;
  soltar(): void;
};

/** At most. A timer fires no more often than once a millisecond. */
const OLHADAS = 20;

/** Calls `aoVencer` once the milliseconds are over. */
export function marcarPrazo(ms: number, aoVencer: () => void): Prazo {
  const olhadas = Math.min(OLHADAS, ms);
  let restam = olhadas;
  const soltar = (): void => clearInterval(relogio);
  const relogio = setInterval(() => {
    if (--restam > 0) return;
    soltar();
    aoVencer();
  }, ms / olhadas);
  return {
    renovar() {
      restam = olhadas;
    },
    soltar,
  };
}

/** Does the work, whose signal fires once the milliseconds are over. */
export async function noPrazo<R>(ms: number, trabalho: (signal: AbortSignal) => Promise<R>): Promise<R> {
  const corda = new AbortController();
  const prazo = marcarPrazo(ms, () => corda.abort());
  try {
    return await trabalho(corda.signal);
  } finally {
    prazo.soltar();
  }
}
