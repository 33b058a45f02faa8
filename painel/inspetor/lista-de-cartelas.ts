// The caption track as rows to type in. A long talk has thousands of cards and every edit rebuilds the
// inspector, so only the rows near the view exist.

import type { Trilha } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { selecionarNaLista } from '../app/selecao.ts';
import { pintarFerramentas } from '../cromo/ferramentas.ts';
import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { dispor } from '../kit/dispor.ts';
import { el } from '../kit/el.ts';
import { CAMPO_DA_CARTELA, dividirCartela, removerCartela } from '../legendas/cartelas.ts';
import { novaCartela } from '../legendas/nova-cartela.ts';
import { desenhar } from '../timeline.ts';
import { aoMudarTempo, TEMPOS } from './cartela.ts';
import { agendarMudanca, RAJADA_DA_LEGENDA } from './edicao.ts';
import { botao, numeroSemRotulo } from './linhas.ts';
import { textoDaCartela } from './texto-da-cartela.ts';

/** Pixels from one row to the next. */
const ALTURA = 60;
/** Rows built beyond each end of the view. They also make up for the sections above the list. */
const SOBRA = 12;

export function listaDeCartelas(trilha: Trilha): HTMLElement {
  const coluna = elemento('inspetor');
  const lista = el('div', { class: 'cart-lista' });
  lista.style.height = `${trilha.textos.length * ALTURA}px`;
  let linhas = new Map<number, HTMLElement>();

  /** The selected row and the one after it stay when they scroll away: they hold the caret, or get it next. */
  const mostrar = (): void => {
    const primeira = Math.floor(coluna.scrollTop / ALTURA) - SOBRA;
    const quantas = Math.ceil(window.innerHeight / ALTURA) + 2 * SOBRA;
    const escolhida = indiceEscolhido(trilha);
    const indices = Array.from({ length: quantas }, (_, i) => primeira + i)
      .concat(escolhida < 0 ? [] : [escolhida, escolhida + 1])
      .filter((i) => trilha.textos[i])
      .sort((a, b) => a - b);
    linhas = new Map(indices.map((i) => [i, linhas.get(i) ?? linha(trilha, i, mostrar)]));
    for (const [i, uma] of linhas) marcar(uma, i === escolhida);
    dispor(lista, [...linhas.values()]);
  };
  // A property and not a listener, so that each list replaces the one before it.
  coluna.onscroll = () => lista.isConnected && mostrar();
  mostrar();
  return lista;
}

function indiceEscolhido({ id }: Trilha): number {
  const { selecao } = APP;
  return selecao?.tipo === 'texto' && selecao.trilha === id ? selecao.indice : -1;
}

function linha(trilha: Trilha, i: number, aoEscolher: () => void): HTMLElement {
  const cartela = trilha.textos[i]!;
  const mudarTempo = aoMudarTempo(cartela);
  const mudar = (qual: 'inicio' | 'fim', t: number): boolean =>
    agendarMudanca((primeira) => mudarTempo(qual, t, primeira));
  const texto = textoDaCartela(cartela, { trilha: null, rajada: RAJADA_DA_LEGENDA, ensina: true });
  texto.ariaLabel = `${T('Texto da cartela')} ${i + 1}`;
  const raiz = el(
    'div',
    { class: 'cart-linha' },
    ...TEMPOS.map((tempo) => numeroSemRotulo(tempo, { atuais: cartela, mudar })),
    texto,
    botao('⁄', () => dividirCartela(trilha, i), { nome: chave('dividir no meio') }),
    botao('×', () => removerCartela(trilha, i), { nome: chave('remover cartela') }),
  );
  raiz.style.top = `${i * ALTURA}px`;
  raiz.style.height = `${ALTURA}px`;

  const escolher = (): void => {
    selecionarNaLista(trilha, i);
    aoEscolher();
    desenhar();
    pintarFerramentas();
  };
  // Before the field's own listeners, which note the selection that they are typed under.
  texto.addEventListener('focus', escolher, { capture: true });
  texto.addEventListener('keydown', (e) => {
    if (e.key !== 'Enter' || e.shiftKey || e.isComposing) return;
    e.preventDefault();
    const seguinte = raiz.nextElementSibling?.querySelector('textarea');
    seguinte?.focus();
    seguinte?.setSelectionRange(seguinte.textLength, seguinte.textLength);
    // A held key runs down the list, and must not go on to fill it with empty cards.
    if (!seguinte && !e.repeat) novaCartela();
  });
  return raiz;
}

/** By the id, a rebuild gives the caret back to the same card, wherever its row is then. */
function marcar(linha: HTMLElement, escolhida: boolean): void {
  linha.classList.toggle('sel', escolhida);
  linha.querySelector('textarea')!.id = escolhida ? CAMPO_DA_CARTELA : '';
}
