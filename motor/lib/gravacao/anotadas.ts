// The takes that are being recorded, noted in the data folder. An engine that ends, or a computer that loses its power, forgets
// them, while their files lie on the disk: whoever stops such a take then asks the next engine, which finds it here.

import { mkdir, readdir, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { chave } from '../../../comum/a-traduzir.ts';
import { registro } from '../../../comum/registro.ts';
import { esteProcesso, lerDono, vive } from '../sistema/dono.ts';
import { gravarAtomico } from '../sistema/gravar.ts';
import { lerJson } from '../sistema/ler-json.ts';
import { pastaDados } from '../sistema/plataforma.ts';

export const PAROU_SOZINHA = chave(
  'a gravação PAROU SOZINHA aos {n} s. O take tem só o que foi gravado até ali.',
);

/** A take that can't be noted is recorded all the same. */
export async function anotar(id: string, nota: object): Promise<void> {
  try {
    await mkdir(pasta(), { recursive: true, mode: 0o700 });
    await gravarAtomico(arquivoDe(id), JSON.stringify({ ...nota, dono: await esteProcesso() }));
  } catch {
    // Only its rescue is lost.
  }
}

/** Empty for a take that was stopped, or never known. */
export async function anotada(id: string): Promise<Record<string, unknown>> {
  return registro(await lerJson(arquivoDe(id)));
}

export async function riscar(id: string): Promise<void> {
  // What stays behind is a note of some bytes.
  await rm(arquivoDe(id), { force: true }).catch(() => {});
}

/** For a take that has left nothing on the disk: nobody is asked about it again. */
export async function semResgate(id: string, erro: string): Promise<never> {
  await riscar(id);
  throw new Error(erro);
}

/** The takes whose recorder no longer lives. */
export async function orfas(): Promise<string[]> {
  const nomes = await readdir(pasta()).catch(() => []);
  const ids = nomes.filter((nome) => nome.endsWith('.json')).map((nome) => nome.slice(0, -'.json'.length));
  const mortas = await Promise.all(ids.map(async (id) => !(await vive(lerDono((await anotada(id)).dono)))));
  return ids.filter((_, i) => mortas[i]);
}

const pasta = (): string => join(pastaDados(), 'em-gravacao');
/** The id may come from a request, and leads nowhere else. */
const arquivoDe = (id: string): string => join(pasta(), `${basename(id)}.json`);
