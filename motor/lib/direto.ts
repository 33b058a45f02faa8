// Tells a program from a module: the same file may be run and imported.

import { realpathSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

/** Was the file of this `import.meta.url` started by the person? Installed commands are links to it. */
export function iniciadoDireto(url: string): boolean {
  const iniciado = process.argv[1];
  if (!iniciado) return false;
  try {
    return realpathSync(iniciado) === realpathSync(fileURLToPath(url));
  } catch {
    // With `node -e` the first argument names no file.
    return false;
  }
}
