// Which files a request may name. A path passes when it looks like what the route expects and really
// lies in a folder that the person opened, or is named by one of their projects.

import { realpath } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, parse, resolve } from 'node:path';
import { DISCO_MUDO } from '../../../comum/erros.ts';
import { RE_MIDIA } from '../../../comum/midia.ts';
import { ehEspecial } from '../sistema/existe.ts';
import { discoResponde, MAQUINA } from '../sistema/plataforma.ts';
import { dentroDe } from './permitidos/dentro.ts';
import { renovarNavegadas } from './permitidos/navegadas.ts';
import { pastaReal } from './permitidos/pasta-real.ts';
import { citadoEmProjeto, varrerProjetosSalvos } from './permitidos/projetos.ts';
import { raizesPermitidas } from './permitidos/raizes.ts';

export { dentroDe } from './permitidos/dentro.ts';
export { dirsNavegados, registrarNavegada, renovarNavegadas } from './permitidos/navegadas.ts';
export {
  liberarProjeto,
  midiasCitadas,
  registrarProjeto,
  varrerProjetosSalvos,
} from './permitidos/projetos.ts';
export { raizesPermitidas } from './permitidos/raizes.ts';

/** Subtitles as text. */
export const LEGENDA_TXT = /\.(?:srt|vtt|ass|ssa|txt)$/i;

/** What a route answers, with 403, for a path that doesn't pass; never the reason. */
export const NEGADO =
  'este arquivo não está numa pasta que o Quobrin abriu (escolha a pasta no seletor de mídia ou use um arquivo do projeto/entregas)';

/** The same, unless the disk of the path doesn't answer: then nobody knows, and the person must hear of that. */
export async function porQueNegado(caminho: unknown, negado = NEGADO): Promise<string> {
  return typeof caminho !== 'string' || (await discoResponde(caminho)) ? negado : DISCO_MUDO;
}

/** Never fails. A file that doesn't exist passes where it would if it did: the route answers 404. */
export async function caminhoPermitido(caminho: unknown, tipo: RegExp = RE_MIDIA): Promise<boolean> {
  if (typeof caminho !== 'string' || caminho.includes('\0')) return false;
  if (!isAbsolute(caminho) || !tipo.test(caminho) || !(await discoResponde(caminho))) return false;
  const real = await caminhoReal(caminho, tipo);
  // A link called "x.mp4" may lead to any file.
  if (real === null || !tipo.test(real) || (await ehEspecial(real))) return false;
  if (await liberado(caminho, real)) {
    renovarNavegadas(real);
    return true;
  }
  await varrerProjetosSalvos();
  return liberado(caminho, real);
}

/** The real path of a folder that may be written to, whether it exists yet or not; null for any other. */
export async function pastaPermitida(pasta: unknown): Promise<string | null> {
  if (typeof pasta !== 'string' || pasta.includes('\0') || !isAbsolute(pasta)) return null;
  if (!(await discoResponde(pasta))) return null;
  const real = await pastaReal(pasta);
  return (await emPastaAberta(real)) ? real : null;
}

/** The folders to which the engine confines an agent's call: the opened ones and these, as real paths. */
export async function pastasDoAgente(extras: readonly string[] = []): Promise<string[]> {
  const casa = await realOuAbsoluto(MAQUINA.casa);
  const pastas = await Promise.all([...(await raizesPermitidas()), ...extras].map(realOuAbsoluto));
  return [...new Set(pastas)].filter((pasta) => !largaDemais(pasta, casa));
}

/**
 * Footage on a disk that is away is missing, and not out of bounds. A project is not written into a folder that is gone:
 * on Linux and macOS that would make one where the disk comes back to.
 */
async function caminhoReal(caminho: string, tipo: RegExp): Promise<string | null> {
  try {
    return await realpath(caminho);
  } catch {
    const acima = dirname(caminho);
    const pasta = tipo === RE_MIDIA ? await pastaReal(acima) : await realpath(acima).catch(() => null);
    return pasta && join(pasta, basename(caminho));
  }
}

async function liberado(caminho: string, real: string): Promise<boolean> {
  return citadoEmProjeto(caminho) || citadoEmProjeto(real) || emPastaAberta(real);
}

async function emPastaAberta(real: string): Promise<boolean> {
  const casa = await realOuAbsoluto(MAQUINA.casa);
  // The likely ones first: each costs a look at its disk.
  const raizes = (await raizesPermitidas()).sort(
    (a, b) => Number(dentroDe(real, b)) - Number(dentroDe(real, a)),
  );
  for (const raiz of raizes) {
    const pasta = await realOuAbsoluto(raiz);
    if (!largaDemais(pasta, casa) && dentroDe(real, pasta)) return true;
  }
  return false;
}

function largaDemais(pasta: string, casa: string): boolean {
  return pasta === parse(pasta).root || pasta === casa;
}

async function realOuAbsoluto(pasta: string): Promise<string> {
  if (!(await discoResponde(pasta))) return resolve(pasta);
  return realpath(pasta).catch(() => resolve(pasta));
}
