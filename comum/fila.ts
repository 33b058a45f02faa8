// Work that must not overtake: each piece starts when the one before it has ended, however that went.

export type Fila = <Resultado>(trabalho: () => Promise<Resultado>) => Promise<Resultado>;

export function criarFila(): Fila {
  let ultimo: Promise<unknown> = Promise.resolve();
  return (trabalho) => {
    const vez = ultimo.then(trabalho);
    // The caller hears of a failure; the next in line must not.
    ultimo = vez.catch(() => {});
    return vez;
  };
}
