// Reads the texts of the page's markup: text nodes, translation keys, and attributes that people read or hear.

const ATRIBUTO = /(?<![\w-])(?:title|placeholder|aria-label|data-t|data-t-title)="([^"]*)"/g;
const SEM_TEXTO = /^<(?:head|script|style|textarea|code)\b|\stranslate="no"/;
const PEDACO = /<!--[\s\S]*?-->|<(?:"[^"]*"|[^">])*>|[^<]+/g;

/** Numbers, symbols and single letters read alike in every language. */
const TEM_PALAVRA = /\p{L}{2}/u;

const ILEGIVEL = 'a text to translate has no character references';

/** Each text with its position, or a position with its `falta`; as `textosDoCodigo`. */
export function textosDaMarcacao(codigo) {
  const achados = [];
  /** Of each open element, whether its texts are left out. */
  const abertos = [];
  for (const { 0: pedaco, index: posicao } of codigo.matchAll(PEDACO)) {
    const textos = pedaco.startsWith('<')
      ? Array.from(pedaco.matchAll(ATRIBUTO), ([, valor]) => valor)
      : abertos.includes(true)
        ? []
        : [pedaco.trim().replace(/\s+/g, ' ')];
    for (const texto of textos.filter((texto) => TEM_PALAVRA.test(texto)))
      achados.push(texto.includes('&') ? { posicao, falta: ILEGIVEL } : { posicao, texto });

    if (pedaco.startsWith('</')) abertos.pop();
    else if (/^<\w/.test(pedaco) && !pedaco.endsWith('/>')) abertos.push(SEM_TEXTO.test(pedaco));
  }
  return achados;
}
