// The projects that the person opened outside the projects folder. Their files stay where they are, so only this list
// leads back to them.

import { dirname, join } from 'node:path';
import { mensagemDe } from '../../../comum/erros.ts';
import { lerGuardado, mudarGuardado } from '../sistema/guardado.ts';
import { pastaProjetos } from '../sistema/pastas.ts';
import { discoResponde, pastaDados } from '../sistema/plataforma.ts';

/** Milliseconds that a list waits for a disk that may hold projects or the pictures of their cards. */
export const ESPERA_DO_DISCO = 500;

const registroDeFora = (): string => join(pastaDados(), 'projetos-de-fora.json');

/**
 * Those whose disk answers, whether they exist or not: a disk that is away may come back. None where the list can't be read:
 * who asks about another file has to be answered.
 */
export async function projetosDeFora(): Promise<string[]> {
  const arquivos = await lerAnotados().catch(() => []);
  const respondem = await Promise.all(
    arquivos.map((arquivo) => discoResponde(arquivo, { espera: ESPERA_DO_DISCO })),
  );
  return arquivos.filter((_, i) => respondem[i]);
}

/** Never fails: a project opens also where nothing can be written. */
export async function anotarProjetoDeFora(arquivo: string): Promise<void> {
  if (dirname(arquivo) === pastaProjetos()) return;
  try {
    if ((await lerAnotados()).includes(arquivo)) return;
    await mudarGuardado(registroDeFora(), async () => {
      const arquivos = [...new Set([...(await lerAnotados()), arquivo])];
      return { texto: JSON.stringify({ arquivos }), resultado: undefined };
    });
  } catch (erro) {
    console.error(`a lista dos projetos abertos não foi gravada: ${mensagemDe(erro)}`);
  }
}

/** Throws when they are there but can't be read. */
async function lerAnotados(): Promise<string[]> {
  const arquivos = lerGuardado(registroDeFora())?.arquivos;
  return Array.isArray(arquivos) ? arquivos.filter((um) => typeof um === 'string') : [];
}
