// The width of the header column, which the person drags and the page remembers.

import { limitar } from '../../comum/numeros.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { arrastar } from '../kit/arrastar.ts';
import { el } from '../kit/el.ts';
import { guardarMedida, lerLayout } from '../kit/layout.ts';
import { desenhar } from '../timeline.ts';

/**
 * Hangs a draggable divider on the header column and gives the column back its kept width. The
 * load, the drag and the double click all go through one function, which limits the width, styles
 * the column and redraws the timeline. While the drag runs nothing is stored; that waits for its
 * end.
 */
const NO_LAYOUT = 'tl.cabecas';
const LARGURA = { menor: 210, padrao: 232, maior: 460 };

/** Harmless to call again. */
export function elasticarCabecas(): void {
  // Only a direct child counts as the divider. Building it once keeps its listeners single, while
  // its title is translated anew on each call.
  const divisor = elemento('tl-cabecas').querySelector<HTMLElement>(':scope > .divisor') ?? porDivisor();
  divisor.title = T('arraste para alargar a coluna · duplo clique volta ao padrão');
}

function aplicarLarguraCabecas(px: number): void {
  elemento('tl-cabecas').style.width = `${Math.round(limitar(px, LARGURA.menor, LARGURA.maior))}px`;
  desenhar();
}

function porDivisor(): HTMLElement {
  const guardada = lerLayout()[NO_LAYOUT];
  if (guardada) aplicarLarguraCabecas(guardada);
  const divisor = el('div', { class: 'divisor', ondblclick: voltarAoPadrao });
  divisor.addEventListener('pointerdown', (e) => e.button === 0 && alargar(divisor, e));
  return elemento('tl-cabecas').appendChild(divisor);
}

function alargar(divisor: HTMLElement, aperto: PointerEvent): void {
  const coluna = elemento('tl-cabecas');
  // Read once at the press, because each move adds its whole distance to it: 232 and a dx of 40
  // give 272.
  const de = coluna.offsetWidth;
  arrastar(divisor, aperto, {
    aoMover: (_, dx) => aplicarLarguraCabecas(de + dx),
    // Stores the width the column really has: a drag to 500 stops at 460, and 460 is kept.
    aoTerminar: (_, moveu) => moveu && guardarMedida(NO_LAYOUT, coluna.offsetWidth),
  });
}

function voltarAoPadrao(): void {
  aplicarLarguraCabecas(LARGURA.padrao);
  guardarMedida(NO_LAYOUT, null);
}
