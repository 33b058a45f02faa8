// What a file holds, in one short name: the same video under another path is the same video. Reading
// gigabytes takes its time, so the name is remembered for as long as the file looks untouched.

import { mkdir, readFile, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { registro } from '../../../comum/projeto/registro.ts';
import { naVez } from '../guardado.ts';
import { gravarInteiro } from '../imagens.ts';
import { pastaDados } from '../plataforma.ts';
import { resumoDe } from '../resumo.ts';

export const pastaDeLeituras = (): string => join(pastaDados(), 'transcricoes');

const arquivoDaMemoria = (): string => join(pastaDeLeituras(), '_hashes.json');

/** The first 20 hexadecimal digits of the content's SHA-1. */
export async function hashDoConteudo(arquivo: string, signal?: AbortSignal): Promise<string> {
  const { size, mtimeMs } = await stat(arquivo);
  const chave = `${arquivo}|${size}|${Math.round(mtimeMs)}`;
  const lembrado = (await lerMemoria()).get(chave);
  if (lembrado) return lembrado;
  const hash = (await resumoDe(arquivo, 'sha1', signal)).slice(0, 20);
  // Forgotten, it costs another reading and nothing else.
  await lembrar(chave, hash).catch(() => {});
  return hash;
}

async function lerMemoria(): Promise<Map<string, string>> {
  const texto = await readFile(arquivoDaMemoria(), 'utf8').catch(() => '{}');
  try {
    const pares = Object.entries(registro(JSON.parse(texto)));
    return new Map(pares.filter((par): par is [string, string] => typeof par[1] === 'string'));
  } catch {
    return new Map();
  }
}

const LOTACAO = 4000;
const ESQUECIDOS = 2000;

function lembrar(chave: string, hash: string): Promise<void> {
  return naVez(async () => {
    const pares = [...(await lerMemoria())];
    const memoria = new Map(pares.length > LOTACAO ? pares.slice(ESQUECIDOS) : pares).set(chave, hash);
    await mkdir(dirname(arquivoDaMemoria()), { recursive: true });
    await gravarInteiro(arquivoDaMemoria(), JSON.stringify(Object.fromEntries(memoria)));
  });
}
