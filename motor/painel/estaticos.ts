// The page's own files.

import { readFile, stat } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { extname, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { responder } from '../lib/mesa/http.ts';
import { MIME } from '../lib/mesa/mime.ts';
import { dentroDe } from '../lib/mesa/permitidos.ts';

/** The build writes the page beside the engine. */
const PAGINA = fileURLToPath(new URL('../../pagina/', import.meta.url));

const SEM_GUARDAR = {
  'Cache-Control': 'no-store, no-cache, must-revalidate',
  Pragma: 'no-cache',
  Expires: '0',
};

export async function servirPagina(
  caminho: string,
  resposta: ServerResponse,
  pagina: string = PAGINA,
): Promise<void> {
  const alvo = resolve(pagina, caminho === '/' ? 'index.html' : caminho.slice(1));
  if (!dentroDe(alvo, pagina) || !(await ehArquivo(alvo)))
    return responder(resposta, 404, 'não encontrado', 'text/plain');
  // After an update the browser must not run the old page against the new engine.
  for (const [nome, valor] of Object.entries(SEM_GUARDAR)) resposta.setHeader(nome, valor);
  responder(resposta, 200, await readFile(alvo), MIME.get(extname(alvo)) ?? 'application/octet-stream');
}

async function ehArquivo(caminho: string): Promise<boolean> {
  return (await stat(caminho).catch(() => null))?.isFile() ?? false;
}
