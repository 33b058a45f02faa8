// Remembers what was read from the disk for as long as that stays as it is. The state of a large archive
// asks for the same list thousands of times.

import { stat } from 'node:fs/promises';

/** The clocks of some disks tick so seldom: what changed just now may change again without showing it. */
const RECENTE = 2000;

/** `ler` for a file or a folder, done anew only when it may have changed. Without it, the answer is `nada`. */
export function enquantoIgual<T>(ler: (caminho: string) => Promise<T>, nada: T) {
  let lembrado = { versao: '', lido: nada };
  return async (caminho: string): Promise<T> => {
    const dados = await stat(caminho).catch(() => null);
    if (!dados) return nada;
    const versao = `${caminho}|${dados.mtimeMs}|${dados.size}|${dados.ino}`;
    if (lembrado.versao === versao) return lembrado.lido;
    const lido = await ler(caminho);
    if (Date.now() - dados.mtimeMs > RECENTE) lembrado = { versao, lido };
    return lido;
  };
}
