// The projects that the person opened outside the projects folder. Their files stay where they are, so only this list
// leads back to them.

import { dirname, join } from 'node:path';
import { lerGuardado, mudarGuardado } from '../sistema/guardado.ts';
import { pastaProjetos } from '../sistema/pastas.ts';
import { discoResponde, pastaDados } from '../sistema/plataforma.ts';

/** Milliseconds that a list waits for a disk that may hold projects or the pictures of their cards. */
export const ESPERA_DO_DISCO = 500;

const registroDeFora = (): string => join(pastaDados(), 'projetos-de-fora.json');

/** Those whose disk answers, whether they exist or not: a disk that is away may come back. */
export async function projetosDeFora(): Promise<string[]> {
  const arquivos = anotados();
  const respondem = await Promise.all(
    arquivos.map((arquivo) => discoResponde(arquivo, { espera: ESPERA_DO_DISCO })),
  );
  return arquivos.filter((_, i) => respondem[i]);
}

export async function anotarProjetoDeFora(arquivo: string): Promise<void> {
  if (dirname(arquivo) === pastaProjetos() || anotados().includes(arquivo)) return;
  await mudarGuardado(registroDeFora(), () => {
    const arquivos = [...new Set([...anotados(), arquivo])];
    return { texto: JSON.stringify({ arquivos }), resultado: undefined };
  });
}

function anotados(): string[] {
  const arquivos = lerGuardado(registroDeFora())?.arquivos;
  return Array.isArray(arquivos) ? arquivos.filter((um) => typeof um === 'string') : [];
}
