// The text of the skills that are switched on, as it goes into the Director's instructions.

import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { comecoDe } from '../../../../comum/texto.ts';
import { dir, listar } from './indice.ts';
import { PRINCIPAL } from './montar.ts';

/** Characters. The block goes along with every request that the Director makes. */
export const TETO_DIRETOR = 16_000;

export type BlocoDeSkills = {
  texto: string;
  nomes: string[];
  cortado: boolean;
  /** Characters before the cut. */
  total: number;
  teto: number;
};

export async function ativas(): Promise<{ id: string; nome: string; texto: string }[]> {
  const ligadas = (await listar()).filter(({ ativa }) => ativa);
  return Promise.all(
    ligadas.map(async ({ id, nome }) => ({ id, nome, texto: await textoDe(join(dir(), id)) })),
  );
}

/** A block that had to be cut says so at its end, for the Director to tell the person. */
export async function instrucaoParaDiretor(teto = TETO_DIRETOR): Promise<BlocoDeSkills> {
  const skills = await ativas();
  const inteiro = skills
    .map(({ id, nome, texto }) => `\n### Skill "${nome}" (id ${id})\n${texto.trim()}\n`)
    .join('');
  const total = inteiro.length;
  const medidas = { nomes: skills.map(({ nome }) => nome), total, teto };
  if (total <= teto) return { texto: inteiro, cortado: false, ...medidas };
  const aviso = `[AVISO: as skills ligadas somam ${total} caracteres e o teto é ${teto} — o texto foi cortado aqui. Diga ao usuário para desligar skills ou encurtá-las.]`;
  return { texto: `${comecoDe(inteiro, teto)}\n${aviso}\n`, cortado: true, ...medidas };
}

async function textoDe(pasta: string): Promise<string> {
  const partes: string[] = [];
  try {
    for await (const caminho of arquivosDe(pasta)) {
      const texto = await readFile(join(pasta, caminho), 'utf8');
      if (caminho === PRINCIPAL) partes.unshift(texto);
      else partes.push(`\n--- ${caminho} ---\n${texto}`);
    }
  } catch {
    // The rest of this skill is lost, but the Director still gets what was read, and the other skills.
  }
  return partes.join('\n');
}

/** Relative paths, depth first and by name. Links are passed over. */
async function* arquivosDe(pasta: string, dentro = ''): AsyncGenerator<string> {
  const entradas = await readdir(join(pasta, dentro), { withFileTypes: true });
  for (const entrada of entradas.sort((a, b) => (a.name < b.name ? -1 : 1))) {
    if (entrada.isDirectory()) yield* arquivosDe(pasta, `${dentro}${entrada.name}/`);
    else if (entrada.isFile()) yield dentro + entrada.name;
  }
}
