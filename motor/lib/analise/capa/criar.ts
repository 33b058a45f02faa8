// The whole way from a video to its cover files.

import { rm, stat } from 'node:fs/promises';
import { basename, dirname, join, parse } from 'node:path';
import type { CapasCriadas } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { type Amostra, candidatos, pastaNova, semImagem } from './candidatos.ts';
import { desenhar, garantirPasta, type Molde, prepararMolde } from './montar.ts';
import { lerQuantas, type OpcoesDeCapa, recusa, validar } from './opcoes.ts';

/** The folders are written to wherever they lie: the caller keeps them among those that are allowed. */
export type OpcoesDeCriacao = OpcoesDeCapa & {
  nome?: string | undefined;
  pasta?: string | undefined;
  dirTrabalho?: string | undefined;
  /** No further frame is taken and no further cover is written once it fires. */
  signal?: AbortSignal;
};

/** Characters of a cover's name that leave room for its number, and for the partial file's mark, on any disk. */
const MAIOR_BASE = 200;

export async function criar(video: string, opcoes: OpcoesDeCriacao = {}): Promise<CapasCriadas> {
  const ficha = await stat(video).catch(() => null);
  if (!ficha) throw new Error(`não achei o vídeo: ${video}`);
  if (!ficha.size)
    throw recusa(`o vídeo "${basename(video)}" está vazio (0 byte) — exporte-o de novo e tente outra vez`);
  const molde = await prepararMolde(validar(opcoes, { quantas: true }));
  if (opcoes.pasta) await garantirPasta(opcoes.pasta);

  const dirTrabalho = opcoes.dirTrabalho ?? pastaNova();
  try {
    return await desenharCapas(video, molde, { ...opcoes, dirTrabalho });
  } catch (erro) {
    // Only an answer names the new folder, so after a failure nobody else could remove its frames.
    if (!opcoes.dirTrabalho) await rm(dirTrabalho, { recursive: true, force: true });
    throw erro;
  }
}

async function desenharCapas(video: string, molde: Molde, opcoes: OpcoesDeCriacao): Promise<CapasCriadas> {
  const quantas = lerQuantas(opcoes.quantas);
  const { dirTrabalho: dir, signal } = opcoes;
  const achados = await candidatos(video, { quantos: Math.max(2 * quantas, 6), dir, signal });
  const semCandidatoBom = !achados.candidatos.length;
  const quadros: (Amostra & { nota?: number })[] = semCandidatoBom ? achados.descartados : achados.candidatos;
  if (!quadros.length) throw new Error('não consegui extrair nenhum quadro deste vídeo');

  const base = paraNomeDeArquivo(opcoes.nome || parse(video).name).slice(0, MAIOR_BASE);
  const capas: CapasCriadas['capas'] = [];
  for (const [i, { arquivo, segundo, brilho, borrao, nota }] of quadros.slice(0, quantas).entries()) {
    signal?.throwIfAborted();
    const destino = join(opcoes.pasta || dirname(video), `${base}-capa-${i + 1}.png`);
    const capa = await desenhar(molde, arquivo, destino);
    capas.push({ ...capa, segundo, brilho, borrao, ...(nota !== undefined && { nota }) });
  }
  return {
    capas,
    duracao: arredondar(achados.duracao, 2),
    analisados: achados.candidatos.length + achados.descartados.length,
    descartados: achados.descartados.map(semImagem),
    semCandidatoBom,
    pastaTrabalho: achados.dir,
  };
}

/** Covers are uploaded to sites, so their names keep to the plainest letters. */
export const paraNomeDeArquivo = (nome: string): string => nome.replace(/[^\w.-]+/g, '-');
