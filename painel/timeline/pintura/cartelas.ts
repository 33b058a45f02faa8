// The cards of a text track.

import type { Cartela } from '../../../comum/projeto.ts';
import { escrito } from '../../../comum/registro.ts';
import { CORES, corDasCartelas, FONTE_UI } from '../cores.ts';
import { indiceEscolhido } from '../estado.ts';
import { type Caixa, caixaDaCartela, type Linha } from '../geometria.ts';
import {
  contornar,
  dentroDe,
  emPixels,
  foraDaTela,
  type Pincel,
  preencherTodas,
  usarLetra,
} from './pincel.ts';
import { elidirTexto, escolhido } from './rotulos.ts';

/** What a label leaves free at the card's two ends. */
const MARGEM = 7;

type Posta = { cartela: Cartela; caixa: Caixa; selecionado: boolean };

/**
 * The selection is an index into all the track's cards, so it is compared before those off the
 * canvas are dropped; afterwards the positions would no longer match.
 */
export function pintarCartelas(p: Pincel, linha: Linha): void {
  const { trilha } = linha;
  const cor = corDasCartelas(trilha);
  const selecionada = indiceEscolhido(trilha);
  const aVista = trilha.textos.flatMap((cartela, indice) => {
    const exata = caixaDaCartela(linha, cartela);
    return foraDaTela(exata) ? [] : { cartela, caixa: emPixels(exata), selecionado: indice === selecionada };
  });
  // The captions of a long talk come by the thousand, all too narrow for words: they are painted together.
  pintarLote(
    p,
    aVista.filter(({ caixa }) => caixa.w <= 2 * MARGEM),
    cor,
  );
  // Wide cards go one by one in track order, so where two overlap the later one covers the earlier
  // one's words as well. They also lie over the narrow ones.
  for (const uma of aVista) if (uma.caixa.w > 2 * MARGEM) pintarLote(p, [uma], cor);
}

/**
 * Only the fill is translucent. The alpha is back at 1 before words and outlines, and is left so
 * for the next painter.
 */
function pintarLote(p: Pincel, lote: readonly Posta[], cor: string): void {
  p.globalAlpha = 0.55;
  preencherTodas(p, lote, cor);
  p.globalAlpha = 1;
  for (const { cartela, caixa } of lote) if (caixa.w > 2 * MARGEM) escreverCartela(p, cartela, caixa);
  contornar(p, lote);
}

/**
 * A card 100 wide clips at 3 pixels from each side, but its text is shortened to 86 and starts at
 * 7. The mark for a chosen sfx needs more than 30 pixels of width and is right-aligned, 5 from the
 * edge.
 */
function escreverCartela(p: Pincel, cartela: Cartela, { x, y, w, h }: Caixa): void {
  dentroDe(p, { x: x + 3, y, w: w - 6, h }, 0, () => {
    usarLetra(p, { fonte: `13.5px ${FONTE_UI}`, cor: '#f0f0f0' });
    p.fillText(elidirTexto(escrito(cartela.texto), w - 2 * MARGEM), x + MARGEM, y + h / 2);
    if (!escolhido(cartela.sfx) || w <= 30) return;
    usarLetra(p, { fonte: `10px ${FONTE_UI}`, cor: CORES.acentoTexto, lado: 'right' });
    p.fillText('✦', x + w - 5, y + 9);
  });
}
