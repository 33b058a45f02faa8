// Tells whether the sources or the build have changed, without reading a file.

import { createHash } from 'node:crypto';
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const RAIZ = fileURLToPath(new URL('..', import.meta.url));

/** What the program is built from. */
export const FONTES = [
  'comum',
  'motor',
  'mcp',
  'painel',
  'app',
  'ferramentas',
  'tsconfig.json',
  'package-lock.json',
];

/** The programs that are fetched to lie beside the app are no sources: `npm start` fetches one after its build. */
const BUSCADOS = join(RAIZ, 'ferramentas/bin');

/** Changes when a file in these places comes, goes or is written. Hidden files, such as an editor's, don't count. */
export function digital(lugares) {
  const soma = createHash('sha1');
  const somar = (caminho) => {
    if (caminho === BUSCADOS) return;
    const item = statSync(caminho, { throwIfNoEntry: false });
    if (item?.isDirectory()) for (const nome of visiveis(caminho)) somar(join(caminho, nome));
    else if (item) soma.update(`${caminho} ${item.size} ${item.mtimeMs}\n`);
  };
  for (const lugar of lugares) somar(join(RAIZ, lugar));
  return soma.digest('hex');
}

function visiveis(pasta) {
  try {
    return readdirSync(pasta).filter((nome) => !nome.startsWith('.'));
  } catch (erro) {
    // A change of branch may remove a folder at any moment.
    if (erro.code === 'ENOENT') return [];
    throw erro;
  }
}
