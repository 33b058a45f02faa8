/**
 * Does the work for every item, a few at a time, and gives the results in their order. After a failure no
 * more are begun, and it throws only when none is still running: their files can then be deleted.
 */
export async function aosPoucos<Item, Resultado>(
  itens: readonly Item[],
  quantos: number,
  trabalho: (item: Item) => Promise<Resultado>,
): Promise<Resultado[]> {
  const resultados: Resultado[] = [];
  const falhas: unknown[] = [];
  const fila = itens.entries();
  const trabalhar = async (): Promise<void> => {
    for (const [i, item] of fila) {
      if (falhas.length) return;
      try {
        resultados[i] = await trabalho(item);
      } catch (erro) {
        falhas.push(erro);
      }
    }
  };
  await Promise.all(Array.from({ length: quantos }, trabalhar));
  if (falhas.length) throw falhas[0];
  return resultados;
}
