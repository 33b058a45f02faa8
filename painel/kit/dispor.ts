// Changes the children of an element without touching those that stay.

/**
 * Leaves alone the children that already stand in order: an element that is taken out and put back loses
 * its focus, its open picker and the click that was on its way.
 */
export function dispor(caixa: Element, filhos: readonly Element[]): void {
  const ficam = new Set(filhos);
  for (const antigo of [...caixa.children]) if (!ficam.has(antigo)) antigo.remove();
  let proximo = caixa.firstElementChild;
  for (const filho of filhos) {
    if (filho === proximo) proximo = filho.nextElementSibling;
    else caixa.insertBefore(filho, proximo);
  }
}
