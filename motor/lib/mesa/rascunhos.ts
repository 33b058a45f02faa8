// Copies of the page's drafts. The browser keeps its own under the address of one port, and writes them to the disk up to a
// minute late: here each port, window and browser finds a film that was never saved, also after a crash.

import { createHash } from 'node:crypto';
import { readdir, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { CopiaDeRascunho } from '../../../comum/api.ts';
import { numero } from '../../../comum/numeros.ts';
import { escrito, registro, registros } from '../../../comum/registro.ts';
import { lerGuardado, mudarGuardado } from '../sistema/guardado.ts';
import { pastaDados } from '../sistema/plataforma.ts';

export const pastaDeRascunhos = (): string => join(pastaDados(), 'rascunhos');

/** Milliseconds for which a deletion is remembered: a browser that still has the draft would offer it again. */
const VALIDADE_DA_EXCLUSAO = 180 * 86_400_000;

export async function guardarRascunho(copia: CopiaDeRascunho): Promise<void> {
  const nome = createHash('sha1').update(copia.autor).digest('hex').slice(0, 20);
  const arquivo = join(pastaDeRascunhos(), `${nome}.json`);
  await mudarGuardado(arquivo, () => {
    const guardada = ler(arquivo);
    const ultima = guardada && venceu(guardada, copia) ? guardada : copia;
    return { texto: JSON.stringify(ultima), resultado: undefined };
  });
}

/** Deletions among them. */
export async function rascunhosGuardados(): Promise<CopiaDeRascunho[]> {
  const nomes = await readdir(pastaDeRascunhos()).catch(() => []);
  const vencidos = Date.now() - VALIDADE_DA_EXCLUSAO;
  const copias: CopiaDeRascunho[] = [];
  for (const nome of nomes.filter((um) => um.endsWith('.json'))) {
    const arquivo = join(pastaDeRascunhos(), nome);
    const copia = ler(arquivo);
    if (copia?.texto === null && copia.quando < vencidos) await rm(arquivo, { force: true });
    else if (copia) copias.push(copia);
  }
  return copias;
}

/** The film without a file on which somebody worked last: what it is called, and when it last changed. */
export async function ultimoSemArquivo(): Promise<{ nome: string; quando: number } | undefined> {
  const copias = (await rascunhosGuardados()).sort((a, b) => b.desde - a.desde);
  for (const { texto, desde } of copias) {
    const { nome, arquivo, projeto } = registro(interpretar(texto));
    const clipes = registros(registro(projeto).trilhas).flatMap((trilha) => registros(trilha.clipes));
    const midia = basename(escrito(clipes[0]?.caminho));
    if (arquivo || !midia) continue;
    return { nome: `${nome ? `"${escrito(nome)}", ` : ''}com ${midia}`, quando: desde };
  }
  return undefined;
}

/**
 * By the work itself first: one browser may delete the film as it knows it while somebody goes on with it in another. Of one
 * and the same state, what was sent last counts, also when it was overtaken on the way.
 */
function venceu(guardada: CopiaDeRascunho, copia: CopiaDeRascunho): boolean {
  return (guardada.desde - copia.desde || guardada.quando - copia.quando) > 0;
}

function interpretar(texto: string | null): unknown {
  try {
    return JSON.parse(texto ?? '');
  } catch {
    return null;
  }
}

function ler(arquivo: string): CopiaDeRascunho | null {
  const lida = lerGuardado(arquivo);
  if (!lida) return null;
  const { autor, chave, quando, desde, texto } = lida;
  // Earlier versions told that of a draft only in its text, which begins with it.
  const doTexto = /"quando":(\d+)/.exec(escrito(texto))?.[1];
  return {
    autor: escrito(autor),
    chave: escrito(chave),
    quando: numero(quando),
    desde: numero(desde ?? doTexto, numero(quando)),
    texto: typeof texto === 'string' ? texto : null,
  };
}
