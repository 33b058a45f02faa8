// Brings every view of the project up to date. It runs after each edit, so it neither serialises the
// project nor moves the preview.

import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { mmss } from '../kit/formatar.ts';
import { APP } from './estado.ts';
import { pintarDesfazer } from './historico.ts';
import { fimDaTrilha } from './projeto.ts';

export function redesenhar(): void {
  pintarTotal();
  pintarNome();
  pintarDesfazer();
}

function pintarTotal(): void {
  const total = mmss(Math.max(0, ...APP.projeto.trilhas.map(fimDaTrilha)));
  elemento('tl-total').textContent = total;
}

function pintarNome(): void {
  const rotulo = elemento('topo-nome');
  rotulo.title = APP.projeto.nome || T('Projeto sem título');
  rotulo.textContent = rotulo.title;
}
