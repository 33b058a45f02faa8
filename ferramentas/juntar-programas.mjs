// Joins the modules of the programs that people wait for: Node takes three times as long to start one from
// hundreds of files. Tests go on importing the single modules, which lie beside in dist/.

import { readFile, rename, rm, writeFile } from 'node:fs/promises';
import { basename, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const RAIZ = fileURLToPath(new URL('..', import.meta.url));

/** Entries that nothing imports: each is started by its address. */
const SO_PROGRAMAS = ['motor/painel', 'motor/trabalhador', 'mcp/servidor'];
/** Command lines whose file other modules import as well. */
const TAMBEM_MODULOS = ['motor/quobrin', 'motor/capcut'];

export async function juntarProgramas(dist) {
  const juntos = join(dist, 'programas');
  await rm(juntos, { recursive: true, force: true });
  const { metafile } = await build({
    absWorkingDir: RAIZ,
    entryPoints: [...SO_PROGRAMAS, ...TAMBEM_MODULOS].map((programa) => join(RAIZ, `${programa}.ts`)),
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
    metafile: true,
    plugins: [{ name: 'enderecos', setup: manterEnderecos }],
    logLevel: 'warning',
  });
  await Promise.all([
    ...SO_PROGRAMAS.map((programa) => writeFile(join(dist, `${programa}.js`), partidaDe(programa))),
    ...TAMBEM_MODULOS.map(async (programa) => {
      const saida = Object.values(metafile.outputs).find(({ entryPoint }) => entryPoint === `${programa}.ts`);
      await rename(join(dist, `${programa}.js`), join(dist, `${programa}.modulo.js`));
      await writeFile(join(dist, `${programa}.js`), portaDe(programa, saida.exports));
    }),
  ]);
}

/** The modules find programs and files from where they lie themselves, which is not where they are joined. */
function manterEnderecos({ onLoad, onResolve }) {
  // Stays a module of its own: tests load it before a program, to have that take itself for another machine.
  onResolve({ filter: /\/maquina\.ts$/ }, () => ({
    path: '../motor/lib/sistema/plataforma/maquina.js',
    external: true,
  }));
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

/**
 * Whoever imports the file gets the single modules: the joined ones would be second copies, which don't
 * know what the first have in hand, such as the names of temporary files.
 */
function portaDe(programa, nomes) {
  const nome = basename(programa);
  return `#!/usr/bin/env node
import { iniciadoDireto } from './lib/sistema/direto.js';
process.setSourceMapsEnabled(true);
const programa = iniciadoDireto(import.meta.url) ? '../programas/${nome}.js' : './${nome}.modulo.js';
export const { ${nomes.join(', ')} } = await import(programa);
`;
}
