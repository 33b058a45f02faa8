// The paths that an agent writes: what they mean, and whether the running call may touch them.

import { access, constants, readlink, realpath } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, resolve, sep } from 'node:path';
import { codigoDoErro } from '../comum/erros.ts';
import { ARQUIVO_DE_PROJETO } from '../comum/nomes.ts';
import { dentroDe } from '../motor/lib/mesa/permitidos.ts';
import { criarPasta } from '../motor/lib/sistema/criar-pasta.ts';
import { ehEspecial, existe } from '../motor/lib/sistema/existe.ts';
import { MAQUINA } from '../motor/lib/sistema/plataforma.ts';
import { chamada } from './chamada.ts';

/** As many links in a row as Linux follows. */
const MAIS_LINKS = 40;

/** "~" is the home folder, and a relative path starts at the working folder. */
export function abs(caminho: string | undefined): string {
  if (!caminho) throw new Error('caminho vazio');
  return resolve(caminho.startsWith('~') ? join(MAQUINA.casa, caminho.slice(1)) : caminho);
}

/**
 * The absolute path, once the running call may read or write there. `sujeito` opens the refusal: "a saída".
 * Path properties pass through here by themselves; a handler calls it for each path that it derives or defaults.
 */
export async function exigirDentroDasPastas(caminho: string, sujeito: string): Promise<string> {
  const absoluto = abs(caminho);
  const { pastas } = chamada();
  if (pastas && !(await emAlguma(absoluto, pastas)))
    throw new Error(
      `${sujeito} "${absoluto}" está fora das pastas que o Quobrin abriu — pelo Diretor só entra o que está no projeto, na pasta de Entregas, nas pastas de vídeo ou numa pasta que a pessoa abriu. Nada foi alterado.`,
    );
  if (await ehEspecial(absoluto))
    throw new Error(`${sujeito} "${absoluto}" não é um arquivo comum nem uma pasta. Nada foi alterado.`);
  return absoluto;
}

/** As `exigirDentroDasPastas`, for a project file. */
export async function exigirProjeto(caminho: string): Promise<string> {
  const arquivo = await exigirDentroDasPastas(caminho, 'o projeto');
  if (!chamada().pastas) return arquivo;
  // The Director's list holds the data folder, where a "project" could replace config.json.
  if (![arquivo, await caminhoReal(arquivo)].every((nome) => ARQUIVO_DE_PROJETO.test(nome)))
    throw new Error(`o projeto "${arquivo}" precisa terminar em .qbrn.json. Nada foi alterado.`);
  return arquivo;
}

/** Where an absolute path leads through all its links, also when it, or a link's target, doesn't exist yet. */
export async function caminhoReal(caminho: string, seguidos = 0): Promise<string> {
  const real = await realpath(caminho).catch(() => null);
  if (real !== null || dirname(caminho) === caminho) return real ?? caminho;
  const pasta = await caminhoReal(dirname(caminho), seguidos);
  const lugar = join(pasta, basename(caminho));
  const alvo = await readlink(lugar).catch(() => null);
  if (alvo === null) return lugar;
  if (seguidos === MAIS_LINKS)
    throw new Error(`o caminho "${caminho}" é um atalho que aponta para si mesmo.`);
  // Not joined: a ".." in the target must climb from where the links before it lead.
  return caminhoReal(isAbsolute(alvo) ? alvo : pasta + sep + alvo, seguidos + 1);
}

export function garantirPasta(pasta: string): Promise<void> {
  return criarPasta(pasta).catch((erro: unknown) => recusarPasta(pasta, erro));
}

/** Refuses a folder that could not be written to, before the work whose result goes there. It makes none. */
export async function exigirGravavel(pasta: string): Promise<void> {
  let existente = pasta;
  while (!(await existe(existente)) && dirname(existente) !== existente) existente = dirname(existente);
  // By the separator, a file in the folder's place is refused as well.
  await access(existente + sep, constants.W_OK).catch((erro: unknown) => recusarPasta(pasta, erro));
}

function recusarPasta(pasta: string, erro: unknown): never {
  throw new Error(
    `não consigo criar a pasta ${pasta} (${codigoDoErro(erro) ?? 'erro'}). Escolha uma pasta em que você possa gravar — por exemplo a de vídeos do usuário.`,
  );
}

async function emAlguma(caminho: string, pastas: readonly string[]): Promise<boolean> {
  const real = await caminhoReal(caminho);
  // The likely ones first: each costs a look at its disk, and a network disk may not answer at all.
  const emOrdem = pastas.toSorted((a, b) => Number(dentroDe(real, b)) - Number(dentroDe(real, a)));
  for (const pasta of emOrdem) {
    const raiz = await realpath(pasta).catch(() => resolve(pasta));
    if (dentroDe(real, raiz)) return true;
  }
  return false;
}
