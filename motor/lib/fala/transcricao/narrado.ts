// Of a narration that the program has made, the text is known. Whisper only tells when each of its words is said: names and rare
// words would come back misspelt. The texts don't lie among the readings, which the person may delete to make room.

import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { corrigirPalavras } from '../../../../comum/cartelas.ts';
import { gravarAtomico } from '../../sistema/gravar.ts';
import { pastaDados } from '../../sistema/plataforma.ts';
import { nivelEntre } from './fala.ts';
import type { Leitura, Registro } from './guardadas.ts';
import { hashDoConteudo } from './hash.ts';

const arquivoDoTexto = (hash: string): string => join(pastaDados(), 'narracoes', `${hash}.txt`);

export async function guardarTextoNarrado(arquivo: string, texto: string): Promise<void> {
  await gravarAtomico(arquivoDoTexto(await hashDoConteudo(arquivo)), texto);
}

/** Null for what somebody has recorded. */
export function textoNarrado(hash: string): Promise<string | null> {
  return readFile(arquivoDoTexto(hash), 'utf8').catch(() => null);
}

/** The written words at the times at which they were heard. There is nothing to hear them again for. */
export function comTextoNarrado(
  ouvida: Leitura,
  texto: string,
  niveis: readonly number[],
): Pick<Registro, 'cru' | 'guiada'> {
  const fim = ouvida.palavras.at(-1)?.ate ?? 0;
  const escritas = corrigirPalavras({ inicio: 0, fim, palavras: ouvida.palavras }, texto);
  const palavras = escritas?.map(({ texto, de, ate }) => ({
    texto,
    de,
    ate,
    nivel: nivelEntre(niveis, { de, ate }),
  }));
  const cru = { ...ouvida, palavras: palavras ?? ouvida.palavras };
  return { cru, guiada: { ...cru, prompt: null } };
}
