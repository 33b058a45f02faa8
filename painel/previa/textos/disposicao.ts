// Where the words of a card that lights up word by word stand, by the export's own measures.

import { colocarLegenda, LARGURA_DA_LINHA, type MedidasDaLegenda } from '../../../comum/legendas.ts';
import { quebrarEmLinhas } from '../../../comum/linhas.ts';
import type { Bloco, Cena } from './pincel.ts';

/** `cx` is the word's middle and `topo` the top of its line's capitals. */
export type Lugar = { cx: number; topo: number; largura: number };

export type Palavras = {
  larguras: readonly number[];
  /** The widths by which lines break, where they are not those drawn. */
  reguas?: readonly number[];
  /** Height of a capital at the resting size. */
  maiuscula: number;
};

export function dispor(
  { cartela, L, A }: Cena,
  { espaco, passo, respiro }: MedidasDaLegenda,
  { larguras, reguas = larguras, maiuscula }: Palavras,
): { lugares: Lugar[]; bloco: Bloco } {
  const linhas = quebrarEmLinhas(reguas, espaco, LARGURA_DA_LINHA * L);
  // The corner of an image without width is the middle of the card.
  const canto = colocarLegenda(
    { largura: 0, altura: passo * linhas.length + 2 * respiro },
    { L, A },
    cartela,
  );
  const topo = canto.y + respiro;
  const ocupadas = linhas.map(({ palavras }) =>
    palavras.reduce((soma, palavra) => soma + larguras[palavra]! + espaco, -espaco),
  );
  const lugares = linhas.flatMap(({ palavras }, i) => {
    let x = canto.x - ocupadas[i]! / 2;
    return palavras.map((palavra) => {
      const largura = larguras[palavra]!;
      const cx = x + largura / 2;
      x += largura + espaco;
      return { cx, topo: topo + i * passo, largura };
    });
  });
  const largura = Math.max(...ocupadas);
  return { lugares, bloco: { cx: canto.x, cy: topo + maiuscula / 2, largura, linhas: linhas.length, passo } };
}
