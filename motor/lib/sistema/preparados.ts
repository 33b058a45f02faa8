// The folder of what is prepared from the person's media, such as edit proxies: how the files are named, and which
// of them have to go.

import { createHash } from 'node:crypto';
import { access, constants, readdir, rm, stat, utimes } from 'node:fs/promises';
import { dirname, isAbsolute, join, resolve } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import type { Versao } from '../programas/midias.ts';
import { pastaTemporaria } from './cache.ts';
import { lerConfig } from './config.ts';
import { discoResponde } from './plataforma.ts';
import { abandonado } from './uma-vez.ts';

/** A higher number makes every proxy anew. */
const VERSAO_PROXY = 5;

/** Names what the rules of `versao` make from this version of a file. */
export function chaveDeCache(
  arquivo: string,
  { size, mtimeMs }: Versao,
  versao: number = VERSAO_PROXY,
): string {
  const identidade = `${arquivo}|${size}|${Math.round(mtimeMs)}|v${versao}`;
  return createHash('sha1').update(identidade).digest('hex');
}

/** The folder that the person has chosen. While its disk is away, or takes no files, the temporary one serves. */
export async function pastaCacheProxies(): Promise<string> {
  const { pastaCache } = lerConfig();
  const escolhida = typeof pastaCache === 'string' && pastaCache.trim() && resolve(pastaCache.trim());
  const serve = escolhida && (await discoResponde(escolhida)) && (await aceitaArquivos(escolhida));
  return serve ? escolhida : pastaTemporaria('quobrin-proxies');
}

/** Why no proxy could be kept in this choice of `pastaCache`. Null for a good one, and for none. */
export async function defeitoDaPastaCache(escolha: unknown): Promise<string | null> {
  const pasta = typeof escolha === 'string' && escolha.trim();
  if (!pasta) return null;
  // A relative path, "~/cache" too, would be made in whatever folder the engine was started from.
  if (!isAbsolute(pasta)) return `a pasta do cache precisa de um caminho completo: ${pasta}`;
  return (await aceitaArquivos(pasta)) ? null : `não consigo gravar em ${pasta} — escolha outra pasta`;
}

/** A folder that isn't there yet is made with the first proxy, so its nearest existing ancestor decides. */
async function aceitaArquivos(pasta: string): Promise<boolean> {
  try {
    await access(pasta, constants.W_OK | constants.X_OK);
    return (await stat(pasta)).isDirectory();
  } catch (erro) {
    return codigoDoErro(erro) === 'ENOENT' && dirname(pasta) !== pasta && aceitaArquivos(dirname(pasta));
  }
}

/** Most systems note the last use of a file once a day, or never. */
export async function marcarUso(proxy: string): Promise<void> {
  const dados = await stat(proxy).catch(() => null);
  if (dados) await utimes(proxy, new Date(), dados.mtime).catch(() => {});
}

const PRONTO = /^[0-9a-f]{40}\.(?:mp4|m4a|jpg)$/;

/** Deletes all that was made, and tells how many files. What is being made stays, like any other file. */
export async function limparCacheProxies(): Promise<number> {
  const pasta = await pastaCacheProxies();
  const nomes = await readdir(pasta).catch(() => []);
  const apagados = await Promise.all(
    nomes.map(async (nome) => (PRONTO.test(nome) || (await abandonado(nome))) && apagar(join(pasta, nome))),
  );
  return apagados.filter(Boolean).length;
}

/** Megabytes; what is no number above 0 sets no limit. */
export function limiteDoCache(): unknown {
  return lerConfig().limiteCacheMB ?? 2048;
}

/** Deletes what was not used for longest until the rest fits the limit. Never fails. */
export async function podarCacheProxies(): Promise<void> {
  const limite = limiteDoCache();
  if (typeof limite !== 'number' || limite <= 0) return;
  try {
    const pasta = await pastaCacheProxies();
    const nomes = await readdir(pasta);
    const prontos = nomes.filter((nome) => PRONTO.test(nome)).map((nome) => join(pasta, nome));
    await reduzir(await Promise.all(prontos.map(examinar)), limite * 1024 * 1024);
  } catch {
    // Without knowing them all there is no telling which to delete. The next proxy brings another try.
  }
}

type Proxy = { caminho: string; bytes: number; uso: number };

async function examinar(caminho: string): Promise<Proxy> {
  const { size, atimeMs, mtimeMs } = await stat(caminho);
  return { caminho, bytes: size, uso: atimeMs || mtimeMs };
}

async function reduzir(proxies: readonly Proxy[], limite: number): Promise<void> {
  let total = proxies.reduce((soma, { bytes }) => soma + bytes, 0);
  const doMaisAntigo = proxies.toSorted((a, b) => a.uso - b.uso);
  // Never the last one used: the page would ask for it again at once, and again lose it.
  for (const { caminho, bytes } of doMaisAntigo.slice(0, -1)) {
    if (total <= limite) return;
    if (await apagar(caminho)) total -= bytes;
  }
}

/** False for what resists, such as a film that Windows is still playing. */
function apagar(caminho: string): Promise<boolean> {
  // Whatever is gone already counts: two proxies that end together both look for room.
  return rm(caminho, { force: true }).then(
    () => true,
    () => false,
  );
}
