// What narration and music have in common, whoever makes the sound: how a request is refused, how its file
// is named and found again, and how raw sound becomes a levelled 48 kHz stereo WAV.

import { createHash } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import type { SomEntregue } from '../../../comum/api.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { emUmaLinha } from '../../../comum/texto.ts';
import { loudness, sondar } from '../analise/oraculos.ts';
import { guardarTextoNarrado } from '../fala/transcricao.ts';
import { exec } from '../programas/ff.ts';
import { existe, tamanhoDe } from '../sistema/existe.ts';
import { pastaRenders } from '../sistema/pastas.ts';
import { renomear } from '../sistema/renomear.ts';
import { ajustarGanho, ficouBaixo } from './take-ia.ts';

/** A request as it came from outside. Only the engine's own callers may choose the folder. */
export type PorConferir<Pedido> = { readonly [Campo in keyof Pedido]?: unknown } & {
  readonly pasta?: string | undefined;
};

export type Acabamento = {
  lufs: number;
  /** Applied before levelling. */
  filtros?: readonly string[];
  /** What is said in it, which is kept for its captions. A voice that is only tried gets none. */
  texto?: string;
  /** The failure of a result that has no length. */
  semDuracao: string;
};

/** A refusal that tells its caller more than the sentence. */
export class RecusaDeAudio extends Error {
  /** The system has no voices, or the local audio engine is missing. */
  readonly codigo: 'NAO_SUPORTADO' | 'INDISPONIVEL' | undefined;
  /** The ids to choose from, in place of a voice that doesn't exist. */
  readonly vozes: string[] | undefined;

  constructor(mensagem: string, { codigo, vozes }: Partial<Pick<RecusaDeAudio, 'codigo' | 'vozes'>>) {
    super(mensagem);
    this.codigo = codigo;
    this.vozes = vozes;
  }
}

export const LUFS_VOZ = -16;
export const LUFS_MUSICA = -14;
/** A smaller WAV is little more than its header. */
const MENOS_BYTES = 1024;

export const PASTA_VOZ = (): string => join(pastaRenders(), 'narracoes');
export const PASTA_TRILHA = (): string => join(pastaRenders(), 'trilhas');

export function textoParaNarrar(pedido: unknown): string {
  const texto = emUmaLinha(pedido);
  if (!texto) throw new Error('não há texto para narrar — escreva o texto na cartela e tente de novo');
  return texto;
}

/** Named by those `partes` that aren't empty, and by a digest of all that decides the sound. */
export function arquivoPara(pasta: string, partes: readonly string[], decide: readonly unknown[]): string {
  const chave = createHash('sha1').update(JSON.stringify(decide)).digest('hex').slice(0, 10);
  return resolve(pasta, `${[...partes.filter(Boolean), chave].join('-')}.wav`);
}

/**
 * What an equal request left; null when the file has to be made again, because it is missing, unreadable or of an
 * earlier version that levelled short sound wrongly.
 */
export async function jaFeito(arquivo: string, lufs: number): Promise<SomEntregue | null> {
  if (!(await existe(arquivo))) return null;
  const medido = await medir(arquivo, lufs).catch(() => null);
  if (!medido || medido.duracao <= 0 || (!medido.loudnessOk && (await ficouBaixo(arquivo, lufs))))
    return null;
  return { arquivo, ...medido, doCache: true };
}

export async function temSom(cru: string): Promise<boolean> {
  return (await tamanhoDe(cru)) >= MENOS_BYTES;
}

/** Converts and levels `cru`. Only a file that has passed its measurement gets the name `arquivo`. */
export async function acabar(cru: string, arquivo: string, como: Acabamento): Promise<SomEntregue> {
  const convertido = arquivo.replace(/\.wav$/, '.cru.wav');
  const passageiros = [convertido];
  try {
    await exec(
      [
        ...['-hide_banner', '-loglevel', 'error', '-y', '-i', cru],
        ...['-af', ['aresample=48000', ...(como.filtros ?? [])].join(',')],
        ...['-ac', '2', '-ar', '48000', '-c:a', 'pcm_s24le', convertido],
      ],
      { timeout: 300_000 },
    );
    const { arquivo: nivelado, aviso } = await ajustarGanho(convertido, { lufs: como.lufs });
    passageiros.push(nivelado);
    const medido = await medir(nivelado, como.lufs);
    if (medido.duracao <= 0) throw new Error(como.semDuracao);
    if (como.texto) await guardarTextoNarrado(nivelado, como.texto);
    await renomear(nivelado, arquivo);
    return { arquivo, ...medido, ...(aviso && { aviso }) };
  } finally {
    await apagar(...passageiros);
  }
}

/** Never fails: a file that Windows still holds open stays behind, which must not hide the work's outcome. */
export async function apagar(...arquivos: readonly string[]): Promise<void> {
  await Promise.allSettled(arquivos.map((arquivo) => rm(arquivo, { force: true })));
}

async function medir(arquivo: string, alvo: number): Promise<Omit<SomEntregue, 'arquivo'>> {
  const [sonda, volume] = await Promise.all([sondar(arquivo), loudness(arquivo, { alvo, tolerancia: 1 })]);
  return {
    duracao: arredondar(sonda.audio?.duracao ?? sonda.container ?? 0, 3),
    lufs: volume.medida ? arredondar(volume.medida.integrado, 1) : null,
    loudnessOk: volume.ok === true,
  };
}
