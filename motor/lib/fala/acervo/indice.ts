// The index of the speech archive: what is known of each media file that was listened to. It holds text
// only; when each word is said stays with the transcriptions.

import { join } from 'node:path';
import { numero } from '../../../../comum/numeros.ts';
import { ehRegistro, escrito, type Registro, registro } from '../../../../comum/registro.ts';
import { lerGuardado, mudarGuardado } from '../../sistema/guardado.ts';
import { pastaDados } from '../../sistema/plataforma.ts';

/** `id` changes with the file. */
export type Item = { id: string } & Conhecido;

export type Conhecido =
  Ouvido | { semAudio: true } | { semAudio: true; semFala: true; duracao: number } | { erro: string };

/** With its language and model, the transcription is found again. */
export type Ouvido = { duracao: number; texto: string; idioma: string; modelo: string };

/** By the path of the file. */
export type Indice = ReadonlyMap<string, Item>;

export const arquivoAcervo = (): string => join(pastaDados(), 'acervo.json');

export function ouvido(item: Item | undefined): (Ouvido & { id: string }) | null {
  return item && 'texto' in item ? item : null;
}

/** Never fails: an index that can't be read is empty. */
export function lerIndice(): Indice {
  try {
    return new Map(Object.entries(lerItens()).map(([caminho, item]) => [caminho, lerItem(registro(item))]));
  } catch {
    return new Map();
  }
}

/**
 * Sets entries, or takes those away that are null. All others are written as they stand in the file at this
 * moment: another program may be listening to other folders.
 */
export function mudarIndice(mudancas: ReadonlyMap<string, Item | null>): Promise<void> {
  return mudarGuardado(arquivoAcervo(), () => {
    const itens = new Map(Object.entries(lerItens()));
    for (const [caminho, item] of mudancas) {
      if (item) itens.set(caminho, item);
      else itens.delete(caminho);
    }
    const indice = { versao: 1, itens: Object.fromEntries(itens) };
    return { texto: JSON.stringify(indice), resultado: undefined };
  });
}

function lerItens(): Registro {
  return registro(lerGuardado(arquivoAcervo(), ({ itens }) => ehRegistro(itens))?.itens);
}

function lerItem({ id, texto, erro, semFala, duracao, idioma, modelo }: Registro): Item {
  const comum = { id: escrito(id) };
  if (erro) return { ...comum, erro: escrito(erro) };
  if (texto)
    return {
      ...comum,
      texto: escrito(texto),
      duracao: numero(duracao),
      idioma: escrito(idioma),
      modelo: escrito(modelo),
    };
  if (semFala) return { ...comum, semAudio: true, semFala: true, duracao: numero(duracao) };
  return { ...comum, semAudio: true };
}
