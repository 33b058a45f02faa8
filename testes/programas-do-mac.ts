// Stand-ins for the programs of macOS that signing and updating call. Each notes its arguments and does the
// least that is expected of it.

import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';

/** The "disk image" of `hdiutil` is a text file, which becomes the one file of the app on it. */
const PROGRAMAS = {
  codesign: '',
  // An app that inherits this variable runs as plain Node, and opens no window.
  open: '[ -z "$ELECTRON_RUN_AS_NODE" ] && echo reaberto',
  ditto: 'cp -R "$1" "$2"',
  hdiutil: `case "$1" in
    attach) mkdir "$7/Quobrin.app" && cp "$2" "$7/Quobrin.app/programa" ;;
    detach) rm -r "$2/Quobrin.app" ;;
  esac`,
};

/** Puts them first on the PATH. `trocas` replaces what a program does after it has noted its arguments. */
export function fingirMac(trocas: Partial<typeof PROGRAMAS> = {}) {
  const pasta = mkdtempSync(join(tmpdir(), 'mac-'));
  const diario = join(pasta, 'chamadas');
  writeFileSync(diario, '');
  for (const [nome, corpo] of Object.entries({ ...PROGRAMAS, ...trocas })) {
    const anotar = `(IFS='|'; echo "${nome}|$*" >> '${diario}')`;
    writeFileSync(join(pasta, nome), `#!/bin/sh\n${anotar}\n${corpo}\n`, { mode: 0o755 });
  }
  process.env.PATH = pasta + delimiter + process.env.PATH;
  return {
    /** One line a call: the program and its arguments, with "|" between them. */
    chamadas: (): string[] => readFileSync(diario, 'utf8').split('\n').filter(Boolean),
  };
}
