// What becomes of music that was laid under a film when a span of time is taken out of all tracks.

import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import type { Fechamento } from './fechamento.ts';
import { porNoLugar } from './no-lugar.ts';
import { passosDosOutros } from './passos.ts';

/**
 * It goes on from where it began, as over any other cut. It then ends behind the film, for whoever changes a film's length to
 * mend:
 *
 *     film   | a | x | b |          | a | b |
 *     music  |           |    ->    |           |
 */
export function levarMusica(
  projeto: Pick<Projeto, 'trilhas'>,
  { passoEm }: Pick<Fechamento, 'passoEm'>,
): void {
  const outros = { has: ({ _simplesMusica }: Clipe) => !_simplesMusica };
  const passos = passosDosOutros(projeto, { fecham: new Set(), passoEm }, outros);
  const soMusica = projeto.trilhas.filter(temMusica).map((trilha) => ({
    trilha,
    copia: { ...trilha, clipes: trilha.clipes.filter((clipe) => passos.has(clipe)) },
  }));
  const trilhas = soMusica.map(({ copia }) => copia);
  porNoLugar({ trilhas }, { partes: new Map(), passos, fecham: new Set() });
  for (const { trilha, copia } of soMusica) if (copia.envelope) trilha.envelope = copia.envelope;
}

export function temMusica({ clipes }: Pick<Trilha, 'clipes'>): boolean {
  return clipes.some(({ _simplesMusica }) => _simplesMusica);
}
