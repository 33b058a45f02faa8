// Builds elements. Texts enter as text nodes and attribute values, so no name from outside becomes markup.

export type Filho = Node | string | number | false | null | undefined;

type Ouvintes = {
  [Tipo in keyof HTMLElementEventMap as `on${Tipo}`]?: (e: HTMLElementEventMap[Tipo]) => void;
};
type Valor = string | number | boolean | null | undefined;
export type Atributos = Ouvintes & { [nome: string]: Valor | ((e: never) => void) };

/**
 * `el('button', { class: 'botao', disabled: ocupado, onclick: abrir }, nome)`. Attributes and children that
 * are false, null or undefined are left out; an ARIA state is written as the word "true" or "false".
 */
export function el<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  atributos: Atributos = {},
  ...filhos: Filho[]
): HTMLElementTagNameMap[Tag] {
  const novo = document.createElement(tag);
  for (const [nome, valor] of Object.entries(atributos)) {
    if (valor === null || valor === undefined) continue;
    if (typeof valor === 'function') novo.addEventListener(nome.slice(2), valor as EventListener);
    else if (typeof valor !== 'boolean' || nome.startsWith('aria-')) novo.setAttribute(nome, String(valor));
    else novo.toggleAttribute(nome, valor);
  }
  for (const filho of filhos)
    if (filho || filho === 0) novo.append(filho instanceof Node ? filho : `${filho}`);
  return novo;
}

export function svg<Tag extends keyof SVGElementTagNameMap>(
  tag: Tag,
  atributos: Record<string, string | number>,
  ...filhos: SVGElement[]
): SVGElementTagNameMap[Tag] {
  const novo = document.createElementNS('http://www.w3.org/2000/svg', tag);
  for (const [nome, valor] of Object.entries(atributos)) novo.setAttribute(nome, String(valor));
  novo.append(...filhos);
  return novo;
}

/** A translated sentence with other content in it, each piece where the language puts it: at its name in braces. */
export function comPecas(frase: string, peca: (nome: string) => Filho): Filho[] {
  return frase.split(/\{(\w+)\}/).map((parte, i) => (i % 2 ? peca(parte) : parte));
}

/** The same with words in bold. */
export function comNegrito(frase: string, palavras: Readonly<Record<string, string>>): Filho[] {
  return comPecas(frase, (nome) => el('b', {}, palavras[nome]));
}

/** `classes('item', escolhido && 'sel')` */
export function classes(...nomes: (string | false | null | undefined)[]): string {
  return nomes.filter(Boolean).join(' ');
}

/** The element of this kind that an event happened in, if any. */
export function alvoEm(e: Event, seletor: string): HTMLElement | null {
  return e.target instanceof Element ? e.target.closest<HTMLElement>(seletor) : null;
}
