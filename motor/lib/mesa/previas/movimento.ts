// Camera moves over a test picture with lines.

import { MOVIMENTOS, movimento } from '../../clipe/filtros.ts';
import { linha } from '../../programas/grafo.ts';
import { cenaComGrade } from './cenas.ts';
import { type Construcao, FPS, QUADROS, type Tamanho } from './desenho.ts';
import { galeriaDe } from './galeria.ts';

export const GALERIA_DE_MOVIMENTOS = galeriaDe('movimento', MOVIMENTOS, (id, _, tamanho) => ({
  def: { id },
  tamanho,
  construir: () => construirMovimento(id, tamanho),
}));

/** Stronger than in a film, where the move has more time than a moment. */
const FORCA = 1.3;
/** The moves step by whole pixels: at the size of a card the picture would tremble. */
const AMPLIACAO = 4;

function construirMovimento(id: string, [l, a]: Tamanho): Construcao {
  const [L, A] = [AMPLIACAO * l, AMPLIACAO * a];
  const filtro = movimento({ movimento: id, movimentoForca: FORCA }, L, A, QUADROS, FPS);
  const filtros = [...cenaComGrade([L, A], QUADROS), filtro ?? 'null', `scale=${l}:${a}:flags=area`];
  return { entradas: [], partes: [linha([], filtros, ['fim'])] };
}
