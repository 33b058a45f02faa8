// Where Chromium keeps what belongs to the window: caches, cookies and the page's own storage. By default
// that is a folder named after the package, "quobrin", which on Linux is the one with the person's projects,
// and which the disks of macOS and Windows don't tell from it.

import { mkdirSync, renameSync } from 'node:fs';
import { join } from 'node:path';

/** Drafts of unsaved films are among them. */
const DA_PAGINA = ['Local Storage', 'IndexedDB'];

/** `dadosDosApps` is the folder in which every app has its own. */
export function perfilDaJanela(dadosDosApps: string): string {
  const perfil = join(dadosDosApps, 'Quobrin Janela');
  // Only who makes the folder fills it: a later start would put old drafts over new ones.
  if (!mkdirSync(perfil, { recursive: true, mode: 0o700 })) return perfil;
  for (const nome of DA_PAGINA)
    try {
      renameSync(join(dadosDosApps, 'quobrin', nome), join(perfil, nome));
    } catch {
      // There was no window before.
    }
  return perfil;
}
