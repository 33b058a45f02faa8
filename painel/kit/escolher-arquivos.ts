// The system's file chooser.

import { el } from './el.ts';

/** Those that are open. The browser collects an input that belongs to nothing, and its choice is lost. */
const abertos = new Set<HTMLInputElement>();

/** Calls `aoEscolher` when the person picks files, and not at all when they pick none. */
export function escolherArquivos(
  quais: { accept: string; multiple?: boolean },
  aoEscolher: (arquivos: readonly File[]) => unknown,
): void {
  const seletor = el('input', { type: 'file', ...quais });
  seletor.addEventListener('cancel', () => abertos.delete(seletor));
  seletor.addEventListener('change', () => {
    abertos.delete(seletor);
    aoEscolher([...(seletor.files ?? [])]);
  });
  abertos.add(seletor);
  seletor.click();
}
