// The studio's right-hand column. It keeps nothing between two paints: each builds it again from the
// project and the selection.

import { itemSelecionado } from './app/projeto.ts';
import { pintarFerramentas } from './cromo/ferramentas.ts';
import { elemento } from './elementos.ts';
import { atualizar } from './galerias.ts';
import { T } from './i18n.ts';
import { pintarAbasDir } from './inspetor/abas.ts';
import { guia } from './inspetor/guia.ts';
import { el } from './kit/el.ts';
import { nomeDoArquivo } from './kit/formatar.ts';
import { repintar } from './kit/repintar.ts';

export { bloco } from './inspetor/bloco.ts';
export { botaoGaleria } from './inspetor/galeria.ts';

export function pintarInspetor(): void {
  pintarFerramentas();
  pintarAbasDir();
  atualizar();
  repintar(elemento('inspetor'), painel());
}

function painel(): HTMLElement {
  const achado = itemSelecionado();
  if (!achado?.item) return guia();
  const nome = achado.tipo === 'clipe' ? nomeDoArquivo(achado.item.caminho) : achado.item.texto || T('Texto');
  return el('h2', { class: 'insp-nome', title: nome }, nome);
}
