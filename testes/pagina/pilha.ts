// Turns the places in a stack trace of the minified page into places in its source.

import { existsSync, readFileSync } from 'node:fs';
import { SourceMap } from 'node:module';
import { fileURLToPath } from 'node:url';

const PAGINA = new URL('../../pagina/', import.meta.url);
const LUGAR = /http:\/\/[^/\s]+\/([\w.-]+\.js):(\d+):(\d+)/g;

export function comFontes(pilha: string): string {
  return pilha.replace(LUGAR, (lugar, arquivo: string, linha: string, coluna: string) => {
    const mapa = new URL(`${arquivo}.map`, PAGINA);
    if (!existsSync(mapa)) return lugar;
    // A source map counts lines and columns from 0, a stack trace from 1.
    const fonte = new SourceMap(JSON.parse(readFileSync(mapa, 'utf8'))).findEntry(
      Number(linha) - 1,
      Number(coluna) - 1,
    );
    if (!('originalSource' in fonte)) return lugar;
    return `${fileURLToPath(new URL(fonte.originalSource, mapa))}:${fonte.originalLine + 1}:${fonte.originalColumn + 1}`;
  });
}
