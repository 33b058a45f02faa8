// What all tab rows share: marking the open tab, and keeping to one line by shrinking in measured steps.

import { aoTraduzir } from '../i18n.ts';

export function abasDe(fila: Element): HTMLButtonElement[] {
  return [...fila.querySelectorAll<HTMLButtonElement>(':scope > button:not([role="button"])')];
}

export function marcarAbas(fila: Element, aberta: (aba: HTMLButtonElement) => boolean): void {
  fila.setAttribute('role', 'tablist');
  for (const aba of abasDe(fila)) {
    aba.setAttribute('role', 'tab');
    aba.setAttribute('aria-selected', String(aba.classList.toggle('on', aberta(aba))));
  }
}

/** The name has to survive where the styles show only the icon. */
export function nomearAbas(fila: Element): void {
  for (const aba of abasDe(fila)) {
    aba.title = aba.textContent.trim();
    aba.setAttribute('aria-label', aba.title);
  }
}

export function ligarAbasElasticas(): void {
  ajustarAbas();
  aoTraduzir(ajustarAbas);
  const observador = new ResizeObserver(ajustarAbas);
  for (const fila of document.querySelectorAll('.abas')) observador.observe(fila);
  window.addEventListener('resize', ajustarAbas);
  // The page's own font is wider than the one that stands in while it loads.
  document.fonts.addEventListener('loadingdone', ajustarAbas);
}

export function ajustarAbas(): void {
  for (const fila of document.querySelectorAll('.abas')) {
    // The library's groups always stand in four equal columns.
    if (fila.id === 'abas-esq') nomearAbas(fila);
    else encolher(fila);
  }
}

function encolher(fila: Element): void {
  const passos = fila.id === 'abas-dir' ? ['compacta', 'so-icone', 'elide'] : ['compacta', 'elide'];
  fila.classList.remove(...passos);
  for (const passo of passos) {
    if (fila.scrollWidth <= fila.clientWidth + 1) return;
    fila.classList.add(passo);
  }
}
