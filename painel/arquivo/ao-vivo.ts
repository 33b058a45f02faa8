// Follows the open file, so that what an agent writes there shows in the editor within a second.

import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { conferirArquivo } from './automatico.ts';
import { definirArquivoComum, sessaoAberta } from './sessao.ts';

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

/**
 * For work that another program does on the open project's file while the person goes on editing: its changes are
 * joined with the unsaved edits.
 */
export async function editarJunto(arquivo: string, trabalho: () => Promise<unknown>): Promise<void> {
  definirArquivoComum(arquivo);
  try {
    await trabalho();
    await semArrasto();
    const sessao = sessaoAberta();
    // The file's time doesn't tell of a change made in the same instant as another.
    sessao.mtime = null;
    // The engine may be restarting; the next check asks again.
    await conferirArquivo(sessao).catch(() => {});
  } finally {
    definirArquivoComum('');
  }
}
