// Of which files a film has captions.

import type { Projeto } from '../projeto/tipos.ts';

/** However they were made. Cards of which nobody knows where they were heard add `undefined`. */
export function legendadosEm({ trilhas }: Pick<Projeto, 'trilhas'>): Set<string | undefined> {
  return new Set(trilhas.flatMap(({ textos }) => textos.map(({ _ouvidaEm }) => _ouvidaEm)));
}
