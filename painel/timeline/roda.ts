// The wheel over the tracks or their headers: scrolls, and zooms around the pointer.

import { limitar } from '../../comum/numeros.ts';
import { elemento } from '../elementos.ts';
import { ampliacao } from '../kit/rodar.ts';
import { TL } from './estado.ts';
import { rolagemMaxima, seg, trechoVisivel } from './geometria.ts';
import { ESCALA_MAX, ESCALA_MIN, ZOOM_V_MAX, ZOOM_V_MIN } from './medidas.ts';
import { agendar } from './tela.ts';
import { duracaoTotal } from './tempos.ts';
import { pontoDe } from './zonas.ts';

/**
 * `rodar` picks one action by the modifier keys, changes the offsets and zooms shared in `TL`, and
 * then asks for a repaint. Either zoom may leave an offset out of range, so both offsets are
 * clamped after it.
 */
const PASSO_NO_TEMPO = 1.14;
const CRESCER = 1.12;
const ENCOLHER = 0.9;

export function ligarRoda(canvas: HTMLCanvasElement): void {
  // `preventDefault` does nothing in a passive listener, and the browser would scroll or zoom the
  // page as well.
  const ativa = { passive: false };
  canvas.addEventListener('wheel', (e) => rodar(e, pontoDe(e).x), ativa);
  elemento('tl-cabecas').addEventListener('wheel', (e) => rodar(e, 0), ativa);
}

function rodar(e: WheelEvent, x: number): void {
  e.preventDefault();
  const noTempo = e.metaKey || e.ctrlKey;
  if (noTempo) ampliarTempo(ampliacao(e, PASSO_NO_TEMPO), x);
  else if (e.altKey) ampliarTrilhas(ampliacao(e, CRESCER, ENCOLHER), pontoDe(e).y);
  else if (e.shiftKey) TL.deslocamento += (e.deltaY || e.deltaX) / TL.escala;
  else {
    TL.deslocamento += e.deltaX / TL.escala;
    TL.deslocamentoY += e.deltaY;
  }
  // The project's end never passes the middle of the view.
  TL.deslocamento = limitar(TL.deslocamento, 0, Math.max(0, duracaoTotal() - trechoVisivel() / 2));
  const rolagem = TL.deslocamentoY;
  TL.deslocamentoY = limitar(rolagem, 0, rolagemMaxima());
  // A zoom in time leaves the heights alone, so it calls this only when the clamp moved the
  // vertical offset.
  if (!noTempo || rolagem !== TL.deslocamentoY) TL.aoMudarAltura?.();
  agendar();
}

function ampliarTempo(fator: number, x: number): void {
  // Read before the scale changes: 5 s under x 300 at 100 px a second stays there at 114, with an
  // offset of 5 − 300/114 ≈ 2.37.
  const t = seg(x);
  TL.escala = limitar(TL.escala * fator, ESCALA_MIN, ESCALA_MAX);
  TL.deslocamento = t - x / TL.escala;
}

function ampliarTrilhas(fator: number, y: number): void {
  const abaixoDaRegua = y - TL.alturaRegua;
  const lugar = (abaixoDaRegua + TL.deslocamentoY) / TL.zoomV;
  TL.zoomV = limitar(TL.zoomV * fator, ZOOM_V_MIN, ZOOM_V_MAX);
  TL.deslocamentoY = lugar * TL.zoomV - abaixoDaRegua;
}
