// Remembers what was read from the disk for as long as that stays as it is, and what programs have answered. The state
// of a large archive asks for the same list thousands of times.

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
    const antiga = Date.now() - dados.mtimeMs > RECENTE;
    const lido = await ler(caminho);
    if (antiga) lembrado = { versao, lido };
    return lido;
  };
}

/**
 * What programs answer to each question, asked once per process. `perguntar` gives undefined where the program was late
 * or killed: `palpite` then serves this once, and whoever asks next asks the program again.
 */
export function respostasDeProgramas<T>(palpite: T) {
  const respostas = new Map<string, Promise<T>>();
  return (pergunta: string, perguntar: () => Promise<T | undefined>): Promise<T> => {
    const conhecida = respostas.get(pergunta);
    if (conhecida) return conhecida;
    const resposta = perguntar().then((dita) => {
      if (dita === undefined) respostas.delete(pergunta);
      return dita ?? palpite;
    });
    respostas.set(pergunta, resposta);
    return resposta;
  };
}
