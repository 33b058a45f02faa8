// The palette's window: opening and closing it, its list, and running the chosen row.

import { mensagemDe } from '../../comum/erros.ts';
import { aviso } from '../app/aviso.ts';
import { executarAVista, type Funcao, todasAsFuncoes } from '../app/funcoes.ts';
import { VISTAS } from '../app/vistas.ts';
import { T } from '../i18n.ts';
import { ic } from '../icones.ts';
import { el } from '../kit/el.ts';
import { devolverFoco, type FocoGuardado, guardarFoco } from '../kit/foco.ts';
import { buscarFuncoes } from './busca.ts';

export type Janela = Record<'veu' | 'caixa' | 'fechar' | 'lista' | 'pe', HTMLElement> & {
  campo: HTMLInputElement;
};

type Paleta = {
  aberta: boolean;
  /** The rows that are listed, in the order shown. */
  itens: readonly Funcao[];
  /** The index in `itens` of the row that Enter runs. */
  ativo: number;
  origem: FocoGuardado | null;
};

export const PALETA: Paleta = { aberta: false, itens: [], ativo: 0, origem: null };

let montada: Janela | undefined;

/** Built at its first use; after that it is only hidden and shown. */
export function janela(): Janela {
  montada ??= montarPaleta();
  return montada;
}

export function abrirPaleta(): void {
  const { veu, campo } = janela();
  if (!PALETA.aberta) {
    // A dialog gives the focus back as it closes, so the focus is noted only after this.
    VISTAS.fecharFlutuantes();
    PALETA.aberta = true;
    PALETA.origem = guardarFoco();
    veu.hidden = false;
    escreverTextos();
    campo.value = '';
    pintarPaleta();
  }
  campo.focus();
}

/** False when it wasn't open. */
export function fecharPaleta(): boolean {
  if (!PALETA.aberta) return false;
  const { origem } = PALETA;
  PALETA.aberta = false;
  PALETA.origem = null;
  janela().veu.hidden = true;
  if (origem) devolverFoco(origem);
  return true;
}

export function marcarAtivoNaPaleta(indice: number): void {
  const { campo, lista } = janela();
  PALETA.ativo = indice;
  const opcoes = lista.querySelectorAll('[role=option]');
  opcoes.forEach((opcao, i) => {
    opcao.classList.toggle('sel', i === indice);
    opcao.ariaSelected = String(i === indice);
  });
  const ativa = opcoes[indice];
  if (ativa) campo.setAttribute('aria-activedescendant', ativa.id);
  else campo.removeAttribute('aria-activedescendant');
  ativa?.scrollIntoView({ block: 'nearest' });
}

export function executarDaPaleta(indice: number): void {
  const funcao = PALETA.itens[indice];
  if (!funcao) return;
  fecharPaleta();
  // The key or click ends first. A dialog that the row opens then starts from the focus that was given back.
  setTimeout(() => {
    try {
      executarAVista(funcao);
    } catch (erro) {
      aviso(mensagemDe(erro), 'erro');
    }
  });
}

function montarPaleta(): Janela {
  const campo = el('input', {
    id: 'paleta-campo',
    type: 'text',
    role: 'combobox',
    'aria-controls': 'paleta-lista',
    'aria-expanded': true,
    'aria-autocomplete': 'list',
    autocomplete: 'off',
    spellcheck: 'false',
    oninput: pintarPaleta,
  });
  const fechar = el('button', { type: 'button', class: 'ib', onclick: fecharPaleta }, ic('fechar', 16));
  const lista = el('div', { id: 'paleta-lista', role: 'listbox' });
  const pe = el('footer');
  const topo = el('div', { class: 'paleta-topo' }, ic('busca', 20), campo, fechar);
  const caixa = el('div', { role: 'dialog', 'aria-modal': true }, topo, lista, pe);
  const veu = el('div', { id: 'paleta', translate: 'no', hidden: true }, caixa);
  veu.addEventListener('mousedown', (e) => {
    // A press beside the field must not take the focus away from it, or from where closing puts it.
    if (e.target !== campo) e.preventDefault();
    // The second half of a double click on the top bar's button lands on the veil too.
    if (e.target === veu && e.detail < 2) fecharPaleta();
  });
  document.body.append(veu);
  return { veu, caixa, campo, fechar, lista, pe };
}

/** At every opening, since the language may have changed. */
function escreverTextos(): void {
  const { caixa, campo, fechar, lista, pe } = janela();
  caixa.ariaLabel = T('Buscar função');
  campo.ariaLabel = T('Buscar função');
  campo.placeholder = T('O que você quer fazer? Ex.: tirar silêncio, legenda, exportar');
  fechar.ariaLabel = T('Fechar');
  fechar.title = `${T('Fechar')} · Esc`;
  lista.ariaLabel = T('Funções');
  pe.textContent = T('↑ ↓ escolher · Enter executar · Esc fechar');
}

/** Lists the rows for the field's text, with the first one active. */
function pintarPaleta(): void {
  const { campo, lista } = janela();
  PALETA.itens = buscarFuncoes(campo.value, todasAsFuncoes(), T);
  lista.replaceChildren(...PALETA.itens.map(opcaoDe));
  if (!campo.value.trim()) lista.prepend(el('h4', { role: 'presentation' }, T('Sugestões')));
  if (PALETA.itens.length === 0)
    lista.append(el('p', { role: 'presentation' }, T('Nenhuma função com esse nome — tente outra palavra')));
  lista.scrollTop = 0;
  marcarAtivoNaPaleta(0);
}

function opcaoDe({ id, nome, grupo, atalho }: Funcao, indice: number): HTMLElement {
  return el(
    'div',
    {
      id: `pal-${id}`,
      role: 'option',
      onpointermove: () => indice !== PALETA.ativo && marcarAtivoNaPaleta(indice),
      onclick: () => executarDaPaleta(indice),
    },
    el('b', {}, T(nome)),
    el('span', {}, T(grupo)),
    atalho && el('kbd', { class: 'tecla' }, T(atalho)),
  );
}
