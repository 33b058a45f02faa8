// How long clips last. A project's files are measured when it is loaded, so that no rule has to wait.

import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { RE_IMAGEM } from '../../comum/midia.ts';
import { type Clipe, duracaoNaTimeline, fimDoClipe, type Projeto, tempoParado } from '../../comum/projeto.ts';
import { SondaInterrompida } from '../../motor/lib/programas/ff.ts';
import { type InfoDeMidia, sondar } from '../../motor/lib/programas/sonda.ts';
import { ehEspecial } from '../../motor/lib/sistema/existe.ts';

type Medida = Pick<InfoDeMidia, 'duracao' | 'temAudio'>;

/** By path, size and time of change: a call that only reads saves none of them in the project. */
const medidos = new Map<string, Medida>();
/** By path: why a file that may be in order has no length. */
const interrompidas = new Map<string, SondaInterrompida>();

/** Refuses what has no length, a photo too. The probe's own words never reach the agent. */
export async function medir(arquivo: string): Promise<InfoDeMidia> {
  const info = (await ehEspecial(arquivo))
    ? null
    : await sondar(arquivo).catch((erro: unknown) => {
        if (erro instanceof SondaInterrompida) throw erro;
        return null;
      });
  if (!info?.duracao) throw info?.largura && RE_IMAGEM.test(arquivo) ? ehFoto(arquivo) : ilegivel(arquivo);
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

/**
 * Stores the length of its file in each clip that lacks it, and notes a film without sound: whether a film is
 * heard decides which captions are its own.
 */
export async function medirClipes({ trilhas }: Projeto): Promise<void> {
  const porMedir = trilhas
    .flatMap(({ clipes }) => clipes)
    .filter((clipe) => !medido(clipe) && !RE_IMAGEM.test(clipe.caminho));
  for (const arquivo of new Set(porMedir.map(({ caminho }) => caminho))) {
    // The refusal is left to `dur`: the clip of a lost file can still be removed.
    interrompidas.delete(arquivo);
    const medida = await medidaDoArquivo(arquivo).catch((erro: unknown) => {
      if (erro instanceof SondaInterrompida) interrompidas.set(arquivo, erro);
      return null;
    });
    if (!medida) continue;
    const campos = { _duracaoArquivo: medida.duracao, ...(!medida.temAudio && { _canais: 0 }) };
    for (const clipe of porMedir) if (clipe.caminho === arquivo) Object.assign(clipe, campos);
  }
}

/** For a call that names this second of a clip's file: another program may have exported that again, and it is longer by now. */
export async function medirAte(clipe: Clipe, segundo: number): Promise<void> {
  const antes = clipe._duracaoArquivo;
  if (!antes || segundo <= antes) return;
  const medida = await medidaDoArquivo(clipe.caminho).catch(() => null);
  if (medida) clipe._duracaoArquivo = Math.max(antes, medida.duracao);
}

/** Timeline seconds of a clip of a loaded project. A clip that a tool adds must bring its `_duracaoArquivo`. */
export function dur(clipe: Clipe): number {
  exigirMedida(clipe);
  return duracaoNaTimeline(clipe);
}

/** The timeline second at which such a clip ends. */
export function fimDe(clipe: Clipe): number {
  exigirMedida(clipe);
  return fimDoClipe(clipe);
}

/** Where the last of these clips ends; 0 for none. */
export function fimDosClipes(clipes: readonly Clipe[]): number {
  return Math.max(0, ...clipes.map(fimDe));
}

export function fimDoVideo({ trilhas }: Projeto): number {
  return fimDosClipes(trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : [])));
}

function exigirMedida(clipe: Clipe): void {
  if (!tempoParado(clipe) && !medido(clipe))
    throw interrompidas.get(clipe.caminho) ?? ilegivel(clipe.caminho);
}

function medido(clipe: Clipe): boolean {
  return Number.isFinite(clipe._duracaoArquivo);
}

async function medidaDoArquivo(arquivo: string): Promise<Medida> {
  const { size, mtimeMs } = await stat(arquivo);
  const chave = `${arquivo}|${size}|${mtimeMs}`;
  const medida = medidos.get(chave) ?? (await medir(arquivo));
  medidos.set(chave, medida);
  return medida;
}

function ehFoto(arquivo: string): Error {
  return new Error(
    `"${basename(arquivo)}" é uma imagem em ordem, mas as ferramentas só recebem vídeo e áudio — a pessoa pode pô-la no editor do Quobrin, como clipe ou como marca d'água. Nada foi alterado.`,
  );
}

function ilegivel(arquivo: string): Error {
  return new Error(
    `não consegui ler "${basename(arquivo)}" como vídeo ou áudio — informe um arquivo de mídia (mp4, mov, mkv, webm, wav, mp3, m4a, flac…) que abra em um player. Nada foi alterado.`,
  );
}
