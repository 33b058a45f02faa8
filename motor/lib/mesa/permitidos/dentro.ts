import path from 'node:path';

/** Is the path the root itself, or inside it? Both as text: links are the caller's business. */
export function dentroDe(caminho: string, raiz: string, { relative, isAbsolute, sep } = path): boolean {
  const relativo = relative(raiz, caminho);
  // On Windows the way to another disk is an absolute path.
  return relativo.split(sep)[0] !== '..' && !isAbsolute(relativo);
}
