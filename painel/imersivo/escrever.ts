// The field for a card's text, in the bar over the timeline. In the studio it is in the inspector, which Simple
// mode hides, and a title that can't be written would leave the film saying "Seu título".

import { ehLegenda } from '../../comum/cartelas.ts';
import type { Cartela } from '../../comum/projeto.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { selecionar } from '../app/selecao.ts';
import { chave, T } from '../i18n.ts';
import { textoDaCartela } from '../inspetor/texto-da-cartela.ts';
import { el } from '../kit/el.ts';
import { repintar } from '../kit/repintar.ts';
import { IM } from './estado.ts';

/** Stays in the bar, so that the field keeps its focus while the buttons beside it are rebuilt. */
let vaga: HTMLElement | undefined;
let escrita: Cartela | undefined;

export function vagaDoTexto(): HTMLElement {
  vaga ??= el('span', { id: 'im-texto' });
  return vaga;
}

/** Follows the selection and the project: an undo replaces the card under the field. */
export function acompanharCartela(): void {
  const alvo = IM.familia === 'texto' ? itemSelecionado() : null;
  const cartela = alvo?.tipo === 'texto' ? alvo.item : undefined;
  if (cartela === escrita) return;
  escrita = cartela;
  if (!alvo || !cartela) {
    repintar(vagaDoTexto());
    return;
  }
  const rajada = { rotulo: chave('texto'), espera: 400 };
  const campo = textoDaCartela(cartela, { trilha: alvo.trilha, rajada });
  campo.rows = 1;
  // In a title it begins a new line.
  if (ehLegenda(cartela)) campo.addEventListener('keydown', irASeguinte);
  campo.ariaLabel = T('Texto');
  repintar(vagaDoTexto(), campo);
}

/** As in the caption list, the caret goes on behind the next card's words. */
function irASeguinte(e: KeyboardEvent): void {
  if (e.key !== 'Enter' || e.shiftKey || e.isComposing) return;
  e.preventDefault();
  const alvo = itemSelecionado();
  if (alvo?.tipo !== 'texto' || !alvo.item) return;
  const { id, textos } = alvo.trilha;
  const { inicio } = alvo.item;
  const [seguinte] = textos
    .filter((uma) => ehLegenda(uma) && uma.inicio > inicio)
    .sort((a, b) => a.inicio - b.inicio);
  if (!seguinte) return;
  selecionar({ trilha: id, tipo: 'texto', indice: textos.indexOf(seguinte) });
  const campo = vagaDoTexto().querySelector('textarea');
  campo?.focus();
  campo?.setSelectionRange(campo.textLength, campo.textLength);
}

/** Selects it all, so that typing replaces it. */
export function escreverNaBarra(): void {
  const campo = vagaDoTexto().querySelector('textarea');
  campo?.focus();
  campo?.select();
}
