// Bundles the page into the folder that the engine gives out.

import { copyFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const PAINEL = fileURLToPath(new URL('../painel', import.meta.url));

/** Named by the markup, which esbuild doesn't read. */
const AVULSOS = ['index.html', 'icone.svg'];

export async function empacotar(destino) {
  rmSync(destino, { recursive: true, force: true });
  await build({
    entryPoints: [join(PAINEL, 'principal.ts'), join(PAINEL, 'estilos.css')],
    outdir: destino,
    bundle: true,
    format: 'esm',
    splitting: true,
    target: 'es2023',
    charset: 'utf8',
    minify: true,
    sourcemap: true,
    // Without a hash, so that the markup can ask for the fonts before the styles are read.
    assetNames: '[name]',
    loader: { '.woff2': 'file', '.svg': 'file' },
    logLevel: 'warning',
  });
  for (const nome of AVULSOS) copyFileSync(join(PAINEL, nome), join(destino, nome));
}
