// The ids of a draft: derived, so that two exports of one project can be compared file against file.

import { createHash } from 'node:crypto';

/** Each call gives the next id that belongs to `semente`, in the shape of a random UUID. */
export function criarUid(semente: string): () => string {
  // Hashed once: it holds the whole project.
  const comeco = createHash('sha1').update(`${semente}#`);
  let contador = 0;
  return () => {
    contador += 1;
    const h = comeco.copy().update(String(contador)).digest('hex').toUpperCase();
    const variante = ((Number.parseInt(h.charAt(16), 16) & 3) | 8).toString(16).toUpperCase();
    return [
      h.slice(0, 8),
      h.slice(8, 12),
      `4${h.slice(13, 16)}`,
      variante + h.slice(17, 20),
      h.slice(20, 32),
    ].join('-');
  };
}
