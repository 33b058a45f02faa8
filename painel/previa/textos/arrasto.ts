// Picks a card on the stage and drags it. The drag changes the cards at every move, and the gesture watcher
// makes it one undo step.

import { ehTitulo, partesDoTexto } from '../../../comum/cartelas.ts';
import { veioDeSrt } from '../../../comum/legendas.ts';
import { arredondar, limitar } from '../../../comum/numeros.ts';
import type { Cartela } from '../../../comum/projeto.ts';
import { aviso } from '../../app/aviso.ts';
import { APP } from '../../app/estado.ts';
import { nomearGesto } from '../../app/gesto.ts';
import { mudar } from '../../app/historico.ts';
import { trilhaPorId } from '../../app/projeto.ts';
import { selecionar } from '../../app/selecao.ts';
import { VISTAS } from '../../app/vistas.ts';
import { elemento } from '../../elementos.ts';
import { chave, comNumero, EH_MAC, T } from '../../i18n.ts';
import { arrastar } from '../../kit/arrastar.ts';
import { alvoEm } from '../../kit/el.ts';
import { recusar } from '../../timeline/ponteiro.ts';
import { desenhar } from '../../timeline.ts';
import { type CaixaDeTexto, EFEITOS } from '../efeitos/estado.ts';
import { assumirLugar } from './onde.ts';
import { pintarTextosNoPreview } from './pintar.ts';

const PASSO = chave('mover');

let largar: (() => void) | undefined;

export function ligarTextoNoPreview(): void {
  const apertar = (e: PointerEvent): void => {
    if (e.button !== 0 || !e.isPrimary || alvoEm(e, '[data-canto], button')) return;
    const caixa = textoNoPonto(e.clientX, e.clientY);
    if (caixa) arrastarTextoNoPreview(e, caixa);
  };
  // The first press has selected the card, unless its track is locked.
  const escrever = ({ clientX, clientY }: MouseEvent): void => {
    const caixa = textoNoPonto(clientX, clientY);
    const { selecao } = APP;
    if (selecao?.tipo === 'texto' && selecao.trilha === caixa?.trilha && selecao.indice === caixa.indice)
      VISTAS.escreverNaCartela();
  };
  // Ahead of the body of the transform handles, which covers the cards: the smaller target is the likelier.
  elemento('palco').addEventListener('pointerdown', apertar, { capture: true });
  elemento('palco').addEventListener('dblclick', escrever);
}

/** Ends the drag of a card, if there is one, and neither changes nor reports anything. */
export function abandonarTexto(): void {
  largar?.();
}

/** The card drawn on top, where several hold the point. */
function textoNoPonto(clientX: number, clientY: number): CaixaDeTexto | null {
  const tela = elemento('camada-texto');
  const { left, top, right, bottom, width, height } = tela.getBoundingClientRect();
  if (!width || clientX < left || clientX > right || clientY < top || clientY > bottom) return null;
  const x = ((clientX - left) * tela.width) / width;
  const y = ((clientY - top) * tela.height) / height;
  return (
    EFEITOS.caixasTexto.findLast(({ x0, x1, y0, y1 }) => x0 <= x && x <= x1 && y0 <= y && y <= y1) ?? null
  );
}

/** With Alt, the card moves alone. */
function arrastarTextoNoPreview(aperto: PointerEvent, { trilha: id, indice }: CaixaDeTexto): void {
  const trilha = trilhaPorId(id);
  const pega = trilha?.textos[indice];
  if (!trilha || !pega) return;
  // Also on a locked track, or the press would go on to move the clip under the card.
  aperto.stopPropagation();
  if (recusar(trilha)) return;
  aperto.preventDefault();
  // That also leaves the caret in the card's text, where Space and undo would go after the drag.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  selecionar({ trilha: id, tipo: 'texto', indice });
  APP.abaDir = 'texto';
  VISTAS.pintarInspetor();
  desenhar();

  const juntas = aperto.altKey ? [pega] : quemVaiJunto(pega, trilha.textos);
  let movidas: { cartela: Cartela; x: number; y: number }[] = [];
  const { width, height } = elemento('camada-texto').getBoundingClientRect();
  let comecou = false;
  largar = arrastar(elemento('palco'), aperto, {
    aoMover(_, dx, dy) {
      if (!comecou && juntas.length > 1)
        aviso(`${comNumero(juntas.length, T('cartelas'))} — ${EH_MAC ? '⌥' : 'Alt'} ${T('move só esta')}`);
      if (!comecou) {
        assumirLugar(juntas);
        movidas = juntas.map((cartela) => ({ cartela, x: cartela.deslocaX, y: cartela.deslocaY }));
      }
      comecou = true;
      for (const { cartela, x, y } of movidas) {
        cartela.deslocaX = noQuadro(x + dx / width);
        cartela.deslocaY = noQuadro(y + dy / height);
      }
      pintarTextosNoPreview();
    },
    aoTerminar(_, moveu) {
      if (!moveu) return;
      // What is done next is meant for all of them, too, not for the one that was held.
      if (juntas.length > 1) {
        selecionar(null);
        APP.abaDir = 'texto';
      }
      nomearGesto(PASSO);
      mudar(PASSO);
    },
  });
}

/** Whoever drags one caption wants them all there. A title has a place of its own, as have the lines of a file, which may translate. */
function quemVaiJunto(pega: Cartela, textos: readonly Cartela[]): readonly Cartela[] {
  return ehTitulo(pega, textos)
    ? partesDoTexto(pega, textos)
    : textos.filter((uma) => !ehTitulo(uma, textos) && veioDeSrt(uma) === veioDeSrt(pega));
}

const noQuadro = (desvio: number): number => arredondar(limitar(desvio, -0.5, 0.5), 4);
