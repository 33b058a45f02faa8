// The sheet at the right end of the desk: its frame, and which body it shows.

import { chave, T } from '../i18n.ts';
import { ic } from '../icones.ts';
import { el } from '../kit/el.ts';
import { repintar } from '../kit/repintar.ts';
import type { IdDeFolha } from './estado.ts';
import type { Comandos } from './familias.ts';
import { folhaFiltros, folhaVelocidade } from './folhas/clipe.ts';
import { pintarFolhaLegendas } from './folhas/legendas.ts';
import { folhaMais } from './folhas/mais.ts';
import { folhaPrevia } from './folhas/previa.ts';
import { folhaFormato, folhaMusica, folhaVolume } from './folhas/projeto.ts';

/**
 * A painter gets the body element and fills it in place. It returns nothing, so a sheet may keep
 * what already stands there, as the caption sheet does with its gallery, instead of handing over
 * new elements.
 */
type Pintor = (corpo: HTMLElement, mesa: Comandos) => void;

/**
 * The Record type makes a new sheet id without a row here a type error. Titles are kept as keys
 * and go through T only in mostrarFolha, so a sheet that stays open has to be shown again after a
 * change of language.
 */
const FOLHAS: Record<IdDeFolha, { titulo: string; pintar: Pintor }> = {
  legendas: { titulo: chave('Legendas'), pintar: pintarFolhaLegendas },
  velocidade: { titulo: chave('Velocidade'), pintar: inteira(folhaVelocidade) },
  filtros: { titulo: chave('Filtros'), pintar: inteira(folhaFiltros) },
  formato: { titulo: chave('Formato'), pintar: inteira(folhaFormato) },
  volume: { titulo: chave('Volume da rede'), pintar: inteira(folhaVolume) },
  musica: { titulo: chave('Música'), pintar: inteira(folhaMusica) },
  mais: { titulo: chave('Mais'), pintar: inteira(folhaMais) },
  previa: { titulo: chave('Ver os primeiros 12 s'), pintar: inteira(folhaPrevia) },
};

const TITULO = 'im-folha-titulo';
const CORPO = 'im-folha-corpo';

export function criarFolha(): HTMLElement {
  return el('aside', { id: 'im-folha', 'aria-labelledby': TITULO, hidden: true });
}

/**
 * Builds the header and an empty body anew on each call, so whatever the former body held is gone,
 * even for the same sheet. To refresh an open sheet without that loss, pintarCorpo is called
 * alone.
 */
export function mostrarFolha(folha: HTMLElement, qual: IdDeFolha, mesa: Comandos, fechar: () => void): void {
  folha.replaceChildren(
    el(
      'header',
      {},
      el('h2', { id: TITULO }, T(FOLHAS[qual].titulo)),
      el(
        'button',
        { type: 'button', class: 'botao-leve', 'aria-label': T('Fechar'), onclick: fechar },
        ic('fechar', 16),
        T('Fechar'),
      ),
    ),
    el('div', { id: CORPO }),
  );
  folha.hidden = false;
  // Comes after replaceChildren, because pintarCorpo looks the body up inside the sheet.
  pintarCorpo(folha, qual, mesa);
}

export function pintarCorpo(folha: HTMLElement, qual: IdDeFolha, mesa: Comandos): void {
  // A closed sheet has been emptied and has no body, so a late repaint does nothing.
  const corpo = folha.querySelector<HTMLElement>(`#${CORPO}`);
  if (corpo) FOLHAS[qual].pintar(corpo, mesa);
}

/**
 * For sheets that keep nothing between paintings: their function lists the children, and these are
 * handed to repintar as the body's whole content.
 */
function inteira(filhos: (mesa: Comandos) => HTMLElement[]): Pintor {
  return (corpo, mesa) => repintar(corpo, ...filhos(mesa));
}
