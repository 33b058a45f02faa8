// Follows the open file, so that what an agent writes there shows in the editor within a second.

import { APP } from '../app/estado.ts';
import { conferirArquivo } from './automatico.ts';
import { sessaoAberta } from './sessao.ts';

const INTERVALO = 700;

let ocupado = false;

export function seguirArquivo(): void {
  window.setInterval(() => void acompanharDisco(), INTERVALO);
}

export async function acompanharDisco(): Promise<void> {
  if (!APP.arquivoProjeto || ocupado || document.hidden) return;
  ocupado = true;
  // The engine may be restarting; the next check asks again.
  await conferirArquivo(sessaoAberta()).catch(() => {});
  ocupado = false;
}

/** Looks at once and whatever the file's time says. True when the page now shows all that the file holds. */
export async function relerArquivo(): Promise<boolean> {
  const sessao = sessaoAberta();
  sessao.mtime = null;
  return conferirArquivo(sessao).catch(() => false);
}
