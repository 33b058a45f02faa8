// Loaded before an engine whose only disk, as on a Mac, doesn't answer until somebody writes into the pipe
// that QUOBRIN_DISCO_MUDO names. Its children load it too: one of them is what asks the disk.

import fs from 'node:fs';
import { MAQUINA } from '../motor/lib/sistema/plataforma.ts';

const REDE = '/Volumes/Rede';

MAQUINA.sistema = 'darwin';
MAQUINA.listar = async () => [{ name: 'Rede', isSymbolicLink: () => false }];

const listar = fs.readdir;
const comRede = (pasta: string, responder: (erro: Error | null, nomes: string[]) => void): void => {
  // Opening a pipe that nobody writes to holds a thread of Node's just as a lost network disk does.
  if (pasta === REDE) fs.open(process.env.QUOBRIN_DISCO_MUDO!, 'r', (erro) => responder(erro, []));
  else listar(pasta, responder);
};
Object.assign(fs, { readdir: comRede });
