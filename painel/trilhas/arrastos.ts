// What the pointer does to a header as a whole: move it among the others, resize it, fold it. The drags
// change the project as they go, and the gesture watcher makes each one undo step.

import { limitar, numero } from '../../comum/numeros.ts';
import { TIPOS_DE_TRILHA, type Trilha } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { redesenhar } from '../app/vistas.ts';
import { elemento } from '../elementos.ts';
import { chave } from '../i18n.ts';
import { arrastar } from '../kit/arrastar.ts';
import { alvoEm, el } from '../kit/el.ts';
import { alturaBase, linhas } from '../timeline/geometria.ts';
import { ALTURA_MAX, ALTURA_MIN } from '../timeline/medidas.ts';
import { TL } from '../timeline.ts';
import type { TrilhaAtual } from './botoes.ts';

const CONTROLES = 'button, input, .nome, .fader, .pan, .altura';
/** Pixels up or down before a press is a drag. */
const FOLGA = 6;
/** A track no taller than this counts as folded. */
const RECOLHIDA = 34;

export function ligarArrastos(cabeca: HTMLElement, atual: TrilhaAtual, pintarLinhas: () => void): void {
  cabeca.addEventListener('pointerdown', (e) => {
    if (e.button === 0 && !alvoEm(e, CONTROLES)) reordenar(cabeca, e, atual, pintarLinhas);
  });
  cabeca.addEventListener('dblclick', (e) => {
    if (!alvoEm(e, CONTROLES)) mudar(chave('recolher trilha'), () => recolher(atual()));
  });
}

export function alcaDeAltura(atual: TrilhaAtual, pintarLinhas: () => void): HTMLElement {
  const alca = el('div', { class: 'altura' });
  alca.addEventListener('pointerdown', (e) => {
    if (e.button !== 0) return;
    const de = alturaBase(atual());
    const aoMover = (_: PointerEvent, _dx: number, dy: number): void => {
      atual().altura = limitar(Math.round(de + dy / TL.zoomV), ALTURA_MIN, ALTURA_MAX);
      pintarLinhas();
    };
    arrastar(alca, e, { aoMover, aoTerminar: redesenhar });
  });
  return alca;
}

function reordenar(
  cabeca: HTMLElement,
  aperto: PointerEvent,
  atual: TrilhaAtual,
  pintarLinhas: () => void,
): void {
  let ultimoY = aperto.clientY;
  arrastar(cabeca, aperto, {
    aoMover({ clientY }, _, dy) {
      if (Math.abs(dy) >= FOLGA) cabeca.classList.add('arrastando');
      if (!cabeca.classList.contains('arrastando')) return;
      const y = clientY - elemento('tl-cabecas').getBoundingClientRect().top;
      if (levarAte(atual(), y, clientY - ultimoY)) pintarLinhas();
      ultimoY = clientY;
    },
    aoTerminar(solta) {
      const clicada = solta && !cabeca.classList.contains('arrastando');
      if (clicada && atual().tipo === 'texto') TL.aoAbrirLegendas?.(atual());
      cabeca.classList.remove('arrastando');
      redesenhar();
    },
  });
}

/** False when the track stays where it is. */
function levarAte(trilha: Trilha, y: number, avanco: number): boolean {
  const { trilhas } = APP.projeto;
  const de = trilhas.indexOf(trilha);
  const para = linhas().findIndex(({ topo, altura }) => y >= topo && y < topo + altura);
  // Only the way the pointer goes: a taller neighbour is still under it after the swap, and would swap back.
  if (de < 0 || para < 0 || (para - de) * avanco <= 0) return false;
  trilhas.splice(para, 0, ...trilhas.splice(de, 1));
  return true;
}

function recolher(trilha: Trilha): void {
  const altura = alturaBase(trilha);
  if (altura > RECOLHIDA) {
    trilha._alturaAntes = altura;
    trilha.altura = ALTURA_MIN;
    return;
  }
  const padrao = TIPOS_DE_TRILHA[trilha.tipo === 'audio' ? 'audio' : 'video'].altura;
  trilha.altura = numero(trilha._alturaAntes) || padrao;
}
