// What the bars say of the project as a whole: its length and its name.

import { APP } from '../app/estado.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { mmss } from '../kit/formatar.ts';
import { duracaoTotal } from '../timeline.ts';

export function pintarTotal(): void {
  const total = mmss(duracaoTotal());
  elemento('tl-total').textContent = total;
  elemento('t-total').textContent = `/ ${total}`;
}

export function pintarNome(): void {
  const rotulo = elemento('topo-nome');
  rotulo.title = APP.projeto.nome || T('Projeto sem título');
  rotulo.textContent = rotulo.title;
}
