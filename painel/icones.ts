// The page's pictograms: outlines on a 24 grid, stroked in the colour of the text around them, so
// that a control tells its state by its text colour. An icon shows what a thing is, not what
// pressing it does.

const ALTO_FALANTE = 'M4 9.6v4.8h3.2l4.8 3.8V5.8L7.2 9.6z';
/**
 * Kept apart because two icons use it: `pasta` is this outline alone, `pastaMais` appends a plus
 * sign to it.
 */
const PASTA =
  'M3.5 7A1.5 1.5 0 0 1 5 5.5h4.3l2 2.3H19a1.5 1.5 0 0 1 1.5 1.5v7.7a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 17z';

/**
 * Every subpath must start with a capital M after a blank, for `icone` cuts the text there; a
 * relative m would stay in the path before it. Tiny strokes such as `v.1` are dots, made visible
 * by the round line caps. `caixa` and `anel` can be called here, above their own lines, because
 * function declarations are hoisted, but constants such as `PASTA` must come first. `satisfies`
 * checks that the values are strings and still keeps the exact keys for `NomeDeIcone`.
 */
const ICONES = {
  midia: `${caixa(3.5, 5, 17, 14, 2)} M8 5v14 M16 5v14 M3.5 12h17`,
  audio: `M9 17.5V6.2l10-2v11.3 ${anel(6.5, 17.5, 2.5)} ${anel(16.5, 15.5, 2.5)}`,
  texto: 'M5 7.6V5h14v2.6 M12 5v14 M9 19h6',
  efeitos: 'M12 3.8l2.5 5.2 5.7.8-4.1 4 1 5.7-5.1-2.7-5.1 2.7 1-5.7-4.1-4 5.7-.8z',
  transicao: `${caixa(3, 7, 6, 10, 1)} M12 12h6 M15.6 9.4l2.6 2.6-2.6 2.6 M21 6v12`,
  filtros: 'M4 5h16l-6.2 7.2v6.6l-3.6-2v-4.6z',
  ajustes: `M4 8h7.5 M16.5 8H20 ${anel(14, 8, 2.4)} M4 16h3.5 M12.5 16H20 ${anel(10, 16, 2.4)}`,
  looks: `${anel(9, 12, 5.4)} ${anel(15, 12, 5.4)}`,
  legendas:
    'M5.5 4.8h13a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2h-6.2L8 19.4v-3.6H5.5a2 2 0 0 1-2-2v-7a2 2 0 0 1 2-2z M7.5 8.7h9 M7.5 11.9h5.5',
  rampas: `${anel(5, 18, 1.7)} ${anel(19, 6, 1.7)} M6.7 18C14 18 10 6 17.3 6`,
  movimentos:
    'M12 3.8v16.4 M3.8 12h16.4 M9.6 6.2L12 3.8l2.4 2.4 M9.6 17.8l2.4 2.4 2.4-2.4 M6.2 9.6L3.8 12l2.4 2.4 M17.8 9.6l2.4 2.4-2.4 2.4',
  diretor:
    'M10 4.2c.8 4.3 2.2 5.7 6.5 6.5-4.3.8-5.7 2.2-6.5 6.5-.8-4.3-2.2-5.7-6.5-6.5C7.8 9.9 9.2 8.5 10 4.2z M18 14.8c.4 2 1 2.6 3 3-2 .4-2.6 1-3 3-.4-2-1-2.6-3-3 2-.4 2.6-1 3-3z',
  gravar: `${anel(12, 12, 8)} ${anel(12, 12, 2.8)}`,
  microfone:
    'M12 3.5a3 3 0 0 1 3 3v5a3 3 0 0 1-6 0v-5a3 3 0 0 1 3-3z M5.5 11.5a6.5 6.5 0 0 0 13 0 M12 18v2.8',
  ok: 'M5 12.6l4.4 4.4L19 7.4',
  cortar: `${anel(6.5, 6.8, 2.5)} ${anel(6.5, 17.2, 2.5)} M8.6 8.3L20 17.5 M8.6 15.7L20 6.5`,
  dividir: 'M12 4v16 M8 8.6L4.6 12 8 15.4 M16 8.6l3.4 3.4-3.4 3.4',
  trecho: 'M4 5v14 M20 5v14 M7.4 12h9.2 M9.8 9.4L7.2 12l2.6 2.6 M14.2 9.4l2.6 2.6-2.6 2.6',
  excluir: 'M4.5 7h15 M9.5 7V4.6h5V7 M6.5 7l.8 12.4h9.4L17.5 7 M10.3 10.5v5.5 M13.7 10.5v5.5',
  duplicar: `${caixa(9, 9, 11, 11, 2)} M15 6V5.5a1.5 1.5 0 0 0-1.5-1.5h-8A1.5 1.5 0 0 0 4 5.5v8A1.5 1.5 0 0 0 5.5 15H6`,
  velocidade: 'M5.4 18.2a8.6 8.6 0 1 1 13.2 0 M12 13.5l3.8-4.3 M7.3 12.8h.1 M12 7.9v.1',
  ajustar:
    'M4 9V5.5A1.5 1.5 0 0 1 5.5 4H9 M15 4h3.5A1.5 1.5 0 0 1 20 5.5V9 M20 15v3.5a1.5 1.5 0 0 1-1.5 1.5H15 M9 20H5.5A1.5 1.5 0 0 1 4 18.5V15',
  marcador: 'M7 5.5A1.5 1.5 0 0 1 8.5 4h7A1.5 1.5 0 0 1 17 5.5V20l-5-3.8L7 20z',
  ima: 'M5.5 4.5h4v7.5a2.5 2.5 0 0 0 5 0V4.5h4V12a6.5 6.5 0 0 1-13 0z M5.5 8.3h4 M14.5 8.3h4',
  cadeado: `${caixa(5.5, 10.8, 13, 9.2, 2)} M8.5 10.8V8a3.5 3.5 0 0 1 7 0v2.8`,
  mao: 'M8.2 12.5V6.3a1.35 1.35 0 0 1 2.7 0v4.9 M10.9 10.8V4.9a1.35 1.35 0 0 1 2.7 0v5.9 M13.6 11V6.3a1.35 1.35 0 0 1 2.7 0V12 M16.3 9.3a1.35 1.35 0 0 1 2.7 0v5.1c0 3.6-2.5 6.1-6 6.1-2.7 0-4.3-1-5.7-3.2l-2.9-4.5a1.35 1.35 0 0 1 2.2-1.5l1.6 2',
  tocar: 'M8 5.6v12.8a.6.6 0 0 0 .9.5l10.3-6.4a.6.6 0 0 0 0-1L8.9 5.1A.6.6 0 0 0 8 5.6z',
  pausar: `${caixa(7, 5.5, 3.6, 13, 0.8)} ${caixa(13.4, 5.5, 3.6, 13, 0.8)}`,
  inicio: 'M6 6v12 M18 6.2v11.6L9 12z',
  fim: 'M18 6v12 M6 6.2v11.6L15 12z',
  desfazer: 'M8.4 5L4.4 9l4 4 M4.4 9H14a5.3 5.3 0 0 1 0 10.6H9',
  refazer: 'M15.6 5l4 4-4 4 M19.6 9H10a5.3 5.3 0 0 0 0 10.6h5',
  ajuda: `${anel(12, 12, 8.2)} M9.7 9.7a2.35 2.35 0 1 1 3.3 2.2c-.7.3-1 .8-1 1.5 M12 16.3v.1`,
  config: `M10.7 5.4L10.8 3.2L13.2 3.2L13.3 5.4L15.7 6.4L17.4 4.9L19.1 6.6L17.6 8.3L18.6 10.7L20.8 10.8L20.8 13.2L18.6 13.3L17.6 15.7L19.1 17.4L17.4 19.1L15.7 17.6L13.3 18.6L13.2 20.8L10.8 20.8L10.7 18.6L8.3 17.6L6.6 19.1L4.9 17.4L6.4 15.7L5.4 13.3L3.2 13.2L3.2 10.8L5.4 10.7L6.4 8.3L4.9 6.6L6.6 4.9L8.3 6.4z ${anel(12, 12, 2.9)}`,
  perfil: `${anel(12, 8.2, 3.6)} M4.8 20c.6-3.7 3.4-5.8 7.2-5.8s6.6 2.1 7.2 5.8`,
  exportar:
    'M12 15V4.2 M7.9 8.2L12 4.1l4.1 4.1 M4.5 14.5V18A1.5 1.5 0 0 0 6 19.5h12a1.5 1.5 0 0 0 1.5-1.5v-3.5',
  importar:
    'M12 4v11 M7.9 11l4.1 4.1 4.1-4.1 M4.5 14.5V18A1.5 1.5 0 0 0 6 19.5h12a1.5 1.5 0 0 0 1.5-1.5v-3.5',
  pasta: PASTA,
  layout: `${caixa(3.5, 5, 17, 14, 2)} M9.5 5v14 M9.5 12h11`,
  pastaMais: `${PASTA} M12 10.5v5 M9.5 13h5`,
  novo: 'M13.5 3.8H7.5A1.5 1.5 0 0 0 6 5.3v13.4a1.5 1.5 0 0 0 1.5 1.5h9a1.5 1.5 0 0 0 1.5-1.5V8.3z M13.5 3.8v4.5H18 M12 11.5v5 M9.5 14h5',
  salvar:
    'M5.5 4h10.3L20 8.2v10.3a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 18.5v-13A1.5 1.5 0 0 1 5.5 4z M8 4v4.5h6.5V4 M7.5 20v-6.5h9V20',
  corte: `${anel(12, 12, 3)} M12 3.8v3 M12 17.2v3 M3.8 12h3 M17.2 12h3`,
  cor: 'M12 3.8a8.2 8.2 0 0 0 0 16.4c1.5 0 2-.9 1.7-2.1-.4-1.4.4-2.6 1.9-2.6h1.5a3.1 3.1 0 0 0 3.1-3.1C20.2 7.3 16.5 3.8 12 3.8z M7.9 11.6v.1 M11 7.7v.1 M15.4 8.7v.1',
  legenda: `${caixa(3.5, 5.5, 17, 13, 2)} M7 12h3.5 M13 12h4 M7 15h6`,
  camadas: 'M12 4.5l8.5 4.6-8.5 4.6L3.5 9.1z M4.3 14.3L12 18.5l7.7-4.2',
  crop: 'M7 3v12.5A1.5 1.5 0 0 0 8.5 17H21 M3 7h12.5A1.5 1.5 0 0 1 17 8.5V21',
  busca: `${anel(10.5, 10.5, 6)} M15 15l5 5`,
  olho: `M2.9 12S6.1 6 12 6s9.1 6 9.1 6-3.2 6-9.1 6-9.1-6-9.1-6z ${anel(12, 12, 2.6)}`,
  mudo: `${ALTO_FALANTE} M15.5 9.8l4.7 4.7 M20.2 9.8l-4.7 4.7`,
  som: `${ALTO_FALANTE} M15 9.3a4 4 0 0 1 0 5.4 M17.6 6.8a7.6 7.6 0 0 1 0 10.4`,
  solo: 'M7 9.5v5 M12 5v14 M17 9.5v5',
  mais: 'M12 5v14 M5 12h14',
  menos: 'M5 12h14',
  fechar: 'M6 6l12 12 M18 6L6 18',
  onda: 'M4 10.5v3 M8 7.5v9 M12 4.5v15 M16 8.5v7 M20 10.5v3',
  relogio: `${anel(12, 12, 8.2)} M12 7.5V12l3 2`,
  telacheia:
    'M10 10L4.5 4.5 M4.5 9V4.5H9 M14 10l5.5-5.5 M15 4.5h4.5V9 M10 14l-5.5 5.5 M4.5 15v4.5H9 M14 14l5.5 5.5 M19.5 15v4.5H15',
} satisfies Record<string, string>;

/**
 * Derived from the table, so a new entry there is at once a valid name for `ic` and
 * `tracoDoIcone`; `icone` takes any string and checks it at run time.
 */
export type NomeDeIcone = keyof typeof ICONES;

/**
 * The names stand in the order in which the table is written, and the test relies on its first and
 * last entries.
 */
export const QIC = { icone, nomes: Object.keys(ICONES) };

/** The icon as markup text. A name outside the table gives "": a missing icon shows nothing. */
export function icone(nome: string, px = 18): string {
  if (!ehIcone(nome)) return '';
  // The lookahead drops the blank but keeps the M, and blanks between numbers are left alone. `M12
  // 5v14 M5 12h14` becomes two paths, `M12 5v14` and `M5 12h14`.
  const tracos = ICONES[nome].split(/ (?=M)/).map((traco) => `<path d="${traco}"/>`);
  // Only width and height follow `px`; the grid stays at 24, so the stroke scales along: 1.6 units
  // are 1.2 pixels at size 18. With `aria-hidden` a screen reader skips the picture, so a control
  // that shows nothing else needs a label of its own.
  return `<svg viewBox="0 0 24 24" width="${px}" height="${px}" fill="none" stroke="currentColor" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${tracos.join('')}</svg>`;
}

/** The icon as an element, to stand among other children. */
export function ic(nome: NomeDeIcone, px = 18): Element {
  // The HTML parser puts the svg and its paths in the SVG namespace, which
  // `document.createElement('svg')` would not do. Each call parses afresh, so the caller gets an
  // element of its own to place.
  const molde = document.createElement('template');
  molde.innerHTML = icone(nome, px);
  // There is an element as long as the name is in the table, which the parameter's type demands. A
  // name forced past the type gives empty markup, and this would be null.
  return molde.content.firstElementChild!;
}

/** The icon's outline on its 24 grid, for a canvas to stroke. */
export function tracoDoIcone(nome: NomeDeIcone): Path2D {
  // The whole entry goes in unsplit, since one Path2D can hold many subpaths. It carries no size,
  // colour or line width: the canvas must set those, and scale by 2, for instance, to get 48
  // pixels.
  return new Path2D(ICONES[nome]);
}

/** Draws the icons that the page's markup asks for with `data-icone` and `data-px`. */
export function porIcones(): void {
  // Nothing marks an element as done, so each call inserts an icon again: run it once over the
  // same markup.
  for (const dono of document.querySelectorAll<HTMLElement>('[data-icone]')) {
    // `afterbegin` puts the icon before the element's own text and leaves its children in place,
    // with their listeners. An unknown name inserts an empty string, so the element stays as it
    // was.
    dono.insertAdjacentHTML('afterbegin', icone(dono.dataset.icone ?? '', Number(dono.dataset.px)));
  }
}

/**
 * Narrows the type as well, which is what lets `icone` index the table with a plain string.
 */
function ehIcone(nome: string): nome is NomeDeIcone {
  // `in` would also accept inherited names such as `constructor`, whose value is no string and has
  // no `split`.
  return Object.hasOwn(ICONES, nome);
}

/**
 * A rectangle with rounded corners, drawn clockwise from the end of its top left corner.
 * `caixa(3.5, 5, 17, 14, 2)` starts at 5.5 5, goes 13 right, rounds to 20.5 7, goes 10 down, and
 * comes back the same way to close. The radius may be at most half the shorter side, or a straight
 * part turns negative and the outline crosses itself.
 */
function caixa(x: number, y: number, largura: number, altura: number, raio: number): string {
  // What is left of each side between its two corners: 17 - 2 * 2 = 13 across and 14 - 2 * 2 = 10
  // down.
  const [h, v] = [largura - 2 * raio, altura - 2 * raio];
  // A quarter circle to a point one radius away on both axes; `dx` and `dy` are only signs, 1 or
  // -1. The sweep flag 1 turns clockwise, as the outline runs, so the corners bulge outwards.
  const canto = (dx: number, dy: number) => `a${raio} ${raio} 0 0 1 ${dx * raio} ${dy * raio}`;
  return `M${x + raio} ${y}h${h}${canto(1, 1)}v${v}${canto(-1, 1)}h${-h}${canto(-1, -1)}v${-v}${canto(1, -1)}z`;
}

/**
 * A full circle around x, y, begun at its leftmost point. `anel(12, 12, 8)` gives `M4 12`, a half
 * turn of 16 to the right and one of 16 back.
 */
function anel(x: number, y: number, raio: number): string {
  // Two halves are needed, because SVG leaves out an arc that ends where it starts. Both turn the
  // same way, so the way back takes the other side of the circle.
  const metade = (dx: number) => `a${raio} ${raio} 0 1 0 ${dx} 0`;
  return `M${x - raio} ${y}${metade(2 * raio)}${metade(-2 * raio)}`;
}
