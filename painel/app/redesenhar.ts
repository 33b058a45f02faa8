// Brings every view of the project up to date. It runs after each edit, so it neither serialises the
// project nor moves the preview.

import { acompanharUsos } from '../biblioteca/estudio.ts';
import { pintarMidia } from '../biblioteca/pintar.ts';
import { pintarFormatos } from '../cromo/formatos.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { pintarInspetor } from '../inspetor.ts';
import { mmss } from '../kit/formatar.ts';
import { agendarAquecimentoDeProxies, aplicarFormatoNoPreview } from '../previa.ts';
import { definirProjeto, duracaoTotal } from '../timeline.ts';
import { pintarCabecasTrilha } from '../trilhas/cabecas.ts';
import { APP } from './estado.ts';
import { pintarDesfazer } from './historico.ts';

export function redesenhar(): void {
  // Comes first because `APP.projeto` may be another object since the last redraw, and
  // `pintarTotal` below asks the timeline module for the length without passing it a project.
  definirProjeto(APP.projeto);
  agendarAquecimentoDeProxies();
  aplicarFormatoNoPreview();
  pintarCabecasTrilha();
  pintarInspetor();
  pintarTotal();
  pintarNome();
  pintarFormatos();
  pintarDesfazer();
  if (APP.modo === 'rapido') pintarMidia();
  else acompanharUsos();
}

function pintarTotal(): void {
  // Formatted once so that both labels agree: where `mmss` gives 01:05, the second one reads "/
  // 01:05".
  const total = mmss(duracaoTotal());
  elemento('tl-total').textContent = total;
  elemento('t-total').textContent = `/ ${total}`;
}

function pintarNome(): void {
  const rotulo = elemento('topo-nome');
  // An empty name falls back too. The title is only shown, never written into the project, which
  // stays nameless, so `agendarAutosave` still skips it.
  rotulo.title = APP.projeto.nome || T('Projeto sem título');
  rotulo.textContent = rotulo.title;
}
