// Whether whisper.cpp is being installed at this moment: the first `npm start` fetches it while the person is already at
// work. That goes on when Quobrin is closed, so a note in the tree tells of it.

import { join } from 'node:path';
import { donoDe, lerDono, vive } from '../sistema/dono.ts';
import { gravarAtomico } from '../sistema/gravar.ts';
import { lerJson } from '../sistema/ler-json.ts';
import { MAQUINA, type Maquina } from '../sistema/plataforma.ts';

const notaDe = ({ raiz }: Maquina): string => join(raiz, 'ferramentas', 'bin', 'whisper-instalacao.json');

export async function anotarInstalador(pid: number, maquina: Maquina = MAQUINA): Promise<void> {
  await gravarAtomico(notaDe(maquina), JSON.stringify(await donoDe(pid)));
}

export async function whisperACaminho(maquina: Maquina = MAQUINA): Promise<boolean> {
  return vive(lerDono(await lerJson(notaDe(maquina))));
}
