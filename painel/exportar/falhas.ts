// The dialogs of an export that could not begin, or did not end well.

import type { RespostaTarefa, ResultadoDoRender } from '../../comum/api.ts';
import { abrirDialogo, abrirNaVez } from '../app/dialogo.ts';
import { T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { explicarFalhaExportacao } from './explicar.ts';

/**
 * Called before anything is sent to the engine, so there is no task to stop. The caller passes at
 * least one path; an empty list would announce 0 files.
 */
export function dialogoMidiaAusente(caminhos: readonly string[]): void {
  const quantos = Tf('O projeto aponta para {n} arquivo(s) que não existem mais.', { n: caminhos.length });
  // The cross is decoration and hidden from screen readers, which read the path alone.
  const linhas = caminhos.map((caminho) => el('li', {}, el('b', { 'aria-hidden': true }, '✕'), ' ', caminho));
  abrirDialogo(
    T('Arquivos que não estão mais lá'),
    el(
      'div',
      {},
      el('p', {}, `${quantos} ${T('Renderizar assim falharia no meio.')}`),
      el('ul', { class: 'exp-ausentes' }, ...linhas),
    ),
  );
}

export function dialogoFalha(tarefa: Pick<RespostaTarefa<ResultadoDoRender>, 'log' | 'recusa'>): void {
  // Trimmed first, so that a log of blanks counts as empty and shows "sem detalhe" in place of an
  // empty box.
  const log = tarefa.log.trim();
  const detalhes = el(
    'details',
    { class: 'exp-detalhes' },
    el('summary', {}, T('Detalhes técnicos')),
    el('pre', {}, log || T('sem detalhe')),
  );
  void abrirNaVez(
    T('A exportação falhou'),
    el('div', {}, el('p', {}, explicarFalhaExportacao(log, tarefa.recusa)), detalhes),
  );
}
