// Tells one state of the code from the next, so that previews are drawn anew when the program has changed.

import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';

/** Changes with the module at `url` or with any module of the program that it uses, near or far. */
export async function digitalDe(url: string): Promise<string> {
  const textos = new Map<string, string>();
  const ler = async (modulo: string): Promise<void> => {
    if (textos.has(modulo)) return;
    textos.set(modulo, '');
    // A comment may speak of a module that isn't there.
    const texto = await readFile(new URL(modulo), 'utf8').catch(() => '?');
    textos.set(modulo, texto);
    const usados = texto.matchAll(/\b(?:from|import)\s*\(?\s*['"](\.{1,2}\/[^'"]+)['"]/g);
    await Promise.all(Array.from(usados, ([, caminho]) => ler(new URL(caminho!, modulo).href)));
  };
  await ler(url);
  const emOrdem = [...textos].sort(([a], [b]) => (a < b ? -1 : 1)).map(([, texto]) => texto);
  return createHash('sha1').update(emOrdem.join('\0')).digest('hex').slice(0, 12);
}
