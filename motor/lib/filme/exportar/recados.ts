// What the engine and the render's process tell each other about the films of an export: which files may be
// replaced, where each film ended up, and what it lacks. A render started by hand is told nothing and reports
// to nobody.

import type { ChildProcess } from 'node:child_process';
import type { Ressalva } from '../../../../comum/api.ts';

/** For the render's environment. Null allows any file to be replaced. */
export function ambienteDeSubstituir(substituir: readonly string[] | null): NodeJS.ProcessEnv {
  return { QB_SUBSTITUIR: JSON.stringify(substituir) };
}

/** In the render: whether a file that has this name by the end must stay. */
export function devePreservar(arquivo: string): boolean {
  const substituir: unknown = JSON.parse(process.env.QB_SUBSTITUIR || 'null');
  return Array.isArray(substituir) && !substituir.includes(arquivo);
}

export type Anuncio = { filme: string; ressalvas: Ressalva[] };

/** In the render: resolved once the message is out, so that the process doesn't end before it. */
export function anunciarFilme(anuncio: Anuncio): Promise<void> {
  return new Promise((enviado) => {
    if (process.send) process.send(anuncio, () => enviado());
    else enviado();
  });
}

/** In the engine: a list that grows by each film that the render finishes. */
export function filmesAnunciados(processo: ChildProcess): readonly Anuncio[] {
  const anuncios: Anuncio[] = [];
  processo.on('message', (anuncio: Anuncio) => anuncios.push(anuncio));
  return anuncios;
}
