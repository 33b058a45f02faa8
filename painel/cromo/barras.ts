// Builds the bars that frame the desk: the top bar's icons, the transport and the tool bar's fixed half.

import { elemento, type IdDeElemento } from '../elementos.ts';
import { aoTraduzir, chave, T } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { el } from '../kit/el.ts';
import { mmss } from '../kit/formatar.ts';
import { pintarBotaoDeTocar } from '../previa.ts';
import { montarAbasEsq } from './abas-esquerda.ts';
import { pintarFerramentas } from './ferramentas.ts';
import { ligarGaveta } from './gaveta.ts';
import { pintarModosDeEdicao } from './modos-de-edicao.ts';
import { dialogoProjeto } from './projeto.ts';
import { barraDeZoom } from './zoom.ts';

/** `nome` is what is spoken, where the tooltip says more, or something else. */
type Botao = { id: IdDeElemento; ic: NomeDeIcone; dica: string; nome?: string };

/**
 * Each pair is the id of a button that is already in the page and the icon that montarTopo puts
 * into it. `as const` keeps the ids literal, so that elemento can tell which element each one is.
 */
const ICONES_DO_TOPO = [
  ['b-biblioteca', 'midia'],
  ['t-desfazer', 'desfazer'],
  ['t-refazer', 'refazer'],
  ['m-editar', 'ajuda'],
  ['m-projeto', 'salvar'],
  ['m-layout', 'layout'],
  ['m-config', 'config'],
] as const;

/**
 * The texts stay keys here. They pass through T only when a button is built or named, so the same
 * entry serves again after a change of language.
 */
const TRANSPORTE: readonly Botao[] = [
  { id: 't-inicio', ic: 'inicio', dica: chave('Início‖no tempo') },
  { id: 't-tocar', ic: 'tocar', dica: chave('Espaço'), nome: chave('tocar / pausar') },
  { id: 't-fim', ic: 'fim', dica: chave('Fim') },
];

const MODOS_DE_EDICAO: readonly Botao[] = [
  { id: 't-lamina', ic: 'dividir', dica: chave('lâmina — clique corta · C'), nome: chave('lâmina') },
  { id: 't-mao', ic: 'mao', dica: chave('mão — arrastar a tela · H'), nome: chave('mão') },
  { id: 't-ripple', ic: 'corte', dica: chave('ripple — aparar fecha o buraco'), nome: chave('ripple') },
  { id: 't-imas', ic: 'ima', dica: chave('ímã — o clipe cola nas bordas'), nome: chave('ímã') },
];

/**
 * Kept out of the list above because the zoom slider stands between this button and the next one.
 */
const AFASTAR: Botao = {
  id: 't-menos',
  ic: 'menos',
  dica: chave('afastar no tempo · ⌘+roda'),
  nome: chave('afastar no tempo'),
};
const APROXIMAR: Botao = {
  id: 't-mais',
  ic: 'mais',
  dica: chave('aproximar no tempo · ⌘+roda'),
  nome: chave('aproximar no tempo'),
};
const AJUSTAR: Botao = { id: 't-ajustar', ic: 'ajustar', dica: chave('ajustar tudo na tela') };

/** Once, before the events are wired to what it builds. */
export function montarCromo(): void {
  montarTopo();
  montarAbasEsq();
  montarTransporte();
  montarBarraDeFerramentas();
  // Looks every button up by its id, so it has to follow the two calls that build them. It runs
  // again at each change of language.
  nomearCromo();
  aoTraduzir(nomearCromo);
  pintarFerramentas();
}

function montarTopo(): void {
  for (const [id, icone] of ICONES_DO_TOPO) elemento(id).replaceChildren(ic(icone, 20));
  // The loop above replaces a button's whole content, so the labels can only be appended after it.
  // The step counter starts hidden.
  elemento('t-desfazer').append(rotulo(chave('Desfazer')), el('span', { class: 'passos', hidden: true }));
  elemento('t-refazer').append(rotulo(chave('Refazer')));
  elemento('salvo').replaceChildren(ic('marcador', 16), T('pronto'));
  elemento('topo-nome').addEventListener('click', dialogoProjeto);
  ligarGaveta();
}

function montarTransporte(): void {
  const tempo = el(
    'div',
    { role: 'group', ...falado(chave('tempo')) },
    el('span', { id: 't-tempo', role: 'timer', ...falado(chave('posição')) }, mmss(0)),
    el('span', { id: 't-total', role: 'timer', ...falado(chave('duração total')) }, `/ ${mmss(0)}`),
  );
  // The time group goes in after the three buttons, and only then is the play button painted, once
  // it stands in the page.
  elemento('tp-esq').replaceChildren(...TRANSPORTE.map((botao) => botaoDe(botao, 20)), tempo);
  pintarBotaoDeTocar();
  elemento('t-tela-cheia').replaceChildren(ic('telacheia'));
}

function montarBarraDeFerramentas(): void {
  const fixa = (botao: Botao) => botaoDe(botao, 18);
  const fixas = [...MODOS_DE_EDICAO.map(fixa), el('i', { class: 'fio' })];
  const zoom = [fixa(AFASTAR), barraDeZoom(), fixa(APROXIMAR), fixa(AJUSTAR)];
  // The left part starts empty. Only the fixed half and the total are filled here.
  elemento('tl-ferramentas').replaceChildren(
    el('div', { id: 'fer-contexto' }),
    el('div', { id: 'fer-fixas' }, ...fixas, ...zoom),
    el('output', { id: 'tl-total' }, mmss(0)),
  );
  pintarModosDeEdicao();
}

/** The texts that are put together from several, which the translation of the markup can't do. */
function nomearCromo(): void {
  for (const { id, dica, nome } of [...TRANSPORTE, ...MODOS_DE_EDICAO, AFASTAR, APROXIMAR, AJUSTAR]) {
    // The spoken name leaves out what only the eye needs: "mão" is spoken where the tooltip also
    // gives the gesture and the key H. A button without `nome`, such as `t-fim`, is spoken as its
    // tooltip.
    elemento(id).setAttribute('aria-label', T(nome ?? dica));
  }
  for (const opcao of elemento('e-qualidade').options) {
    // Any value other than "leve" is shown as the original quality.
    opcao.text = opcao.value === 'leve' ? `${T('Leve')} · 540p` : T('Original');
  }
}

/**
 * Sets the tooltip but no spoken name; that comes from nomearCromo, whose list must therefore hold
 * each button built here. `data-t-title` keeps the key beside the translated title.
 */
function botaoDe({ id, ic: icone, dica }: Botao, px: number): HTMLButtonElement {
  return el(
    'button',
    { type: 'button', id, class: 'ib', title: T(dica), 'data-t-title': dica },
    ic(icone, px),
  );
}

function rotulo(texto: string): HTMLElement {
  return el('span', { class: 'rot', 'data-t': texto }, T(texto));
}

/**
 * Attributes to spread into an element whose content is a running time: the translation belongs in
 * `aria-label`, and the key is kept for the next language.
 */
function falado(nome: string) {
  return { 'aria-label': T(nome), 'data-t': nome, 'data-t-attr': 'aria-label' };
}
