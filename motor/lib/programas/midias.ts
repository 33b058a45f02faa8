// What the page is told about a media file: the size as displayed, the length, sound and colour. Asked of
// ffprobe once per version of the file.

import type { Stats } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { InfoDaMidia } from '../../../comum/api.ts';
import { emComum } from '../sistema/uma-vez.ts';
import { abrirSondador } from './midias/ao-lado.ts';
import { perguntar } from './midias/perguntar.ts';

/** Tells one version of a file from the next. */
export type Versao = Pick<Stats, 'size' | 'mtimeMs'>;

const SONDAS_POR_VEZ = 4;
/** So few files are probed in this process; more go to one of their own. */
const POUCAS = 8;
const MAXIMO_LEMBRADAS = 5000;
const RECENTE = 10 * 60 * 1000;
/** Milliseconds for which a file is left alone whose probe gave no answer. */
const DESCANSO = 60_000;

/** The file asked about longest ago first. A file that can't be read is remembered too. */
const lembradas = new Map<string, { info: InfoDaMidia | null; vista: number }>();
/** Until when each of the others is left alone. */
const descansam = new Map<string, number>();
const juntos = emComum<InfoDaMidia | null | undefined>();

type Opcoes = {
  /** Asks again, and at once, about a file that nothing is known of: the disk may only have been slow. */
  insistir?: boolean;
  /** Who asks ffprobe. */
  sondador?: { perguntar: typeof perguntar };
};

/**
 * Null for what is missing or can't be read; undefined where the probe gave no answer, which says nothing about
 * the file. `versao` spares a look at the disk.
 */
export async function sondarMidia(
  arquivo: string,
  versao?: Versao,
  { insistir = false, sondador = { perguntar } }: Opcoes = {},
): Promise<InfoDaMidia | null | undefined> {
  const atual = versao ?? (await stat(arquivo).catch(() => null));
  if (!atual) return null;
  const lembrada = midiaLembrada(arquivo, atual);
  if (lembrada || !(insistir || faltaSondar(arquivo, atual))) return lembrada;
  const chave = chaveDe(arquivo, atual);
  const info = await juntos(chave, () => sondador.perguntar(arquivo));
  if (info === undefined) descansam.set(chave, Date.now() + DESCANSO);
  else lembrar(chave, info);
  return info;
}

/** Whether it is time to ask about this version. */
export function faltaSondar(arquivo: string, versao: Versao): boolean {
  const chave = chaveDe(arquivo, versao);
  return !lembradas.has(chave) && Date.now() >= (descansam.get(chave) ?? 0);
}

/** What is known without asking anybody; undefined for a version that no probe has told of. */
export function midiaLembrada(arquivo: string, versao: Versao): InfoDaMidia | null | undefined {
  const chave = chaveDe(arquivo, versao);
  const lembrada = lembradas.get(chave);
  if (lembrada) lembrar(chave, lembrada.info);
  return lembrada?.info;
}

/** What is known of each, in order, four probes at a time. Once `sinal` fires it gives up the rest. */
export async function sondarTodas(
  midias: readonly { caminho: string; versao: Versao }[],
  sinal?: AbortSignal,
): Promise<(InfoDaMidia | null | undefined)[]> {
  const infos = midias.map(({ caminho, versao }) => midiaLembrada(caminho, versao));
  const novas = midias
    .map((midia, i) => ({ ...midia, i }))
    .filter(({ caminho, versao }) => faltaSondar(caminho, versao));
  const ajudante = novas.length > POUCAS ? abrirSondador() : undefined;
  const fila = novas.values();
  const atender = async (): Promise<void> => {
    for (const { caminho, versao, i } of fila) {
      if (sinal?.aborted) return;
      infos[i] = await sondarMidia(caminho, versao, ajudante && { sondador: ajudante });
    }
  };
  await Promise.all(Array.from({ length: SONDAS_POR_VEZ }, atender));
  ajudante?.fechar();
  return infos;
}

function chaveDe(arquivo: string, { size, mtimeMs }: Versao): string {
  return `${arquivo}|${Math.round(mtimeMs)}|${size}`;
}

/** Forgets the oldest, but nothing recent: a folder with more files than that would never be known whole. */
function lembrar(chave: string, info: InfoDaMidia | null): void {
  const agora = Date.now();
  lembradas.delete(chave);
  lembradas.set(chave, { info, vista: agora });
  for (const [antiga, { vista }] of lembradas) {
    if (lembradas.size <= MAXIMO_LEMBRADAS || vista > agora - RECENTE) break;
    lembradas.delete(antiga);
  }
}
