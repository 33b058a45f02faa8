// The selected clips, for the commands that work on several at once.

import { fimDoClipe } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP, type Selecao } from '../app/estado.ts';
import { selecionados, selecionar } from '../app/selecao.ts';
import { redesenhar } from '../app/vistas.ts';
import { Tf } from '../i18n.ts';
import { ajustar, enquadrar } from '../timeline.ts';

export function selecionarTudo(): void {
  const todos = APP.projeto.trilhas.flatMap(({ id, clipes }) =>
    clipes.map((_, indice): Selecao => ({ trilha: id, tipo: 'clipe', indice })),
  );
  // A card stays open only while it is the one thing that is selected.
  selecionar(APP.selecao?.tipo === 'clipe' ? APP.selecao : null, todos);
  redesenhar();
  aviso(Tf('{n} clipes selecionados', { n: todos.length }));
}

export function limparSelecao(): void {
  if (!APP.selecao && !APP.selecaoMultipla.length) return;
  selecionar(null);
  redesenhar();
}

/** Fills the timeline with the selected clips, or with the whole edit. */
export function enquadrarSelecao(): void {
  const clipes = selecionados().map(({ clipe }) => clipe);
  if (!clipes.length) {
    ajustar();
    return;
  }
  enquadrar(Math.min(...clipes.map(({ inicio }) => inicio)), Math.max(...clipes.map(fimDoClipe)));
}
