// The texts that the page translates, as `npm run textos` lists them.

import { join } from 'node:path';
import { raiz } from '../motor/lib/sistema/plataforma.ts';
import { rodarPrograma } from '../motor/lib/sistema/processo.ts';

export async function textosMarcados(): Promise<string[]> {
  const script = join(raiz(), 'ferramentas/textos.mjs');
  const { status, stdout, stderr } = await rodarPrograma(process.execPath, [script, '--json'], {
    maxBuffer: 2 ** 24,
  });
  if (status !== 0) throw new Error(`the texts can't be listed:\n${stderr}`);
  return JSON.parse(String(stdout)).map(({ chave }: { chave: string }) => chave);
}
