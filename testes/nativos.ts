// Stand-ins for the programs that exist only on a Mac. They follow the protocols and see nothing: the face
// meter says what a test wrote beside the file.

import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { MAQUINA, type Maquina } from '../motor/lib/sistema/plataforma.ts';
import { pastaDeTeste } from './midia.ts';

/** Shell scripts, by the program's name. */
export type Nativos = { rosto?: string; recorte?: string };

/** Notes its arguments in `<file>.pedidos`, a line for each run. Fails for a file without `porRostos`. */
export const MEDIDOR_DE_ROSTO = 'echo "$@" >> "$1.pedidos"; exec cat "$1.rostos"';

/** The record of a Mac that has these programs. */
export function macCom(nativos: Nativos = { rosto: MEDIDOR_DE_ROSTO }): Maquina {
  const raiz = mkdtempSync(join(pastaDeTeste(), 'mac-'));
  const pasta = join(raiz, 'ferramentas', 'bin');
  mkdirSync(pasta, { recursive: true });
  for (const [nome, script] of Object.entries(nativos))
    writeFileSync(join(pasta, nome), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  return { ...MAQUINA, sistema: 'darwin', env: {}, raiz };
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
