// What the caches take on disk, and emptying them.

import { readdir, stat, unlink } from 'node:fs/promises';
import { join } from 'node:path';
import type { MedidaDePasta } from '../../comum/api.ts';
import { numero } from '../../comum/numeros.ts';
import { pastaDeLeituras } from '../lib/fala/transcricao.ts';
import { lerConfig } from '../lib/sistema/config.ts';
import { limiteDoCache, limparCacheProxies, pastaCacheProxies } from '../lib/sistema/preparados.ts';
import type { Familia } from './rota.ts';

export const CACHE = {
  'GET /api/cache-info': {
    async atender() {
      return {
        proxies: await medir(await pastaCacheProxies()),
        transcricao: await medir(pastaDeLeituras()),
        limiteMB: numero(limiteDoCache()),
        aceleracaoHardware: lerConfig().aceleracaoHardware !== false,
      };
    },
  },
  'POST /api/cache-limpar': {
    async atender({ lerCorpo }) {
      const { alvo } = await lerCorpo();
      // Anything but `transcricao`, also a missing target, empties the proxies.
      const apagados = await (alvo === 'transcricao' ? limparTranscricoes() : limparCacheProxies());
      return { apagados };
    },
  },
} satisfies Familia;

/**
 * Subfolders and what they hold count for nothing, and a folder that can't be read measures as
 * zero files and zero bytes instead of failing the request.
 */
async function medir(pasta: string): Promise<MedidaDePasta> {
  const arquivos = await arquivosDe(pasta);
  return { pasta, arquivos: arquivos.length, bytes: arquivos.reduce((soma, { bytes }) => soma + bytes, 0) };
}

/**
 * Takes each file directly in the folder, whatever its name, and counts only those that really
 * went.
 */
async function limparTranscricoes(): Promise<number> {
  let apagados = 0;
  for (const { caminho } of await arquivosDe(pastaDeLeituras())) {
    // What resists, such as a file open in another program, stays.
    await unlink(caminho).then(
      () => apagados++,
      () => {},
    );
  }
  return apagados;
}

/** Those directly in the folder; none of one that can't be read. */
async function arquivosDe(pasta: string): Promise<{ caminho: string; bytes: number }[]> {
  const nomes = await readdir(pasta).catch(() => []);
  const achados = await Promise.all(
    nomes.map(async (nome) => {
      const caminho = join(pasta, nome);
      // `stat` follows links, so a link to a file counts with the size of its target, while
      // `unlink` on the same path removes just the link. A file that vanishes after the listing
      // gives null and is left out.
      const dados = await stat(caminho).catch(() => null);
      // A list of one or none for each name, which `flat` then joins, so that folders and vanished
      // files leave no gap.
      return dados?.isFile() ? [{ caminho, bytes: dados.size }] : [];
    }),
  );
  return achados.flat();
}
