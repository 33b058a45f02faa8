// A selection is a place in a list, and lists change. This keeps it on its item, or drops it: Delete must
// never remove another clip than the one that looks selected.

import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../../comum/projeto.ts';
import { escrevendo } from './alvo-da-tecla.ts';
import { APP, type Selecao, type SelecaoMarcada } from './estado.ts';
import { itemSelecionado, trilhaPorId } from './projeto.ts';
import { VISTAS } from './vistas.ts';

/** The selected clips: the multiple selection, else the single one. A card is no clip. */
export function selecionados(): ClipeNaTrilha[] {
  const refs = APP.selecaoMultipla.length ? APP.selecaoMultipla : [APP.selecao];
  return refs.flatMap((ref) => {
    const alvo = ref && itemSelecionado(ref);
    return alvo?.tipo === 'clipe' && alvo.item ? [{ trilha: alvo.trilha, clipe: alvo.item }] : [];
  });
}

/** For the editor and the timeline alike. Paints nothing. */
export function selecionar(selecao: Selecao | null, multipla: Selecao[] = []): void {
  if (selecao && selecao !== APP.selecao) APP.escolhidaNaLista = false;
  APP.agulhaSaiu = false;
  reporSelecao(selecao, multipla);
}

/** Selects what a command has just made, so that the next one changes it: `principal` first, where it is one of them. */
export function selecionarNovos(novos: readonly ClipeNaTrilha[], principal?: Clipe): void {
  const lugares = novos.map(({ trilha, clipe }): Selecao => {
    return { trilha: trilha.id, tipo: 'clipe', indice: trilha.clipes.indexOf(clipe) };
  });
  const primeiro = lugares[novos.findIndex(({ clipe }) => clipe === principal)] ?? lugares[0];
  if (primeiro) selecionar(primeiro, lugares.length > 1 ? lugares : []);
}

/** For what comes late: without the field in which somebody is writing, the next letters would be shortcuts. */
export function selecionarChegados(...novos: ClipeNaTrilha[]): void {
  if (!escrevendo()) selecionarNovos(novos);
}

/** Selects a card from inside the caption list, which then stays in place of the card's own panel. */
export function selecionarNaLista(trilha: Trilha, indice: number): void {
  APP.escolhidaNaLista = true;
  reporSelecao({ trilha: trilha.id, tipo: 'texto', indice });
}

/** For a selection that an edit or an undo has moved or dropped. The caption list stays open through both. */
function reporSelecao(selecao: Selecao | null, multipla: Selecao[] = []): void {
  if (selecao?.tipo === 'clipe' || APP.abaDir !== 'texto') APP.escolhidaNaLista = false;
  // The first tab is the card's or the clip's, whichever is selected.
  const deCartela = selecao?.tipo === 'texto';
  const trocou = deCartela !== (APP.selecao?.tipo === 'texto');
  if (trocou && !APP.escolhidaNaLista && (APP.abaDir === 'clipe' || APP.abaDir === 'texto'))
    APP.abaDir = deCartela ? 'texto' : 'clipe';
  if (deCartela) APP.trilhaDasLegendas = selecao.trilha;
  APP.selecao = selecao;
  APP.selecaoMultipla = multipla;
  VISTAS.aoSelecionar(selecao, multipla);
}

/**
 * Runs what may move, remove or replace items, and finds the selected ones again. What it selects by itself
 * stands, as far as it exists.
 */
export function mantendoSelecao(mudanca: () => void): void {
  const { selecao, selecaoMultipla } = APP;
  const antes = [selecao, ...selecaoMultipla].map((uma) => ({
    item: itemSelecionado(uma)?.item,
    marca: marcar(uma),
  }));
  mudanca();
  const lugares = selecao || selecaoMultipla.length ? todosOsLugares() : new Map();
  const [principal = null, ...varias] = antes.map(
    ({ item, marca }): Selecao | null => (item && lugares.get(item)) ?? reencontrar(marca, lugares),
  );
  reporSelecao(
    APP.selecao === selecao ? principal : existente(APP.selecao),
    (APP.selecaoMultipla === selecaoMultipla ? varias : APP.selecaoMultipla.map(existente)).filter(
      (uma) => uma !== null,
    ),
  );
}

/** Whether the selected card is also in `projeto`, with the same words: its panel and the caret in it can stay. */
export function cartelaFicaEm({ trilhas }: Projeto): boolean {
  const marca = marcar(APP.selecao);
  if (marca?.tipo !== 'texto') return true;
  const trilha = trilhas.find(({ id }) => id === marca.trilha);
  return trilha?.textos[indiceDaCartela(trilha, marca)]?.texto === marca.texto;
}

export function marcar(selecao: Selecao | null): SelecaoMarcada | null {
  const achado = itemSelecionado(selecao);
  if (!selecao || !achado?.item) return null;
  const lugar = { trilha: selecao.trilha, tipo: selecao.tipo, indice: selecao.indice };
  if (achado.tipo === 'clipe') return { ...lugar, id: achado.item._id };
  const { texto, inicio } = achado.item;
  const { textos } = achado.trilha;
  const unica = textos.filter((cartela) => cartela.texto === texto).length === 1;
  return { ...lugar, texto, inicio, cartelas: textos.length, unica };
}

/** Where the marked item stands in the open project, if it does. */
function reencontrar(
  marca: SelecaoMarcada | null,
  lugares: ReturnType<typeof todosOsLugares>,
): Selecao | null {
  if (!marca) return null;
  if (marca.tipo === 'clipe') return (marca.id && lugares.get(marca.id)) || null;
  const indice = indiceDaCartela(trilhaPorId(marca.trilha), marca);
  return indice < 0 ? null : { trilha: marca.trilha, tipo: 'texto', indice };
}

/** After an undo or a redo. Whoever tries another look on the same clips finds them still selected. */
export function reporMarcadas(
  principal: SelecaoMarcada | null,
  varias: readonly (SelecaoMarcada | null)[],
): void {
  const lugares = todosOsLugares();
  const selecao = reencontrar(principal, lugares);
  const restam = varias.flatMap((marca) => reencontrar(marca, lugares) ?? []);
  const dentro =
    !selecao || restam.some((um) => um.trilha === selecao.trilha && um.indice === selecao.indice);
  reporSelecao(selecao, dentro && restam.length > 1 ? restam : []);
}

/** By item, and for clips also by `_id`. */
function todosOsLugares(): Map<Clipe | Cartela | string, Selecao> {
  const lugares = new Map<Clipe | Cartela | string, Selecao>();
  for (const { id: trilha, clipes, textos } of APP.projeto.trilhas) {
    for (const [indice, clipe] of clipes.entries()) {
      const lugar: Selecao = { trilha, tipo: 'clipe', indice };
      lugares.set(clipe, lugar).set(clipe._id ?? '', lugar);
    }
    for (const [indice, cartela] of textos.entries()) lugares.set(cartela, { trilha, tipo: 'texto', indice });
  }
  return lugares;
}

/**
 * Cards have no id: it is the one with the same words and start, or with words that no other card had, or with one of the
 * two at the same place.
 */
function indiceDaCartela(trilha: Trilha | undefined, marca: SelecaoMarcada): number {
  const { indice, texto, inicio, cartelas, unica } = marca;
  const textos = trilha?.textos ?? [];
  const comTexto = textos.flatMap((cartela, i) => (cartela.texto === texto ? i : []));
  const igual =
    comTexto.find((i) => textos[i]!.inicio === inicio) ??
    (unica && comTexto.length === 1 ? comTexto[0]! : -1);
  // Where one has come or gone, the card at that place is a neighbour, which may well say the same.
  const noLugar = textos.length === cartelas && textos[indice];
  return igual < 0 && noLugar && (noLugar.texto === texto || noLugar.inicio === inicio) ? indice : igual;
}

function existente(selecao: Selecao | null): Selecao | null {
  return itemSelecionado(selecao)?.item ? selecao : null;
}
