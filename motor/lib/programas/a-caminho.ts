// Whether whisper.cpp is being installed at this moment: the first `npm start` fetches it while the person is already at
// work. That goes on when Quobrin is closed, so a note in the tree tells of it.

import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { numero } from '../../../comum/numeros.ts';
import { registro } from '../../../comum/registro.ts';
import { donoDe, vive } from '../sistema/dono.ts';
import { gravarAtomico } from '../sistema/gravar.ts';
import { MAQUINA, type Maquina } from '../sistema/plataforma.ts';

const notaDe = ({ raiz }: Maquina): string => join(raiz, 'ferramentas', 'bin', 'whisper-instalacao.json');

export async function anotarInstalador(pid: number, maquina: Maquina = MAQUINA): Promise<void> {
  await gravarAtomico(notaDe(maquina), JSON.stringify(await donoDe(pid)));
}

export async function whisperACaminho(maquina: Maquina = MAQUINA): Promise<boolean> {
  const texto = await readFile(notaDe(maquina), 'utf8').catch(() => '');
  if (!texto) return false;
  const { pid, inicio } = registro(JSON.parse(texto));
  return vive({ pid: numero(pid), inicio: numero(inicio) });
}
