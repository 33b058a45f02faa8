// What the page knows of media files: the open folder, the imported ones, and those it has had measured.

import type { InfoDaMidia, ItemMidia, ItemPasta } from '../../comum/api.ts';
import { type Clipe, type Trilha, tempoParado } from '../../comum/projeto.ts';
import type { Info } from '../trilhas/chegada.ts';
import { APP } from './estado.ts';
import { pedir, recusou } from './motor.ts';

/** Milliseconds for which a file isn't asked for again that the engine couldn't measure: its disk may only be slow. */
const DESCANSO = 60_000;

/** Each path is asked for once in the life of the page, or until the engine can measure it. */
const sondas = new Map<string, Promise<void>>();
const sondadas = new Map<string, InfoDaMidia>();

export function soMidias(itens: readonly (ItemPasta | ItemMidia)[]): ItemMidia[] {
  return itens.filter((item) => item.tipo === 'video');
}

/** Empty for a file that was neither listed nor measured. */
export function infoDe(caminho: string): Info {
  return { ...sondadas.get(caminho), ...itemDe(caminho) };
}

/** The same, after asking the engine about a file that no listing describes. Never fails. */
export async function medirMidia(caminho: string): Promise<Info> {
  if (!estaMedida(caminho)) {
    if (!sondas.has(caminho)) sondas.set(caminho, sondar(caminho));
    await sondas.get(caminho);
  }
  return infoDe(caminho);
}

/** The same for a file that may have been written anew since. The engine measures only what has changed. */
export async function medirDeNovo(caminho: string): Promise<Info> {
  sondas.set(caminho, sondar(caminho));
  await sondas.get(caminho);
  return infoDe(caminho);
}

/**
 * Notes on the clips how long their files are: on a sound track as long as their sound, as in the render.
 * Null when there is nothing to wait for; never fails.
 */
export function medirClipes(lugares: readonly { trilha: Trilha; clipe: Clipe }[]): Promise<unknown> | null {
  const semMedida = lugares.filter(({ clipe }) => !clipe._duracaoArquivo && !tempoParado(clipe));
  const medir = async ({ trilha, clipe }: (typeof lugares)[number]): Promise<void> => {
    const duracao = duracaoNa(trilha, await medirMidia(clipe.caminho));
    if (duracao) clipe._duracaoArquivo = duracao;
  };
  return semMedida.length ? Promise.all(semMedida.map(medir)) : null;
}

/** How long a file is for the clips of this track; 0 where nobody knows. */
export function duracaoNa({ tipo }: Trilha, { duracao = 0, duracaoDoSom }: Info): number {
  return (tipo === 'audio' && duracaoDoSom) || duracao;
}

export function estaMedida(caminho: string): boolean {
  return infoDe(caminho).duracao !== undefined;
}

export function estaListada(caminho: string): boolean {
  return itemDe(caminho) !== undefined;
}

/** A file that the program has just made, and so knows: a listing names it first, and measures it later. */
export function apresentarMidia(item: ItemMidia): void {
  if (infoDe(item.caminho).duracao) return;
  APP.itens = [item, ...APP.itens.filter(({ caminho }) => caminho !== item.caminho)];
}

/** A file that has just been imported: it shows in the open folder until another is opened. */
export function registrarMidia(item: ItemMidia): void {
  const outro = ({ caminho }: { caminho: string }): boolean => caminho !== item.caminho;
  if (APP.itens.every(outro)) APP.itens.push(item);
  else APP.itens = APP.itens.map((antigo) => (outro(antigo) ? antigo : item));
  if (APP.entradaItens) APP.entradaItens = [...APP.entradaItens.filter(outro), item];
}

function itemDe(caminho: string): ItemMidia | undefined {
  const eEle = (item: ItemPasta | ItemMidia): item is ItemMidia =>
    item.caminho === caminho && item.tipo === 'video';
  return APP.itens.find(eEle) ?? APP.entradaItens?.find(eEle);
}

async function sondar(caminho: string): Promise<void> {
  // Without an answer the file stays usable; only its length is missing.
  const info = await pedir('GET /api/sondar', { f: caminho }).catch(() => null);
  if (!info || recusou(info)) {
    setTimeout(() => sondas.delete(caminho), DESCANSO);
    return;
  }
  sondadas.set(caminho, info);
  Object.assign(itemDe(caminho) ?? {}, info);
}
