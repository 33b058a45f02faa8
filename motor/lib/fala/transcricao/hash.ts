// What a file holds, in one short name: the same video under another path is the same video. Reading
// gigabytes takes its time, so the name is remembered for as long as the file looks untouched.

import { mkdir, readFile, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { criarFila } from '../../../../comum/fila.ts';
import { registro } from '../../../../comum/registro.ts';
import { gravarInteiro } from '../../letras/imagens.ts';
import { enquantoIgual } from '../../sistema/lembrar.ts';
import { pastaDados } from '../../sistema/plataforma.ts';
import { resumoDe } from '../../sistema/resumo.ts';

export const pastaDeLeituras = (): string => join(pastaDados(), 'transcricoes');

const arquivoDaMemoria = (): string => join(pastaDeLeituras(), '_hashes.json');

/** The first 20 hexadecimal digits of the content's SHA-1. */
export async function hashDoConteudo(arquivo: string, signal?: AbortSignal): Promise<string> {
  const chave = await chaveDe(arquivo);
  const lembrado = (await lerMemoria(arquivoDaMemoria())).get(chave);
  if (lembrado) return lembrado;
  const hash = (await resumoDe(arquivo, 'sha1', signal)).slice(0, 20);
  // Forgotten, it costs another reading and nothing else.
  await lembrar(chave, hash).catch(() => {});
  return hash;
}

/** The same where it is known without reading the file; null otherwise, also for a file that isn't there. */
export async function hashLembrado(arquivo: string): Promise<string | null> {
  const chave = await chaveDe(arquivo).catch(() => null);
  return (chave && (await lerMemoria(arquivoDaMemoria())).get(chave)) || null;
}

async function chaveDe(arquivo: string): Promise<string> {
  const { size, mtimeMs } = await stat(arquivo);
  return `${arquivo}|${size}|${Math.round(mtimeMs)}`;
}

const VAZIA: ReadonlyMap<string, string> = new Map();

const lerMemoria = enquantoIgual(async (arquivo) => {
  try {
    const pares = Object.entries(registro(JSON.parse(await readFile(arquivo, 'utf8'))));
    return new Map(pares.filter((par): par is [string, string] => typeof par[1] === 'string'));
  } catch {
    return VAZIA;
  }
}, VAZIA);

/** Far more than anybody's media: an archive that didn't fit would be read whole at every look at its state. */
const LOTACAO = 40_000;
const ESQUECIDOS = 20_000;

/** Other processes are not waited for: an entry that one of them overwrites only costs another reading. */
const naFila = criarFila();

function lembrar(chave: string, hash: string): Promise<void> {
  return naFila(async () => {
    const pares = [...(await lerMemoria(arquivoDaMemoria()))];
    const memoria = new Map(pares.length > LOTACAO ? pares.slice(ESQUECIDOS) : pares).set(chave, hash);
    await mkdir(dirname(arquivoDaMemoria()), { recursive: true });
    await gravarInteiro(arquivoDaMemoria(), JSON.stringify(Object.fromEntries(memoria)));
  });
}
