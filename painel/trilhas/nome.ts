// A track's name, edited where it stands.

import { mudar } from '../app/historico.ts';
import { nomeDaTrilha } from '../app/projeto.ts';
import { chave, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import type { Controle, TrilhaAtual } from './botoes.ts';

export function campoDoNome(atual: TrilhaAtual): Controle {
  const raiz = el('span', {
    class: 'nome',
    role: 'textbox',
    contenteditable: 'plaintext-only',
    spellcheck: 'false',
    onblur: confirmar,
    onkeydown: teclar,
  });
  let mostrado = '';

  function pintar(): void {
    raiz.ariaLabel = T('nome');
    if (document.activeElement !== raiz) mostrar();
  }

  function mostrar(): void {
    mostrado = nomeDaTrilha(atual());
    raiz.title = mostrado;
    if (raiz.textContent !== mostrado) raiz.textContent = mostrado;
  }

  function confirmar(): void {
    const escrito = (raiz.textContent ?? '').replace(/\s+/g, ' ').trim();
    // A default name is shown translated, and must not be stored so.
    if (raiz.textContent !== mostrado && escrito !== mostrado)
      mudar(chave('nome'), () => {
        atual().nome = escrito || '—';
      });
    mostrar();
    raiz.scrollLeft = 0;
  }

  function teclar(e: KeyboardEvent): void {
    if (e.isComposing || (e.key !== 'Enter' && e.key !== 'Escape')) return;
    e.preventDefault();
    if (e.key === 'Escape') mostrar();
    raiz.blur();
    // A caret left behind would take the next key, which is a shortcut.
    getSelection()?.removeAllRanges();
  }

  return { raiz, pintar };
}
