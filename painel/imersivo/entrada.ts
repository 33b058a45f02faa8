// What covers the stage while the project has no film: the way to choose one.

import type { ItemMidia } from '../../comum/api.ts';
import { miniaturaDe } from '../app/miniatura.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { botao } from '../kit/formulario.ts';
import { repintar } from '../kit/repintar.ts';
import { SIMPLES } from '../simples.ts';

/**
 * Starts hidden and empty; `pintarEntrada` fills it and decides when it shows. The handlers sit on
 * the container and not on its contents, so they outlast each repaint.
 */
export function criarEntrada(): HTMLElement {
  return el('div', {
    id: 'im-entrada',
    hidden: true,
    // The wheel over the stage changes the clip's filter, and here there is no clip.
    onwheel: (e) => e.ctrlKey || e.metaKey || e.stopPropagation(),
    // Without `preventDefault` the browser would open the dropped file in place of the page. The
    // files are copied into an array at once, as they can be read only while the event is being
    // handled; a drop without files passes an empty array.
    ondrop: (e) => {
      e.preventDefault();
      void SIMPLES.comecarComArquivos([...(e.dataTransfer?.files ?? [])]);
    },
  });
}

/**
 * Safe to call again at each change: it sets visibility and contents from `temVideo` alone, and
 * with a film it repaints with no children.
 */
export function pintarEntrada(entrada: HTMLElement, temVideo: boolean): void {
  entrada.hidden = temVideo;
  if (temVideo) {
    repintar(entrada);
    return;
  }
  // With no list yet, or an empty one, the whole block of offers is left out, its heading line
  // included.
  const oferecidos = SIMPLES.recentes ?? [];
  const escolher = botao(T('Escolher um vídeo do computador'), SIMPLES.escolherDoComputador, {
    acento: true,
  });
  escolher.classList.add('grande');
  repintar(
    entrada,
    el('h1', {}, T('Solte um vídeo.'), ' ', el('em', {}, T('Pronto.'))),
    el('p', {}, T('Arraste para cá, ou escolha — o QUOBRIN corta as pausas, legenda e ajusta o som.')),
    escolher,
    ...(oferecidos.length
      ? [
          el('p', {}, T('ou comece por um destes:')),
          el('div', { class: 'ofertas' }, ...oferecidos.map(botaoDaOferta)),
        ]
      : []),
  );
}

function botaoDaOferta(item: ItemMidia): HTMLElement {
  const { caminho, nome } = item;
  const miniatura = miniaturaDe(caminho);
  // An image's error event does not bubble, so it is listened for on the miniature itself. Only a
  // class is added: the button keeps its name and still works.
  miniatura.addEventListener('error', () => miniatura.classList.add('falhou'));
  const escolher = (): Promise<void> => SIMPLES.escolherCaminho(item);
  // A file's name is no text of the page, so `translate="no"` keeps the browser's translation off
  // it.
  return el(
    'button',
    { type: 'button', title: nome, translate: 'no', onclick: escolher },
    miniatura,
    el('span', {}, nome),
  );
}
