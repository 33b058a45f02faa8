// Waiting for another process, which may never answer.

/** What the promise gives, or `tarde` when that takes longer than `ms`. */
export function noPrazo<Valor>(promessa: Promise<Valor>, ms: number, tarde: Valor): Promise<Valor> {
  return new Promise((resolver, rejeitar) => {
    const relogio = setTimeout(() => resolver(tarde), ms);
    promessa.finally(() => clearTimeout(relogio)).then(resolver, rejeitar);
  });
}
