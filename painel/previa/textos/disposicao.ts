// Where the words of a card that lights up word by word stand, by the export's own measures.

import { colocarLegenda, LARGURA_DA_LINHA, type MedidasDaLegenda } from '../../../comum/legendas.ts';
import { quebrarEmLinhas } from '../../../comum/linhas.ts';
import type { Bloco, Cena } from './pincel.ts';

/** `cx` is the word's middle and `topo` the top of its line's capitals. */
export type Lugar = { cx: number; topo: number; largura: number };

/** The picture that the export makes of the whole card, margins included, by its middle. */
export type Imagem = { cx: number; cy: number; largura: number; altura: number };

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
): { lugares: Lugar[]; bloco: Bloco; imagem: Imagem } {
  const linhas = quebrarEmLinhas(reguas, espaco, LARGURA_DA_LINHA * L);
  const imagem = {
    largura: Math.max(...linhas.map(({ largura }) => largura)) + 2 * respiro,
    altura: passo * linhas.length + 2 * respiro,
  };
  const canto = colocarLegenda(imagem, { L, A }, cartela);
  const meio = canto.x + imagem.largura / 2;
  const topo = canto.y + respiro;
  const ocupadas = linhas.map(({ palavras }) =>
    palavras.reduce((soma, palavra) => soma + larguras[palavra]! + espaco, -espaco),
  );
  const lugares = linhas.flatMap(({ palavras }, i) => {
    let x = meio - ocupadas[i]! / 2;
    return palavras.map((palavra) => {
      const largura = larguras[palavra]!;
      const cx = x + largura / 2;
      x += largura + espaco;
      return { cx, topo: topo + i * passo, largura };
    });
  });
  const largura = Math.max(...ocupadas);
  return {
    lugares,
    imagem: { ...imagem, cx: meio, cy: canto.y + imagem.altura / 2 },
    bloco: { cx: meio, cy: topo + maiuscula / 2, largura, linhas: linhas.length, passo },
  };
}
