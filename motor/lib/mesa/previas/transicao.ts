// Transitions, from one test picture to the other.

import { TRANSICOES, type Transicao } from '../../clipe/filtros.ts';
import { linha } from '../../programas/grafo.ts';
import { cena } from './cenas.ts';
import { type Construcao, QUADROS, type Tamanho } from './desenho.ts';
import { galeriaDe } from './galeria.ts';

export const GALERIA_DE_TRANSICOES = galeriaDe('transição', TRANSICOES, (_, transicao, tamanho) => ({
  def: { x: transicao.x, expr: transicao.expr ?? null },
  tamanho,
  construir: () => construirTransicao(transicao, tamanho),
}));

function construirTransicao({ x, expr }: Transicao, tamanho: Tamanho): Construcao {
  // A cut shows half of each; in a transition both go on, and the loop's end cuts the second one off.
  const quadros = x ? QUADROS : QUADROS / 2;
  const juntar = x
    ? `xfade=transition=${x}:duration=0.6:offset=0.3${expr ? `:expr=${expr}` : ''}`
    : 'concat=n=2:v=1';
  return {
    entradas: [],
    partes: [
      linha([], cena('a', tamanho, quadros), ['a']),
      linha([], cena('b', tamanho, quadros), ['b']),
      linha(['a', 'b'], [juntar], ['fim']),
    ],
  };
}
