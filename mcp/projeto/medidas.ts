// How long clips last. A project's files are measured when it is loaded, so that no rule has to wait.

import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { RE_IMAGEM } from '../../comum/midia.ts';
import { type Clipe, duracaoClipe, type Projeto, tempoParado } from '../../comum/projeto.ts';
import { type InfoDeMidia, sondar } from '../../motor/lib/programas/sonda.ts';
import { ehEspecial } from '../../motor/lib/sistema/existe.ts';

/** Lengths by path, size and time of change: a call that only reads saves none of them in the project. */
const medidos = new Map<string, number>();

/** Refuses what has no length, a photo too. The probe's own words never reach the agent. */
export async function medir(arquivo: string): Promise<InfoDeMidia> {
  const info = (await ehEspecial(arquivo)) ? null : await sondar(arquivo).catch(() => null);
  if (!info?.duracao) throw ilegivel(arquivo);
  return info;
}

/** Refuses an in point that leaves nothing of a file of this length. */
export function exigirEntrada(arquivo: string, duracao: number, entrada: number): void {
  if (entrada > duracao - 0.1)
    throw new Error(
      `entrada=${entrada} passa do fim de ${basename(arquivo)}, que dura ${duracao.toFixed(2)} s (entrada é o segundo do ARQUIVO onde o clipe começa). Nada foi alterado.`,
    );
}

/** Refuses an out point beyond the end of a file of this length. */
export function exigirSaida(arquivo: string, duracao: number, saida: number): void {
  const fim = duracao.toFixed(2);
  if (saida > duracao + 0.05)
    throw new Error(
      `saida=${saida} passa do fim de ${basename(arquivo)}, que dura ${fim} s. Use saida até ${fim} ou omita. Nada foi alterado.`,
    );
}

/** Stores the length of its file in each clip that lacks it. */
export async function medirClipes({ trilhas }: Projeto): Promise<void> {
  const porMedir = trilhas
    .flatMap(({ clipes }) => clipes)
    .filter((clipe) => !medido(clipe) && !RE_IMAGEM.test(clipe.caminho));
  for (const arquivo of new Set(porMedir.map(({ caminho }) => caminho))) {
    // The refusal is left to `dur`: the clip of a lost file can still be removed.
    const duracao = await duracaoDoArquivo(arquivo).catch(() => null);
    if (duracao === null) continue;
    for (const clipe of porMedir) if (clipe.caminho === arquivo) clipe._duracaoArquivo = duracao;
  }
}

/** Timeline seconds of a clip of a loaded project. A clip that a tool adds must bring its `_duracaoArquivo`. */
export function dur(clipe: Clipe): number {
  if (!tempoParado(clipe) && !medido(clipe)) throw ilegivel(clipe.caminho);
  return duracaoClipe(clipe);
}

/** The timeline second at which a clip ends. */
export function fimDe(clipe: Clipe): number {
  return clipe.inicio + dur(clipe);
}

/** Where the last of these clips ends; 0 for none. */
export function fimDosClipes(clipes: readonly Clipe[]): number {
  return Math.max(0, ...clipes.map(fimDe));
}

export function fimDoVideo({ trilhas }: Projeto): number {
  return fimDosClipes(trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : [])));
}

/** Where the last clip or card of any track ends. */
export function duracaoTotal({ trilhas }: Projeto): number {
  const fins = trilhas.flatMap(({ clipes, textos }) => [
    fimDosClipes(clipes),
    ...textos.map(({ fim }) => fim),
  ]);
  return Math.max(0, ...fins);
}

function medido(clipe: Clipe): boolean {
  return Number.isFinite(clipe._duracaoArquivo);
}

async function duracaoDoArquivo(arquivo: string): Promise<number> {
  const { size, mtimeMs } = await stat(arquivo);
  const chave = `${arquivo}|${size}|${mtimeMs}`;
  const duracao = medidos.get(chave) ?? (await medir(arquivo)).duracao;
  medidos.set(chave, duracao);
  return duracao;
}

function ilegivel(arquivo: string): Error {
  return new Error(
    `não consegui ler "${basename(arquivo)}" como vídeo ou áudio — informe um arquivo de mídia (mp4, mov, mkv, webm, wav, mp3, m4a, flac…) que abra em um player. Nada foi alterado.`,
  );
}
