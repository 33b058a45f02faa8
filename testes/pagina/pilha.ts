// Turns the places in a stack trace of the minified page into places in its source.

import { existsSync, readFileSync } from 'node:fs';
import { SourceMap } from 'node:module';
import { fileURLToPath } from 'node:url';

const PAGINA = new URL('../../pagina/', import.meta.url);
const LUGAR = /http:\/\/[^/\s]+\/([\w.-]+\.js):(\d+):(\d+)/g;
/** Each is read once: for every place of a stack anew, a busy machine took a minute, in which the test heard nothing. */
const mapas = new Map<string, SourceMap>();

export function comFontes(pilha: string): string {
  return pilha.replace(LUGAR, (lugar, arquivo: string, linha: string, coluna: string) => {
    const mapa = new URL(`${arquivo}.map`, PAGINA);
    if (!existsSync(mapa)) return lugar;
    const lido = mapas.get(arquivo) ?? new SourceMap(JSON.parse(readFileSync(mapa, 'utf8')));
    mapas.set(arquivo, lido);
    // A source map counts lines and columns from 0, a stack trace from 1.
    const fonte = lido.findEntry(Number(linha) - 1, Number(coluna) - 1);
    if (!('originalSource' in fonte)) return lugar;
    return `${fileURLToPath(new URL(fonte.originalSource, mapa))}:${fonte.originalLine + 1}:${fonte.originalColumn + 1}`;
  });
}
