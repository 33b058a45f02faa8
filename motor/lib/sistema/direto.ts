// Tells a program from a module: the same file may be run and imported.

import { createRequire } from 'node:module';
import { fileURLToPath } from 'node:url';

/** A command line: runs `principal` when the person started the file of this `import.meta.url`. */
export async function rodarSeDireto(
  url: string,
  principal: (args: readonly string[]) => Promise<number>,
): Promise<void> {
  if (!iniciadoDireto(url)) return;
  // Whoever reads the output may stop early, as `| head` does. Unheard, that error would end a render halfway.
  process.stdout.on('error', () => {});
  process.exitCode = await principal(process.argv.slice(2));
}

/** Was the file of this `import.meta.url` started by the person? */
export function iniciadoDireto(url: string): boolean {
  const iniciado = process.argv[1];
  if (!iniciado) return false;
  try {
    // As Node itself finds it: an installed command is a link, and ".js" may be left out.
    return createRequire(url).resolve(iniciado) === fileURLToPath(url);
  } catch {
    // With `node -e` the first argument names no file.
    return false;
  }
}
