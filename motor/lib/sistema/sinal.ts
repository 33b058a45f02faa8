// How processes of ours know each other on Windows, which gives the numbers of ended processes to new ones at
// once. It tells when a process started only through PowerShell, half a second later and by a clock that people
// set. So each process keeps a named pipe open: the system removes it when the process ends, however it ends.

import { connect, createServer } from 'node:net';
import { codigoDoErro } from '../../../comum/erros.ts';

type Quem = { pid: number; inicio: number };

const canoDe = ({ pid, inicio }: Quem): string => `\\\\.\\pipe\\quobrin-${pid}-${inicio}`;

/** For this process, from now to its end. False when the system allows no pipe. */
export function darSinal(quem: Quem): Promise<boolean> {
  return new Promise((resolver) => {
    createServer((visita) => visita.destroy())
      .on('error', () => resolver(false))
      .listen(canoDe(quem), () => resolver(true))
      // It keeps no process from ending.
      .unref();
  });
}

export function temSinal(quem: Quem): Promise<boolean> {
  return new Promise((resolver) => {
    const visita = connect(canoDe(quem), () => {
      visita.destroy();
      resolver(true);
    });
    // A pipe that is busy, or closed to this account, is there all the same.
    visita.on('error', (erro) => resolver(codigoDoErro(erro) !== 'ENOENT'));
  });
}
