// What the grids of cards share. A grid is painted at every letter of a search and every second while a
// folder is measured, so a card that hasn't changed is kept, with its picture, its badges and its focus.

import type { ItemPasta } from '../../comum/api.ts';
import { RE_AUDIO } from '../../comum/midia.ts';
import { apararSegundoClique } from '../app/dialogo.ts';
import { infoDe } from '../app/midias.ts';
import { miniaturaDe } from '../app/miniatura.ts';
import { idiomaAtual, T } from '../i18n.ts';
import { ic } from '../icones.ts';
import { dispor } from '../kit/dispor.ts';
import { comNegrito, el, type Filho } from '../kit/el.ts';
import { abrirPasta } from './pastas.ts';

export type Peca = {
  /** The same from paint to paint. */
  id: string;
  /** All that it shows: when this changes, it is made anew. */
  mostra?: unknown;
  fazer: () => HTMLElement;
};

const feitas = new WeakMap<Element, { id: string; retrato: string }>();

/** When the focused card is gone, the focus goes to the first one, or to `reserva`. */
export function pintarGrade(grade: HTMLElement, pecas: readonly Peca[], reserva: HTMLElement): void {
  const foco = document.activeElement;
  const tinhaFoco = foco !== null && foco !== grade && grade.contains(foco);
  const antigas = new Map([...grade.children].map((filho) => [feitas.get(filho)?.retrato, filho]));
  const filhos = pecas.map(({ id, mostra, fazer }) => {
    const retrato = JSON.stringify([id, mostra, idiomaAtual()]);
    const filho = antigas.get(retrato) ?? fazer();
    feitas.set(filho, { id, retrato });
    return filho;
  });
  dispor(grade, filhos);

  if (!tinhaFoco || document.activeElement === foco) return;
  const cartoes = filhos.filter((filho) => filho instanceof HTMLButtonElement);
  const sucessor = cartoes.find((cartao) => feitas.get(cartao)?.id === feitas.get(foco)?.id);
  (sucessor ?? cartoes[0] ?? reserva).focus({ preventScroll: true });
}

export function pecaDePasta({ nome, caminho }: ItemPasta, classe: string): Peca {
  const atributos = { type: 'button', class: `${classe} pasta`, title: nome };
  // Many people double-click a folder. What lies in it comes under the pointer.
  const abrir = (clique: MouseEvent): void => {
    void abrirPasta(caminho);
    apararSegundoClique(clique);
  };
  const fazer = (): HTMLElement =>
    el(
      'button',
      { ...atributos, onclick: abrir },
      el('span', { class: 'mini' }, ic('pasta', 26)),
      el('span', { class: 'nome' }, nome),
    );
  return { id: caminho, fazer };
}

export function pecaVazia(id: string, ...conteudo: Filho[]): Peca {
  return { id, fazer: () => el('div', { class: 'vazio' }, ...conteudo) };
}

export function pastaSemVideos(): Peca {
  const dica = el(
    'p',
    {},
    ...comNegrito(
      T('Escolha outra pasta acima, ou use {importar} para trazer arquivos de qualquer lugar do computador.'),
      { importar: T('Importar') },
    ),
  );
  return pecaVazia('sem-videos', el('h3', {}, T('Nenhum vídeo nesta pasta')), dica);
}

/** A sound without a cover shows an icon: the engine's picture for it has the colour of the automatic tools. */
export function miniatura(caminho: string, aoFalhar?: () => void): HTMLElement {
  if (infoDe(caminho).soAudio ?? RE_AUDIO.test(caminho))
    return el('span', { class: 'mini' }, ic('audio', 26));
  const imagem = miniaturaDe(caminho);
  imagem.addEventListener('error', () => {
    imagem.hidden = true;
    aoFalhar?.();
  });
  return el('span', { class: 'mini' }, imagem);
}
