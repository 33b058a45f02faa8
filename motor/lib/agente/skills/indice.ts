// The skills on disk: a folder for each, and the index that holds their order and their switches. The engine
// and the agent interface both write here, so the index and the folders change only under the index's lock.

import { existsSync, rmSync } from 'node:fs';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { dirname, join, resolve, sep } from 'node:path';
import type { Skill } from '../../../../comum/api.ts';
import { codigoDoErro } from '../../../../comum/erros.ts';
import { numero } from '../../../../comum/numeros.ts';
import { escrito, type Registro, registros } from '../../../../comum/registro.ts';
import { lerGuardado, mudarGuardado } from '../../sistema/guardado.ts';
import { pastaDados } from '../../sistema/plataforma.ts';
import { renomear } from '../../sistema/renomear.ts';
import { type Montada, PRINCIPAL } from './montar.ts';

export function dir(): string {
  return join(pastaDados(), 'skills');
}

/** In the order of their import. A skill whose folder was deleted by hand is forgotten here. */
export async function listar(): Promise<Skill[]> {
  const skills = lerIndice();
  if (skills.every(noDisco)) return skills;
  // Looked at again under the lock: another process may be in the middle of replacing that folder.
  return mudarIndice((atuais) => {
    const presentes = atuais.filter(noDisco);
    return { skills: presentes, resultado: presentes };
  });
}

export function ativar(id: string, ativa: boolean): Promise<Skill> {
  return mudarIndice((skills) => {
    const skill = skills.find((outra) => outra.id === id);
    if (!skill)
      throw new Error(`a skill "${id}" não existe — veja a lista em Configurações › Minhas skills e modelos`);
    skill.ativa = ativa;
    return { skills, resultado: skill };
  });
}

export function remover(id: string): Promise<true> {
  return mudarIndice((skills) => {
    if (!skills.some((skill) => skill.id === id)) throw new Error(`a skill "${id}" não existe`);
    if (!idValido(id)) throw new Error('id inválido');
    rmSync(join(dir(), id), { recursive: true, force: true });
    return { skills: skills.filter((skill) => skill.id !== id), resultado: true };
  });
}

/** The files are written aside and swapped in whole: a failed import leaves the earlier one as it was. */
export async function gravarSkill({ id, nome, origem, textos, tamanho }: Montada): Promise<Skill> {
  await mkdir(dir(), { recursive: true, mode: 0o700 });
  const obra = await mkdtemp(join(dir(), '.importando-'));
  try {
    const nova = join(obra, 'nova');
    await gravarTextos(nova, textos);
    return await mudarIndice(async (skills) => {
      await trocarPasta(join(dir(), id), nova, join(obra, 'antiga'));
      const { ativa = true, importadaEm = new Date().toISOString() } =
        skills.find((outra) => outra.id === id) ?? {};
      const skill = { id, nome, origem, tamanho, arquivos: textos.size, ativa, importadaEm };
      return { skills: [...skills.filter((outra) => outra.id !== id), skill], resultado: skill };
    });
  } finally {
    await rm(obra, { recursive: true, force: true });
  }
}

function arquivoDoIndice(): string {
  return join(dir(), 'indice.json');
}

function lerIndice(): Skill[] {
  return registros(lerGuardado(arquivoDoIndice(), ({ skills }) => Array.isArray(skills))?.skills).map(
    lerSkill,
  );
}

function lerSkill(lida: Registro): Skill {
  return {
    id: escrito(lida.id),
    nome: escrito(lida.nome),
    origem: escrito(lida.origem),
    tamanho: numero(lida.tamanho),
    arquivos: numero(lida.arquivos),
    ativa: lida.ativa !== false,
    importadaEm: escrito(lida.importadaEm),
  };
}

type Mudado<R> = { skills: Skill[]; resultado: R };

function mudarIndice<R>(mudar: (skills: Skill[]) => Mudado<R> | Promise<Mudado<R>>): Promise<R> {
  return mudarGuardado(arquivoDoIndice(), async () => {
    const { skills, resultado } = await mudar(lerIndice());
    return { texto: JSON.stringify({ versao: 1, skills }, null, 2), resultado };
  });
}

function noDisco({ id }: Skill): boolean {
  return idValido(id) && existsSync(join(dir(), id, PRINCIPAL));
}

/** The index is a file that anybody may have edited: an id must name a folder directly inside ours. */
function idValido(id: string): boolean {
  return /^[^./\\][^/\\]*$/.test(id);
}

async function gravarTextos(pasta: string, textos: Montada['textos']): Promise<void> {
  for (const [caminho, dados] of textos) {
    const arquivo = resolve(pasta, caminho);
    if (!arquivo.startsWith(resolve(pasta) + sep))
      throw new Error(`"${caminho}" sairia da pasta da skill — recusado`);
    try {
      await mkdir(dirname(arquivo), { recursive: true, mode: 0o700 });
      // On a disk that ignores letter case, "skill.md" must not replace "SKILL.md".
      await writeFile(arquivo, dados, { mode: 0o600, flag: 'wx' });
    } catch (erro) {
      throw new Error(`não consegui gravar "${caminho}" na pasta da skill (${codigoDoErro(erro) ?? 'erro'})`);
    }
  }
}

async function trocarPasta(pasta: string, nova: string, antiga: string): Promise<void> {
  const havia = existsSync(pasta);
  if (havia) await renomear(pasta, antiga);
  try {
    await renomear(nova, pasta);
  } catch (erro) {
    if (havia) await renomear(antiga, pasta);
    throw erro;
  }
}
