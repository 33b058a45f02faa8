// Where the edit proxy of a file lies.

import { join } from 'node:path';
import { RE_IMAGEM } from '../../../../comum/midia.ts';
import type { Versao } from '../../programas/midias.ts';
import { chaveDeCache, pastaCacheProxies } from '../../sistema/preparados.ts';

/** A higher number makes the copies of all photos anew, which takes but a moment. */
const VERSAO_DA_FOTO = 7;

/** Where the file's proxy is, or will be: it has a picture or only sound. */
export async function alvosDoProxy(
  arquivo: string,
  versao: Versao,
): Promise<{ chave: string; mp4: string; m4a: string }> {
  const chave = chaveDeCache(arquivo, versao, RE_IMAGEM.test(arquivo) ? VERSAO_DA_FOTO : undefined);
  const base = join(await pastaCacheProxies(), chave);
  return { chave, mp4: `${base}.mp4`, m4a: `${base}.m4a` };
}

/** Where the film of the places is, or will be, in which the picture is see-through: its proxy shows black there. */
export async function alvoDosFuros(arquivo: string, versao: Versao): Promise<string> {
  return join(await pastaCacheProxies(), `${chaveDeCache(`${arquivo}|furos`, versao)}.mp4`);
}
