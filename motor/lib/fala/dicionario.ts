// Looks words up in the lists that ferramentas/gerar-dicionarios.ts has written: a graph of letters, read as it lies in the
// file. A list of two million forms takes less than 2 MB, and loads in some milliseconds.

import { existsSync, readFileSync } from 'node:fs';
import { gunzipSync } from 'node:zlib';
import { recursos } from '../sistema/plataforma.ts';

const NADA = Buffer.alloc(0);
const grafos = new Map<string, Buffer>();

/** `palavra` of the letters a to z, at least one. Of a language without a list nothing is known. */
export function noDicionario(lista: string, palavra: string): boolean {
  const grafo = grafos.get(lista) ?? ler(lista);
  grafos.set(lista, grafo);
  return grafo.length > 0 && tem(grafo, palavra);
}

function ler(lista: string): Buffer {
  const arquivo = recursos('dicionarios', `${lista}.gz`);
  return existsSync(arquivo) ? gunzipSync(readFileSync(arquivo)) : NADA;
}

/** See `emGrafo` for what each number holds. */
function tem(grafo: Buffer, palavra: string): boolean {
  let lugar = 0;
  let acaba = false;
  for (let i = 0; i < palavra.length; i++) {
    if (i > 0 && lugar === 0) return false;
    let seta = grafo.readUInt32LE(4 * lugar);
    while ((seta & 31) !== palavra.charCodeAt(i) - 97) {
      if (seta & 64) return false;
      seta = grafo.readUInt32LE(4 * ++lugar);
    }
    acaba = (seta & 32) > 0;
    lugar = seta >>> 7;
  }
  return acaba;
}
