// Which test files a run is about: all of them, or those that the paths on the command line name.

import { readdirSync } from 'node:fs';
import { join, relative, resolve, sep } from 'node:path';

/**
 * The built test files, relative to the root. They are listed one by one, because the versions of Node
 * don't agree on what a folder or a pattern means.
 */
export function todosOsTestes(raiz) {
  const escritos = readdirSync(join(raiz, 'dist'), { recursive: true });
  return escritos.filter((nome) => nome.endsWith('.test.js')).map((nome) => join('dist', nome));
}

/** The built tests that a source path names: a test file, a module with a test beside it, or a folder. */
export function testesDe(raiz, caminho) {
  const escrito = join('dist', relative(raiz, resolve(caminho)));
  const arquivo = escrito.replace(/(\.test)?\.ts$/, '.test.js');
  return todosOsTestes(raiz).filter((teste) => teste === arquivo || teste.startsWith(escrito + sep));
}
