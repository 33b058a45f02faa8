// Bundles the page into the folder that the engine gives out.

import { copyFileSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const PAINEL = fileURLToPath(new URL('../painel', import.meta.url));

/** Named by their addresses, which esbuild doesn't follow. */
const AVULSOS = ['index.html', 'icone.svg', 'quobrin-logotipo.svg', 'quobrin-logotipo-claro.svg'];

export async function empacotar(destino) {
  rmSync(destino, { recursive: true, force: true });
  await juntar(destino, ['principal.ts', 'estilos.css'], { splitting: true });
  // With it, the page would have to fetch what both share before it starts.
  await juntar(destino, ['copiador.ts']);
  for (const nome of AVULSOS) copyFileSync(join(PAINEL, nome), join(destino, nome));
  writeFileSync(join(destino, 'celular.html'), await paginaDoCelular());
}

function juntar(destino, nomes, opcoes) {
  return build({
    entryPoints: nomes.map((nome) => join(PAINEL, nome)),
    outdir: destino,
    bundle: true,
    format: 'esm',
    target: 'es2023',
    charset: 'utf8',
    minify: true,
    sourcemap: true,
    // Without a hash, so that the markup can ask for the fonts before the styles are read.
    assetNames: '[name]',
    loader: { '.woff2': 'file', '.svg': 'file' },
    logLevel: 'warning',
    ...opcoes,
  });
}

/** One document with script and styles inside: the phone's server gives out nothing else. */
async function paginaDoCelular() {
  const pasta = join(PAINEL, 'celular');
  const embutir = async (nome) => {
    const { outputFiles } = await build({
      entryPoints: [join(pasta, nome)],
      bundle: true,
      write: false,
      // A phone's browser may be years older than the desk's. iPhones record since Safari 14.1.
      target: ['safari14.1', 'chrome87'],
      charset: 'utf8',
      logLevel: 'warning',
    });
    return outputFiles[0].text;
  };
  const [estilos, script] = await Promise.all(['estilos.css', 'principal.ts'].map(embutir));
  return readFileSync(join(pasta, 'pagina.html'), 'utf8')
    .replace('<style>', (marca) => marca + estilos)
    .replace('<script>', (marca) => marca + script);
}
