// Records of the person's that lie in one JSON file each and are read anew at every use. Neither a fault of
// the disk nor two changes at the same moment may lose what they hold.

import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import { ehRegistro, type Registro } from '../../../comum/registro.ts';
import { gravarComTrava } from './gravar.ts';
import { textoDe } from './texto-de-arquivo.ts';

/**
 * Null without a file, and for one that is damaged or not `inteiro`: of that a copy stays beside it, since
 * the next write replaces it. Throws when the file is there but can't be read, so that nothing replaces it.
 */
export function lerGuardado(
  arquivo: string,
  inteiro: (lido: Registro) => boolean = () => true,
): Registro | null {
  const conteudo = lerBytes(arquivo);
  if (!conteudo) return null;
  const lido = interpretar(conteudo);
  if (lido && inteiro(lido)) return lido;
  guardarCopia(arquivo, conteudo);
  return null;
}

type Mudanca<R> = { texto: string; resultado: R };

/**
 * Reads, changes and writes in one go. `mudar` reads the file, and gives its new text and a result for the
 * caller; no other change, of this process or another, comes in between.
 */
export async function mudarGuardado<R>(
  arquivo: string,
  mudar: () => Mudanca<R> | Promise<Mudanca<R>>,
): Promise<R> {
  let resultado!: R;
  const produzir = async (): Promise<string> => {
    const mudanca = await mudar();
    resultado = mudanca.resultado;
    return mudanca.texto;
  };
  await gravarComTrava(arquivo, produzir, { mode: 0o600 });
  return resultado;
}

function lerBytes(arquivo: string): Buffer | null {
  try {
    return readFileSync(arquivo);
  } catch (erro) {
    if (codigoDoErro(erro) === 'ENOENT') return null;
    throw erro;
  }
}

function interpretar(conteudo: Buffer): Registro | null {
  try {
    const lido: unknown = JSON.parse(textoDe(conteudo));
    return ehRegistro(lido) ? lido : null;
  } catch {
    return null;
  }
}

/** Once for each content: a damaged file may be read many times before it is written again. */
function guardarCopia(arquivo: string, conteudo: Buffer): void {
  const pasta = dirname(arquivo);
  const marca = `${basename(arquivo)}.corrompido-`;
  const copias = readdirSync(pasta).filter((nome) => nome.startsWith(marca));
  if (copias.some((nome) => readFileSync(join(pasta, nome)).equals(conteudo))) return;
  for (let ms = Date.now(); ; ms++) {
    try {
      writeFileSync(join(pasta, marca + ms), conteudo, { mode: 0o600, flag: 'wx' });
      return;
    } catch (erro) {
      // Another program has found the damage in the same millisecond.
      if (codigoDoErro(erro) !== 'EEXIST') throw erro;
    }
  }
}
