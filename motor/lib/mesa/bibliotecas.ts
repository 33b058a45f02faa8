// Tells when the person has changed something in the folders of their fonts and looks.

import { createHash } from 'node:crypto';
import { stat } from 'node:fs/promises';
import * as luts from '../clipe/luts.ts';
import * as fontes from '../letras/fontes.ts';

/** Another text after each change. No file is opened for it, so the page may ask whenever its window comes to the front. */
export async function estadoDasBibliotecas(): Promise<string> {
  const arquivos = [...(await luts.daPessoa()), ...fontes.listar()];
  const versoes = arquivos.map(async ({ caminho }) => {
    const dados = await stat(caminho).catch(() => null);
    return [caminho, dados?.mtimeMs, dados?.size];
  });
  return createHash('sha1')
    .update(JSON.stringify(await Promise.all(versoes)))
    .digest('hex');
}
