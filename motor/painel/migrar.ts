// Older versions kept the person's data inside the app, where an update would delete them.

import { chmod, cp, mkdir, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { existe } from '../lib/sistema/existe.ts';
import { pastaDados, raiz } from '../lib/sistema/plataforma.ts';
import { renomear } from '../lib/sistema/renomear.ts';

const ITENS = ['config.json', 'aprendizado.json', 'projetos', 'transcricoes'];

/** Copies what is not in the data folder yet. A copy that fails is tried again at the next start. */
export async function migrarDados(de: string = join(raiz(), 'ENTREGAS'), para = pastaDados()): Promise<void> {
  for (const nome of ITENS) await copiar(join(de, nome), join(para, nome)).catch(() => {});
}

async function copiar(antigo: string, novo: string): Promise<void> {
  if (!(await existe(antigo)) || (await existe(novo))) return;
  await mkdir(dirname(novo), { recursive: true });
  // Under another name first: half a copy would count as done at the next start.
  const parcial = `${novo}.${process.pid}.tmp`;
  try {
    await cp(antigo, parcial, { recursive: true });
    if (novo.endsWith('config.json')) await chmod(parcial, 0o600);
    await renomear(parcial, novo);
  } finally {
    await rm(parcial, { recursive: true, force: true });
  }
}
