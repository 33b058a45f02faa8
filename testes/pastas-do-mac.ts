// Loaded before an engine that is to meet a Mac's folders: the person hasn't released the documents, and the
// only disk doesn't answer until somebody writes into the pipe that QUOBRIN_DISCO_MUDO names. The engine's
// children load it too: one of them is what asks the disk.

import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { MAQUINA } from '../motor/lib/sistema/plataforma.ts';

const DOCUMENTOS = join(homedir(), 'Documents');
const REDE = '/Volumes/Rede';

MAQUINA.sistema = 'darwin';
MAQUINA.listar = async () => [{ name: 'Rede', isSymbolicLink: () => false }];

/** Opening a pipe that nobody writes to holds a thread of Node's just as a lost network disk does. */
const esperarARede = (): Promise<void> =>
  promises.open(process.env.QUOBRIN_DISCO_MUDO!, 'r').then((cano) => cano.close());

const { readdir, promises } = fs;
const listarForaDaqui = (pasta: string, responder: (erro: Error | null, nomes: string[]) => void): void => {
  if (pasta === REDE) void esperarARede().then(() => responder(null, []));
  else readdir(pasta, responder);
};
Object.assign(fs, { readdir: listarForaDaqui });

for (const nome of ['access', 'lstat', 'opendir', 'readdir', 'realpath', 'stat'] as const) {
  const original = promises[nome];
  const noMac = async (caminho: string, ...resto: unknown[]): Promise<unknown> => {
    if (caminho === DOCUMENTOS && nome === 'readdir') {
      const erro = new Error(`EPERM: operation not permitted, scandir '${caminho}'`);
      throw Object.assign(erro, { errno: -1, code: 'EPERM', syscall: 'scandir', path: caminho });
    }
    if (`${caminho}/`.startsWith(`${REDE}/`)) await esperarARede();
    return Reflect.apply(original, promises, [caminho, ...resto]);
  };
  Object.assign(promises, { [nome]: noMac });
}
syncBuiltinESMExports();
