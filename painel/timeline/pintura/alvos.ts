// Where what is being dragged would land: an item of the timeline, or a card from a gallery.

import { T } from '../../i18n.ts';
import { acentoA, CORES, FONTE_UI } from '../cores.ts';
import { TL } from '../estado.ts';
import {
  alturaTotalTrilhas,
  type Caixa,
  caixaDoClipe,
  faixaDosClipes,
  type Linha,
  linhaDaTrilha,
  px,
  topoDe,
} from '../geometria.ts';
import { TELA } from '../medidas.ts';
import { pintarEtiqueta } from './etiqueta.ts';
import { emoldurar, emPixels, type Pincel, preencher, usarLetra } from './pincel.ts';

/**
 * A new track has no row yet, so it is handled before the lookup by id. When the lookup finds no
 * row, nothing is painted.
 */
export function pintarDestino(p: Pincel): void {
  const { destino } = TL;
  if (!destino) return;
  if (destino.nova) {
    pintarTrilhaNova(p, destino.onde === 'acima');
    return;
  }
  const linha = linhaDaTrilha(destino.trilha.id);
  if (linha) acender(p, linhaInteira(linha));
}

/**
 * A track lights its whole row and a clip its box. Anything else is taken as a moment: at x = 200
 * the band runs from 188 to 212, with the label, if there is one, above the row.
 */
export function pintarDestaque(p: Pincel): void {
  const { destaque } = TL;
  const linha = destaque && linhaDaTrilha(destaque.trilha);
  if (!linha) return;
  if (destaque.tipo === 'trilha') acender(p, linhaInteira(linha));
  else if (destaque.tipo === 'clipe') acender(p, caixaDoClipe(linha, destaque.clipe));
  else {
    const x = px(destaque.t);
    acender(p, { ...faixaDosClipes(linha), x: x - 12, w: 24 });
    if (destaque.rotulo) pintarEtiqueta(p, { x, y: linha.topo, texto: destaque.rotulo });
  }
}

/**
 * The line marks the top of the first track or the bottom of the last. The label lies on the
 * tracks' side of it: for a line at y = 100 above them, its box spans 104 to 124, clear of the
 * band that ends at 103.
 */
function pintarTrilhaNova(p: Pincel, acima: boolean): void {
  const y = Math.round(topoDe(0) + (acima ? 0 : alturaTotalTrilhas()));
  preencher(p, { x: 0, y: y - 3, w: TELA.largura, h: 6 }, acentoA(0.16));
  preencher(p, { x: 0, y: y - 1, w: TELA.largura, h: 2 }, CORES.acento);
  const [texto, meio] = [T('nova trilha'), acima ? y + 14 : y - 14];
  // The words stand where a clip may have its name or its badges.
  usarLetra(p, { fonte: `12px ${FONTE_UI}`, cor: CORES.escuro });
  // Measured only after the font is set, since the width depends on it. The 12 extra pixels leave
  // 6 on either side of the text, which starts at 10.
  p.fillRect(4, meio - 10, Math.round(p.measureText(texto).width) + 12, 20);
  p.fillStyle = CORES.acentoTexto;
  p.fillText(texto, 10, meio);
}

const linhaInteira = ({ topo, altura }: Linha): Caixa => ({ x: 0, y: topo, w: TELA.largura, h: altura });

/**
 * Fill and frame use the same rounded box, so their edges coincide.
 */
function acender(p: Pincel, exata: Caixa): void {
  const caixa = emPixels(exata);
  preencher(p, caixa, acentoA(0.16));
  emoldurar(p, caixa, CORES.acento, 2);
}
