// Camera moves over a test picture with lines.

import { MOVIMENTOS, movimento } from '../../clipe/filtros.ts';
import { sondar } from '../../programas/capacidades.ts';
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
async function construirMovimento(id: string, tamanho: Tamanho): Promise<Construcao> {
  await sondar();
  const filtros = movimento({ movimento: id, movimentoForca: FORCA }, tamanho, QUADROS, FPS);
  return { entradas: [], partes: [linha([], [...cenaComGrade(tamanho, QUADROS), ...filtros], ['fim'])] };
}
