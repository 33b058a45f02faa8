// Lists what shares a key.

export function agrupar<Item, Chave>(
  itens: Iterable<Item>,
  chaveDe: (item: Item) => Chave,
): Map<Chave, Item[]> {
  // Keys match as in any Map, so two equal-looking objects make two groups; groups keep
  // first-appearance order.
  const grupos = new Map<Chave, Item[]>();
  for (const item of itens) {
    const chave = chaveDe(item);
    const grupo = grupos.get(chave);
    if (grupo) grupo.push(item);
    else grupos.set(chave, [item]);
  }
  return grupos;
}
