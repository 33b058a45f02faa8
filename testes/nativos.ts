// Stand-ins for the programs that exist only on a Mac. They follow the protocols and see nothing: the face
// meter says what a test wrote beside the file, and the matte maker keeps what is red.

import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { MAQUINA, type Maquina } from '../motor/lib/sistema/plataforma.ts';
import { exigirPrograma } from '../motor/lib/sistema/processo.ts';
import { pastaDeTeste } from './midia.ts';

/** Shell scripts, by the program's name. */
export type Nativos = { rosto?: string; recorte?: string };

/** Notes its arguments in `<file>.pedidos`, a line for each run. Fails for a file without `porRostos`. */
export const MEDIDOR_DE_ROSTO = 'echo "$@" >> "$1.pedidos"; exec cat "$1.rostos"';

/** The matte maker, which answers no more than so many frames. */
export function recortador(quadros = Number.POSITIVE_INFINITY): string {
  const programa = fileURLToPath(new URL('./recortador.js', import.meta.url));
  return `NODE_OPTIONS= exec '${process.execPath}' '${programa}' ${quadros} "$@"`;
}

/** The record of a Mac that has these programs. */
export function macCom(nativos: Nativos = { rosto: MEDIDOR_DE_ROSTO, recorte: recortador() }): Maquina {
  const raiz = mkdtempSync(join(pastaDeTeste(), 'mac-'));
  const pasta = join(raiz, 'ferramentas', 'bin');
  mkdirSync(pasta, { recursive: true });
  for (const [nome, script] of Object.entries(nativos))
    writeFileSync(join(pasta, nome), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  return { ...MAQUINA, sistema: 'darwin', env: {}, raiz };
}

/** The environment in which an engine and its workers take themselves for this Mac. */
export function comoMac({ raiz }: Maquina): NodeJS.ProcessEnv {
  const modulo = new URL('../motor/lib/sistema/plataforma/maquina.js', import.meta.url);
  const preparo = join(raiz, 'preparo.mjs');
  // Programs are looked for in an installed package first, while resources are still found in the tree.
  const campos = { sistema: { value: 'darwin' }, pacote: { value: raiz } };
  writeFileSync(
    preparo,
    `import { MAQUINA } from '${modulo}'; Object.defineProperties(MAQUINA, ${JSON.stringify(campos)});`,
  );
  return { NODE_OPTIONS: `${process.env.NODE_OPTIONS ?? ''} --import=${pathToFileURL(preparo)}` };
}

/** The command lines of the running programs that name this path. */
export async function vivosCom(caminho: string): Promise<string[]> {
  const { stdout } = await exigirPrograma('ps', ['-Aww', '-o', 'args']);
  return stdout.split('\n').filter((linha) => linha.includes(caminho));
}

/** What the face meter is to say of this file: the samples, then the summary. */
export function porRostos(
  arquivo: string,
  amostras: readonly object[],
  resumo = { largura: 1920, altura: 1080, duracao: 1 },
): void {
  const linhas = [...amostras, { fim: true, ...resumo }].map((linha) => `${JSON.stringify(linha)}\n`);
  writeFileSync(`${arquivo}.rostos`, linhas.join(''));
}
