// The texts that the page translates, as `npm run textos` lists them.

import { join } from 'node:path';
import { raiz } from '../motor/lib/sistema/plataforma.ts';
import { rodarPrograma } from '../motor/lib/sistema/processo.ts';

type Marcado = { chave: string; onde: string[] };

/** `deOnde` chooses them by a place such as "painel/cromo/menus.ts:14". */
export async function textosMarcados(deOnde = /^/): Promise<string[]> {
  const script = join(raiz(), 'ferramentas/textos.mjs');
  const { status, stdout, stderr } = await rodarPrograma(process.execPath, [script, '--json'], {
    maxBuffer: 2 ** 24,
  });
  if (status !== 0) throw new Error(`the texts can't be listed:\n${stderr}`);
  const marcados: Marcado[] = JSON.parse(String(stdout));
  return marcados.filter(({ onde }) => onde.some((um) => deOnde.test(um))).map(({ chave }) => chave);
}
