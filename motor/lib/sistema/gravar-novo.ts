// Writes a file beside those that there are: none of them is ever replaced.

import { readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, extname } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import { criarPasta } from './criar-pasta.ts';
import { gravarAtomico } from './gravar.ts';

/**
 * Under this name or, where another file has it, under the first free one: "a.png", "a-2.png", "a-3.png". Gives the path.
 * With `semRepetir` a file that holds just this is taken as it is. The name is claimed by making an empty file, so that
 * two writes at once never choose the same one.
 */
export async function gravarNovo(
  arquivo: string,
  conteudo: Uint8Array,
  { semRepetir = false } = {},
): Promise<string> {
  const fim = extname(arquivo);
  const base = arquivo.slice(0, arquivo.length - fim.length);
  await criarPasta(dirname(arquivo));
  for (let n = 1; ; n++) {
    const caminho = n === 1 ? arquivo : `${base}-${n}${fim}`;
    try {
      await writeFile(caminho, '', { flag: 'wx' });
    } catch (erro) {
      if (codigoDoErro(erro) !== 'EEXIST') throw erro;
      const outro = semRepetir ? await readFile(caminho).catch(() => null) : null;
      if (outro?.equals(conteudo)) return caminho;
      continue;
    }
    return gravarAtomico(caminho, conteudo).catch(async (erro: unknown) => {
      await rm(caminho, { force: true });
      throw erro;
    });
  }
}
