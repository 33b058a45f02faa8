// Shortcuts are written with the symbols of macOS, and shown with Ctrl everywhere else.

export const EH_MAC = /mac|iphone|ipad/i.test(
  globalThis.navigator?.platform || globalThis.navigator?.userAgent || '',
);

/** The attributes whose values people read or hear. */
export const ATRIBUTOS_DE_TEXTO = ['placeholder', 'title', 'aria-label'];

export function comTeclasDaqui(texto: string): string {
  if (EH_MAC || !texto.includes('⌘')) return texto;
  return texto.replaceAll('⇧⌘', 'Ctrl+Shift+').replaceAll('⌥⌘', 'Ctrl+Alt+').replace(/⌘\+?/g, 'Ctrl+');
}

/** Rewrites what reaches the page without passing through `T`, now and from now on. */
export function vigiarTeclas(): void {
  if (EH_MAC) return;
  reescreverArvore(document.body);
  new MutationObserver((mudancas) => {
    for (const { type, target, addedNodes } of mudancas) {
      if (type === 'childList') addedNodes.forEach(reescreverArvore);
      else reescrever(target);
    }
  }).observe(document.body, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ATRIBUTOS_DE_TEXTO,
  });
}

function reescreverArvore(no: Node): void {
  reescrever(no);
  for (let filho = no.firstChild; filho; filho = filho.nextSibling) reescreverArvore(filho);
}

function reescrever(no: Node): void {
  if (no instanceof Text && no.data.includes('⌘')) no.data = comTeclasDaqui(no.data);
  if (!(no instanceof Element)) return;
  for (const nome of ATRIBUTOS_DE_TEXTO) {
    const valor = no.getAttribute(nome);
    if (valor?.includes('⌘')) no.setAttribute(nome, comTeclasDaqui(valor));
  }
}
