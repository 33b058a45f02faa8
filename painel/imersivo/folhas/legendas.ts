// The sheet of caption styles: the studio's own gallery, a category at a time, over the button that captions.

import { ESTILOS_LEGENDA, type ModeloDeLegenda } from '../../../comum/cartelas.ts';
import { pintar } from '../../galerias.ts';
import { chave, T } from '../../i18n.ts';
import { el } from '../../kit/el.ts';
import { dica } from '../../kit/formulario.ts';
import { repintar } from '../../kit/repintar.ts';
import { trilhaDeLegendas } from '../../legendas/cartelas.ts';
import type { Comandos } from '../familias.ts';
import { automatico, pe } from './pecas-da-folha.ts';

/**
 * `tem` gets the id beside the model because the recommended styles are picked by id, the other
 * categories by what the model holds.
 */
type Categoria = { id: string; nome: string; tem: (modelo: ModeloDeLegenda, id: string) => boolean };

const RECOMENDADOS = ['karaoke', 'destaque', 'pop', 'impacto', 'onda'];

/**
 * A model without an animation and one that names 'nenhuma' both count as still. Word-by-word
 * timing is not looked at, so a still style with porPalavra stands under 'palavra' and under
 * 'fixos'.
 */
const semMovimento = ({ animacao }: ModeloDeLegenda): boolean => !animacao || animacao === 'nenhuma';

const CATEGORIAS: readonly Categoria[] = [
  { id: 'rec', nome: chave('Recomendados'), tem: (_, id) => RECOMENDADOS.includes(id) },
  { id: 'palavra', nome: chave('Palavra a palavra'), tem: ({ porPalavra }) => Boolean(porPalavra) },
  {
    id: 'movimento',
    nome: chave('Com movimento'),
    // Leaves word-by-word styles to their own category, even when they are animated.
    tem: (modelo) => !modelo.porPalavra && !semMovimento(modelo),
  },
  { id: 'fixos', nome: chave('Fixos'), tem: semMovimento },
  { id: 'todos', nome: chave('Ver todos'), tem: () => true },
];

/** Stays while the page is open. */
let categoria = CATEGORIAS[0]!;

/** Painted again, the sheet keeps its gallery, whose previews would all load anew. */
export function pintarFolhaLegendas(corpo: HTMLElement, mesa: Comandos): void {
  // The body is built only while it holds no gallery: on the first painting after mostrarFolha has
  // put in an empty one. Later paintings touch just the tabs, the hidden flags and the foot.
  if (!corpo.querySelector('.gal')) montar(corpo);
  // Goes by position, so the order must stay the one that montar lays down: tabs, gallery, foot.
  const [fichas, cartoes, rodape] = corpo.children as HTMLCollectionOf<HTMLElement>;
  if (!fichas || !cartoes || !rodape) return;

  // The cards scroll back to the top because another category shows another set, and the old
  // position would mean nothing in it. The gallery is in place by now, so the call below does not
  // build it again.
  const escolher = (nova: Categoria): void => {
    categoria = nova;
    cartoes.scrollTop = 0;
    pintarFolhaLegendas(corpo, mesa);
  };
  // A category that no style falls into gets no tab.
  repintar(fichas, ...CATEGORIAS.filter((uma) => modelosDe(uma).size).map((uma) => ficha(uma, escolher)));
  const mostrados = modelosDe(categoria);
  // Cards are hidden and not removed, so changing the category loads nothing again. Each card is
  // matched by its data-id against the ids of the category.
  for (const cartao of cartoes.querySelectorAll<HTMLElement>('.gal-cartao'))
    cartao.hidden = !mostrados.has(cartao.dataset.id ?? '');

  // Without a caption track, or with an empty one, the foot offers a first captioning; with cards
  // in it, a new run.
  const temCartelas = Boolean(trilhaDeLegendas()?.textos.length);
  repintar(
    rodape,
    automatico(temCartelas ? T('Legendar de novo') : T('Legendar sozinho'), () => mesa.rodarAuto('legenda')),
    dica(
      temCartelas
        ? T('Tocar num estilo muda TODAS as legendas (ou a selecionada).')
        : T('Escolha o estilo e toque em "Legendar sozinho": o QUOBRIN escreve o que você fala.'),
    ),
  );
}

/**
 * Lays out the three parts that pintarFolhaLegendas expects and fills only the gallery. Tabs and
 * foot stay empty until the painting that called this goes on.
 */
function montar(corpo: HTMLElement): void {
  const cartoes = el('div', { class: 'rola' });
  corpo.replaceChildren(el('div', { class: 'seg fichas', role: 'tablist' }), cartoes, pe());
  pintar(cartoes, 'legendas');
}

function modelosDe({ tem }: Categoria): ReadonlySet<string> {
  const modelos: [string, ModeloDeLegenda][] = Object.entries(ESTILOS_LEGENDA);
  return new Set(modelos.filter(([id, modelo]) => tem(modelo, id)).map(([id]) => id));
}

function ficha(qual: Categoria, escolher: (qual: Categoria) => void): HTMLElement {
  // Compares the objects themselves, which works because `categoria` only ever holds an entry of
  // CATEGORIAS.
  const atual = qual === categoria;
  const nome = qual.id === 'todos' ? `${T(qual.nome)} · ${modelosDe(qual).size}` : T(qual.nome);
  return el(
    'button',
    {
      type: 'button',
      role: 'tab',
      class: atual ? 'on' : null,
      'aria-selected': atual,
      'data-id': qual.id,
      onclick: () => escolher(qual),
    },
    nome,
  );
}
