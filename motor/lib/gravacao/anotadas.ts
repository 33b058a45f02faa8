// The takes that are being recorded, noted on the disk. An engine that ends forgets them, while their files lie
// whole on the disk: whoever stops such a take then asks the next engine, which finds it here.

import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { registro } from '../../../comum/registro.ts';
import { pastaTemporaria } from '../sistema/cache.ts';
import { gravarAtomico } from '../sistema/gravar.ts';

/** A take that can't be noted is recorded all the same. */
export async function anotar(id: string, nota: object): Promise<void> {
  await arquivoDe(id)
    .then((arquivo) => gravarAtomico(arquivo, JSON.stringify(nota)))
    .catch(() => {});
}

/** Empty for a take that was stopped, or never known. */
export async function anotada(id: string): Promise<Record<string, unknown>> {
  // The id comes from a request.
  if (!/^\w+$/.test(id)) return {};
  return registro(JSON.parse(await readFile(await arquivoDe(id), 'utf8').catch(() => '{}')));
}

export async function riscar(id: string): Promise<void> {
  // What stays behind is a note of some bytes in the temporary folder.
  await rm(await arquivoDe(id), { force: true }).catch(() => {});
}

async function arquivoDe(id: string): Promise<string> {
  return join(await pastaTemporaria('quobrin-gravacoes'), `${id}.json`);
}
