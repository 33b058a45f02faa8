// Joins the modules of the programs that people wait for: Node takes three times as long to start one from
// hundreds of files. Tests go on importing the single modules, which lie beside in dist/.

import { readFile, rm, writeFile } from 'node:fs/promises';
import { basename, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const RAIZ = fileURLToPath(new URL('..', import.meta.url));

/** Entries that nothing imports: each is started by its address. */
const PROGRAMAS = ['motor/painel', 'motor/trabalhador', 'mcp/servidor'];

export async function juntarProgramas(dist) {
  const juntos = join(dist, 'programas');
  await rm(juntos, { recursive: true, force: true });
  await build({
    entryPoints: PROGRAMAS.map((programa) => join(RAIZ, `${programa}.ts`)),
    outdir: juntos,
    entryNames: '[name]',
    bundle: true,
    format: 'esm',
    splitting: true,
    platform: 'node',
    target: 'node20',
    charset: 'utf8',
    sourcemap: true,
    sourcesContent: false,
    plugins: [{ name: 'enderecos', setup: manterEnderecos }],
    logLevel: 'warning',
  });
  await Promise.all(
    PROGRAMAS.map((programa) => writeFile(join(dist, `${programa}.js`), partidaDe(programa))),
  );
}

/** The modules find programs and files from where they lie themselves, which is not where they are joined. */
function manterEnderecos({ onLoad }) {
  onLoad({ filter: /\.ts$/ }, async ({ path }) => {
    const modulo = relative(RAIZ, path).replaceAll('\\', '/').replace(/ts$/, 'js');
    const endereco = `new URL(${JSON.stringify(`../${modulo}`)}, import.meta.url).href`;
    const texto = await readFile(path, 'utf8');
    return { loader: 'ts', contents: texto.replaceAll('import.meta.url', endereco) };
  });
}

/** Node reads a file's source map while it loads the file, and only once it has been told to. */
function partidaDe(programa) {
  return `#!/usr/bin/env node
process.setSourceMapsEnabled(true);
await import('../programas/${basename(programa)}.js');
`;
}
