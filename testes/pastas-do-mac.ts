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

const { readdir, promises } = fs;
const daRede = (pasta: string, responder: (erro: Error | null, nomes: string[]) => void): void => {
  // Opening a pipe that nobody writes to holds a thread of Node's just as a lost network disk does.
  if (pasta === REDE) fs.open(process.env.QUOBRIN_DISCO_MUDO!, 'r', (erro) => responder(erro, []));
  else readdir(pasta, responder);
};
Object.assign(fs, { readdir: daRede });

const listar: (pasta: string, opcoes?: object) => Promise<unknown> = promises.readdir;
const seLiberada = async (pasta: string, opcoes?: object): Promise<unknown> => {
  if (pasta !== DOCUMENTOS) return listar(pasta, opcoes);
  const erro = new Error(`EPERM: operation not permitted, scandir '${pasta}'`);
  throw Object.assign(erro, { errno: -1, code: 'EPERM', syscall: 'scandir', path: pasta });
};
Object.assign(promises, { readdir: seLiberada });
syncBuiltinESMExports();
