// The elements that modules find by id, each with its tag.

export const elementos = {
  aviso: 'div',
  dialogo: 'div',
  estado: 'span',
  't-desfazer': 'button',
  't-refazer': 'button',
  'tl-canvas': 'canvas',
  'tl-total': 'output',
  'topo-nome': 'span',
  veu: 'div',
} as const satisfies Record<string, keyof HTMLElementTagNameMap>;

export type IdDeElemento = keyof typeof elementos;
type ElementoDe<Id extends IdDeElemento> = HTMLElementTagNameMap[(typeof elementos)[Id]];

/** Looked up at every call: some are rebuilt, and the video is exchanged at a cut. */
export function elemento<Id extends IdDeElemento>(id: Id): ElementoDe<Id> {
  const achado = document.getElementById(id);
  if (!ehOEsperado(achado, id)) throw new Error(`A página não tem o elemento ${elementos[id]}#${id}.`);
  return achado;
}

/** So that a missing one fails at start-up, not at the click that needs it. */
export function conferirElementos(): void {
  for (const id of Object.keys(elementos) as IdDeElemento[]) elemento(id);
}

function ehOEsperado<Id extends IdDeElemento>(achado: HTMLElement | null, id: Id): achado is ElementoDe<Id> {
  return achado?.localName === elementos[id];
}
