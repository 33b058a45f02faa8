// What a word is, as far as the vocabulary needs to know. Capitals don't tell a name: captions are written in them, and
// German nouns too.

import { readFileSync } from 'node:fs';
import { gunzipSync } from 'node:zlib';
import { recursos } from '../sistema/plataforma.ts';
import { normalizar } from './fonetica.ts';

/** The commonest words of the interface's languages, as `normalizar` writes them. */
let comuns: ReadonlySet<string> | undefined;

/** Whether the text holds nothing but ordinary words. */
export function soComuns(texto: string): boolean {
  comuns ??= new Set(
    gunzipSync(readFileSync(recursos('palavras-comuns.gz')))
      .toString()
      .split('\n'),
  );
  return normalizar(texto)
    .split(/\s+/)
    .every((palavra) => comuns!.has(palavra));
}

/** As `normalizar`, with the accents. */
export function comAcentos(texto: string): string {
  return texto
    .normalize('NFC')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}\s]/gu, '')
    .trim();
}

/** Articles and the like, which stand beside a name and are no part of it. */
const FUNCAO = new Set(
  (
    'o a os as um uma de do da dos das no na nos nas em e ou que se por para pra com ' +
    'the of an el la los las ' +
    'y del al un una ' +
    'le les une des du et au aux ' +
    'der die das den dem des ein eine und ' +
    'il lo gli i uno di della dei ' +
    'yang dan di ke dari'
  ).split(' '),
);

export function ehFuncao(palavra: string): boolean {
  return FUNCAO.has(normalizar(palavra));
}
