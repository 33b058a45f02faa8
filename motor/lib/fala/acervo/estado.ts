// What the archive holds, in numbers, and forgetting the files that are gone.

import { join, resolve, sep } from 'node:path';
import type { EstadoDoAcervo } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { existe } from '../../sistema/existe.ts';
import { existeNoCache } from '../transcricao.ts';
import { arquivoAcervo, lerIndice, mudarIndice, ouvido } from './indice.ts';

const FALHAS_MOSTRADAS = 10;

export async function estado(): Promise<EstadoDoAcervo> {
  const indice = [...lerIndice()];
  const ouvidos = indice.flatMap(([arquivo, item]) => {
    const fala = ouvido(item);
    return fala ? [{ arquivo, ...fala }] : [];
  });
  const falhas = indice.flatMap(([arquivo, item]) => ('erro' in item ? [{ arquivo, erro: item.erro }] : []));
  let semCache = 0;
  for (const fala of ouvidos) if (!(await existeNoCache(fala.arquivo, fala))) semCache++;
  return {
    arquivos: indice.length,
    ouvidos: ouvidos.length,
    semCache,
    ...(semCache && {
      aviso: `${semCache} arquivo(s) ouvido(s) estão sem a transcrição no cache — reindexe o acervo para recuperar os tempos`,
    }),
    falhas: falhas.length,
    ...(falhas.length && { arquivosComFalha: falhas.slice(0, FALHAS_MOSTRADAS) }),
    semFala: indice.filter(([, item]) => 'semAudio' in item).length,
    horas: arredondar(ouvidos.reduce((soma, { duracao }) => soma + duracao, 0) / 3600, 2),
    palavras: ouvidos.reduce((soma, { texto }) => soma + texto.split(/\s+/).filter(Boolean).length, 0),
    arquivo: arquivoAcervo(),
  };
}

/**
 * Forgets the files of these folders that were deleted, renamed or moved away. Of a folder that isn't there itself
 * nothing is forgotten: its disk may just be unplugged.
 */
export async function faxina(pastas: string | readonly string[]): Promise<{ removidos: number }> {
  const sumidos = new Map<string, null>();
  for (const pasta of [pastas].flat()) {
    if (!(await existe(pasta))) continue;
    const inicio = join(resolve(pasta), sep);
    for (const caminho of lerIndice().keys())
      if (caminho.startsWith(inicio) && !(await existe(caminho))) sumidos.set(caminho, null);
  }
  if (sumidos.size) await mudarIndice(sumidos);
  return { removidos: sumidos.size };
}
