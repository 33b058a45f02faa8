// The cards of a text track.

import type { Cartela } from '../../../comum/projeto.ts';
import { escrito } from '../../../comum/registro.ts';
import { CORES, corDasCartelas, FONTE_UI } from '../cores.ts';
import { TL } from '../estado.ts';
import { type Caixa, caixaDaCartela, type Linha } from '../geometria.ts';
import { contornar, dentroDe, emPixels, foraDaTela, type Pincel, preencher, usarLetra } from './pincel.ts';
import { elidirTexto, escolhido } from './rotulos.ts';

/** What a label leaves free at the card's two ends. */
const MARGEM = 7;

export function pintarCartelas(p: Pincel, linha: Linha): void {
  const { trilha } = linha;
  const { selecao } = TL;
  const selecionada = selecao?.tipo === 'texto' && selecao.trilha === trilha.id ? selecao.indice : -1;
  trilha.textos.forEach((cartela, indice) => {
    const exata = caixaDaCartela(linha, cartela);
    if (foraDaTela(exata)) return;
    const caixa = emPixels(exata);
    p.globalAlpha = 0.55;
    preencher(p, caixa, corDasCartelas(trilha));
    p.globalAlpha = 1;
    if (caixa.w > 2 * MARGEM) escreverCartela(p, cartela, caixa);
    contornar(p, [{ caixa, selecionado: indice === selecionada }]);
  });
}

function escreverCartela(p: Pincel, cartela: Cartela, { x, y, w, h }: Caixa): void {
  dentroDe(p, { x: x + 3, y, w: w - 6, h }, 0, () => {
    usarLetra(p, { fonte: `13.5px ${FONTE_UI}`, cor: '#f0f0f0' });
    p.fillText(elidirTexto(escrito(cartela.texto), w - 2 * MARGEM), x + MARGEM, y + h / 2);
    if (!escolhido(cartela.sfx) || w <= 30) return;
    usarLetra(p, { fonte: `10px ${FONTE_UI}`, cor: CORES.acentoTexto, lado: 'right' });
    p.fillText('✦', x + w - 5, y + 9);
  });
}
