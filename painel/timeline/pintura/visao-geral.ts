// The strip along the bottom: the whole project in small, with the part that is in view marked on it.

import { type Trilha, trechoDoClipe } from '../../../comum/projeto.ts';
import { acentoA, CORES, corDosClipes } from '../cores.ts';
import { TL } from '../estado.ts';
import { topoDaVisao, trechoVisivel, trilhas } from '../geometria.ts';
import { ALTURA_VISAO, TELA } from '../medidas.ts';
import { duracaoDaVisao } from '../tempos.ts';
import { emoldurar, emPixels, type Pincel, preencher, preencherTodas } from './pincel.ts';

export function pintarVisaoGeral(p: Pincel): void {
  const topo = topoDaVisao();
  // Pixels per second: 60 seconds on a canvas 1200 wide make 20.
  const porSegundo = TELA.largura / duracaoDaVisao();
  preencher(p, { x: 0, y: topo, w: TELA.largura, h: ALTURA_VISAO }, CORES.visao);
  preencher(p, { x: 0, y: topo, w: TELA.largura, h: 1 }, CORES.linha);
  // Every track is drawn at the same height, so half opacity lets them show through each other. It
  // must go back to 1 before the window and the marks are painted.
  p.globalAlpha = 0.5;
  for (const trilha of trilhas()) pintarSilhuetas(p, trilha, topo + 4, porSegundo);
  p.globalAlpha = 1;

  const miolo = { y: topo + 2, h: ALTURA_VISAO - 4 };
  const x = TL.deslocamento * porSegundo;
  // At least 6 wide, so that it stays visible in a long project, but never past the right edge: at
  // x = 1197 of 1200 it gets 3. With nothing left it is skipped, since `emPixels` would still make
  // it one pixel wide.
  const w = Math.min(Math.max(6, trechoVisivel() * porSegundo), TELA.largura - x);
  if (w > 0) {
    const janela = emPixels({ ...miolo, x, w });
    preencher(p, janela, acentoA(0.12));
    emoldurar(p, janela, CORES.acento, 1.5);
  }
  pintarMarquee(p);
  preencher(p, { ...miolo, x: Math.round(TL.cursor * porSegundo), w: 1.5 }, CORES.agulha);
}

function pintarSilhuetas(p: Pincel, trilha: Trilha, y: number, porSegundo: number): void {
  const barras = (trilha.tipo === 'texto' ? trilha.textos : trilha.clipes.map(trechoDoClipe)).map(
    ({ inicio, fim }) => ({
      caixa: emPixels({ x: inicio * porSegundo, y, w: (fim - inicio) * porSegundo, h: 10 }),
    }),
  );
  // Bars that touch are merged; filled one by one at half opacity, they would look stronger
  // wherever they overlap.
  preencherTodas(p, barras, corDosClipes(trilha));
}

/** The rubber band lies over everything but the playhead's mark. */
function pintarMarquee(p: Pincel): void {
  if (!TL.marquee) return;
  const { x0, y0, x1, y1 } = TL.marquee;
  // The height is rounded here because `emPixels` rounds only the position and the width.
  const caixa = emPixels({ x: x0, y: y0, w: x1 - x0, h: Math.max(1, Math.round(y1 - y0)) });
  preencher(p, caixa, acentoA(0.1));
  emoldurar(p, caixa, acentoA(0.8), 1);
}
