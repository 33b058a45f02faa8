// The file that keeps what was learned.

import { join } from 'node:path';
import { lerGuardado, mudarGuardado } from '../../sistema/guardado.ts';
import { pastaDados } from '../../sistema/plataforma.ts';
import { type Aprendizado, emTexto, inteiro, interpretar } from './estado.ts';
import { renovar } from './renovar.ts';

export const arquivoAprendizado = (): string => join(pastaDados(), 'aprendizado.json');

/** Never fails: a file that can't be read teaches nothing. To change anything, use `salvar`. */
export function carregar(): Aprendizado {
  try {
    return ler();
  } catch {
    return interpretar({});
  }
}

/**
 * Makes a change to what the file holds at this moment and writes it; gives what `mudar` gives. Fails,
 * leaving the file as it is, when that can't be read.
 */
export function salvar<R>(mudar: (estado: Aprendizado) => R): Promise<R> {
  return mudarGuardado(arquivoAprendizado(), () => {
    const estado = ler();
    const resultado = mudar(estado);
    return { texto: emTexto(estado), resultado };
  });
}

function ler(): Aprendizado {
  return renovar(interpretar(lerGuardado(arquivoAprendizado(), inteiro) ?? {}));
}
