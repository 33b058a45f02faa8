// The quick screen's finish: recipes, each a whole set of editing decisions, and the selects of the output.

import { RESOLUCOES } from '../../comum/formatos.ts';
import { VOLUME_DA_REDE, VOLUME_DO_DESTINO } from '../../comum/volume-da-rede.ts';
import { APP, catalogo } from '../app/estado.ts';
import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { classes, el } from '../kit/el.ts';
import { repintar } from '../kit/repintar.ts';
import { pintarFormatos } from './formatos.ts';

/** The decisions are ids of the engine's vocabularies; an absent one is left as it is. */
export type Receita = {
  /**
   * APP.receita holds this id, and the recipe's button carries it as data-id.
   */
  id: string;
  nome: string;
  desc: string;
  formato?: string;
  transicao: string;
  filtro: string;
  movimento?: string;
  encaixe?: string;
  /**
   * Written as it stands into the select r-legenda, so these words must match the values of its
   * options. The same goes for corte and r-corte.
   */
  legenda?: 'dinamica' | 'bloco';
  corte?: 'pausas' | 'respiracao';
  /** LUFS */
  normalizar?: number;
  /** Trims both ends of every clip. */
  aparar?: true;
  limparIA?: number;
};

/**
 * The order is that of the buttons. The first entry is also what receitaDe falls back to, so
 * moving another to the top changes the fallback.
 */
const RECEITAS: readonly Receita[] = [
  {
    id: 'viral',
    nome: chave('Viral vertical'),
    desc: chave('Corte seco, ritmo rápido, legenda dinâmica, volume de TikTok'),
    formato: '9:16',
    transicao: 'corte',
    filtro: 'vivido',
    legenda: 'dinamica',
    normalizar: VOLUME_DO_DESTINO.tiktok,
    aparar: true,
  },
  {
    id: 'cinema',
    nome: chave('Cinema'),
    desc: chave('Fade suave, cor de cinema, barras pretas, movimento lento de câmera'),
    formato: '9:16',
    transicao: 'fade',
    filtro: 'cinema',
    movimento: 'aproximar',
    encaixe: 'barras',
    normalizar: VOLUME_DA_REDE,
  },
  {
    id: 'produto',
    nome: chave('Produto'),
    desc: chave('Cor viva, aproximação lenta, fundo desfocado, sem transição boba'),
    formato: '9:16',
    transicao: 'corte',
    filtro: 'vivido',
    movimento: 'aproximar',
    normalizar: VOLUME_DA_REDE,
  },
  {
    id: 'youtube',
    nome: chave('YouTube 16:9'),
    desc: chave('Horizontal, dissolve curto, cor neutra, volume de YouTube'),
    formato: '16:9',
    transicao: 'dissolver',
    filtro: 'nenhum',
    normalizar: VOLUME_DA_REDE,
  },
  {
    id: 'aula',
    nome: chave('Aula / tutorial'),
    desc: chave('Corta pausas e respiração, legenda em bloco, voz normalizada'),
    formato: '16:9',
    transicao: 'corte',
    filtro: 'nenhum',
    legenda: 'bloco',
    corte: 'respiracao',
    normalizar: VOLUME_DA_REDE,
  },
  {
    id: 'ia',
    nome: chave('Vídeo de IA'),
    desc: chave('Limpa bloco, faixa e ruído do Veo/Sora/Kling, devolve grão e exporta vertical'),
    formato: '9:16',
    transicao: 'corte',
    filtro: 'nenhum',
    normalizar: VOLUME_DO_DESTINO.tiktok,
    limparIA: 0.55,
  },
  {
    id: 'cru',
    nome: chave('Sem receita'),
    desc: chave('Só emenda os clipes na ordem. Você decide o resto.'),
    transicao: 'corte',
    filtro: 'nenhum',
  },
];

export function receitaMarcada(): Receita {
  return receitaDe(APP.receita);
}

export function receitaDe(id: string): Receita {
  // An id that no recipe has gives the first one, "viral". The list must therefore never be empty,
  // which the exclamation mark takes for granted.
  return RECEITAS.find((receita) => receita.id === id) ?? RECEITAS[0]!;
}

/**
 * Marks the recipe and draws the buttons again, but leaves the selects alone. Filling them is a
 * separate step, preencherComReceita.
 */
export function marcarReceita(id: string): void {
  APP.receita = id;
  montarReceitas();
}

/** What the recipe doesn't say stays as it is. */
export function preencherComReceita(): void {
  // Three of the decisions have a select here: "aula" sets 16:9, bloco and respiracao, "cinema"
  // sets only the format, and "cru" sets none of them.
  const { formato, legenda, corte } = receitaMarcada();
  if (formato) elemento('r-formato').value = formato;
  if (legenda) elemento('r-legenda').value = legenda;
  if (corte) elemento('r-corte').value = corte;
}

export function montarReceitas(): void {
  // Each button works out its own mark from APP.receita, so this has to run after every change of
  // it.
  repintar(elemento('r-receitas'), ...RECEITAS.map(botaoDe));
}

/** What the person has chosen there stays chosen after a change of language. */
export function preencherSelects(): void {
  const [formato, resolucao] = [elemento('r-formato'), elemento('r-resolucao')];
  // Read before the options are replaced, because the selects lose their value with them. A select
  // that is still empty takes the project's own setting.
  const escolhidos = [
    formato.value || APP.projeto.formato,
    resolucao.value || APP.projeto.resolucao,
  ] as const;
  // The value is the bare id and only the label is translated: id 9:16 with the name "Vertical ·
  // Reels, TikTok" reads "9:16 · Reels, TikTok".
  formato.replaceChildren(
    ...catalogo().formatos.map(({ id, nome }) => new Option(`${id} · ${usoDoFormato(T(nome))}`, id)),
  );
  // Upper case is for the label alone; the value keeps the spelling of the id.
  resolucao.replaceChildren(...RESOLUCOES.map((id) => new Option(id.toUpperCase(), id)));
  // Only now do the options exist that these values can match. A value without an option would
  // leave its select with nothing chosen.
  [formato.value, resolucao.value] = escolhidos;
  pintarFormatos();
}

function botaoDe(receita: Receita): HTMLButtonElement {
  // Compared once for both the class and aria-pressed, so what is seen and what is read aloud
  // agree.
  const escolhida = receita.id === APP.receita;
  return el(
    'button',
    {
      type: 'button',
      class: classes('receita', escolhida && 'sel'),
      'data-id': receita.id,
      'aria-pressed': escolhida,
      onclick: () => escolher(receita),
    },
    el('b', {}, T(receita.nome)),
    el('span', {}, T(receita.desc)),
  );
}

/** Changes nothing in the open film: what a recipe says is for the film that this screen makes. */
function escolher(receita: Receita): void {
  // The mark must come first: preencherComReceita takes its recipe from APP.receita and would
  // otherwise fill in the previous one.
  marcarReceita(receita.id);
  preencherComReceita();
}

/** "Vertical · Reels, TikTok" is for "Reels, TikTok". */
function usoDoFormato(nome: string): string {
  // Without a dot in the name, indexOf gives -1, the slice starts at 0 and the whole name stays.
  return nome.slice(nome.indexOf('·') + 1).trim();
}
