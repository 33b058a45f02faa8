// Arrangements of the desk in one click. They write the same sizes as the dividers, so a divider dragged
// afterwards holds over them.

import { aviso } from '../app/aviso.ts';
import { type Abridor, alternarMenu, donoDe } from '../controles/menu.ts';
import { elemento } from '../elementos.ts';
import { chave, comRotulo, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { guardarMedida, lerLayout } from '../kit/layout.ts';
import { ALTURA_DA_TL, acomodarLados, aplicarAlturaTL } from './divisores.ts';

/** Pixels of library, inspector and timeline; null is the automatic size. */
type Predefinicao = { id: string; rot: string; esq: number | null; dir: number | null; tl: number | null };

/**
 * The order here is the order in the menu. The id ties an entry to aplicarLayout, and rot stays an
 * untranslated key until it is shown.
 */
const LAYOUTS: readonly Predefinicao[] = [
  { id: 'padrao', rot: chave('Layout padrão'), esq: null, dir: null, tl: null },
  { id: 'organizar', rot: chave('Organizar'), esq: 480, dir: 330, tl: null },
  { id: 'editar', rot: chave('Editar'), esq: 240, dir: 560, tl: null },
  { id: 'vertical', rot: chave('Vídeo curto'), esq: 240, dir: 330, tl: 200 },
];

/** The desk that the pictograms show, with its automatic sizes. */
const MESA = { largura: 1440, altura: 830, esq: 280, dir: 320, tl: 360 } as const;

function aplicarLayout(id: string): void {
  const layout = LAYOUTS.find((um) => um.id === id);
  // An unknown id changes no size and shows no notice.
  if (!layout) return;
  // The keys are the names under which the widths are stored, and the same object serves for
  // storing and for applying.
  const larguras = { 'estudio.col-esq': layout.esq, 'estudio.col-dir': layout.dir };
  for (const [nome, px] of Object.entries(larguras)) guardarMedida(nome, px);
  // The new widths are spread last, so they win over what lerLayout returns under the same names,
  // also when they are null. The other measures pass through as read.
  acomodarLados({ ...lerLayout(), ...larguras });
  // The timeline's height has its own key and its own function, so it is stored and applied apart
  // from the widths.
  guardarMedida(ALTURA_DA_TL, layout.tl);
  aplicarAlturaTL(layout.tl);
  aviso(comRotulo(T('layout'), T(layout.rot)));
}

export function menuLayouts(abridor?: Abridor): void {
  alternarMenu({
    id: 'menu-layout',
    rotulo: T('layout dos painéis'),
    dono: donoDe(abridor) ?? elemento('m-config'),
    canto: (dono) => ({ x: dono.left, y: dono.bottom + 6 }),
    itens: LAYOUTS.map((layout) => ({
      id: layout.id,
      rot: layout.rot,
      figura: pictograma(layout),
      acao: () => aplicarLayout(layout.id),
    })),
  });
}

function pictograma({ esq, dir, tl }: Predefinicao): HTMLElement {
  // Only null falls back to the automatic size of MESA; a given number is used as it is.
  const [esquerda, direita, baixo] = [esq ?? MESA.esq, dir ?? MESA.dir, tl ?? MESA.tl];
  const figura = el('i', { class: 'pictograma' }, el('b'), el('b'), el('b'), el('b'));
  // The middle column is what the sides leave of 1440: "editar" gives 240, 640 and 560. The two
  // sides together must stay below that width, as a negative fr is invalid CSS.
  figura.style.gridTemplateColumns = `${esquerda}fr ${MESA.largura - esquerda - direita}fr ${direita}fr`;
  // The rows share 830 in the same way: "vertical" gives 630 above and 200 for the timeline.
  figura.style.gridTemplateRows = `${MESA.altura - baixo}fr ${baixo}fr`;
  return figura;
}
