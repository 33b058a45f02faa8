// What becomes of the settings when the page sends some of them. A value that can't be used is dropped or
// reset without a word: the page sends what its fields hold.

import { realpath, stat } from 'node:fs/promises';
import { isAbsolute, parse } from 'node:path';
import type { AjustesDoVeo } from '../../../../comum/api.ts';
import { numero } from '../../../../comum/numeros.ts';
import { type Registro, registro } from '../../../../comum/registro.ts';
import { MAQUINA } from '../plataforma.ts';

/** US$ a day for generated video, until the person says otherwise. */
export const TETO_VEO = 5;

/**
 * The request with only those media folders that may be used. Apart from the change itself, which others
 * wait for: a network disk that is gone answers after a minute, or never.
 */
export async function conferirPastas(pedido: Registro): Promise<Registro> {
  if (!Object.hasOwn(pedido, 'pastasMidia')) return pedido;
  const { pastasMidia } = pedido;
  return { ...pedido, pastasMidia: await pastasQuePodem(Array.isArray(pastasMidia) ? pastasMidia : []) };
}

export function mudar(atual: Registro, pedido: Registro): Registro {
  // Copied key by key with `=`, a setting called "__proto__" would change the record's nature.
  const nova: Registro = { ...atual, ...pedido };
  if (typeof nova.cartelaFinal !== 'boolean') delete nova.cartelaFinal;
  if (Object.hasOwn(pedido, 'veo'))
    nova.veo = limitesDoVeo({ ...registro(atual.veo), ...registro(pedido.veo) });
  return nova;
}

async function pastasQuePodem(pedidas: readonly unknown[]): Promise<string[]> {
  const casa = await realpath(MAQUINA.casa).catch(() => null);
  const aceitas: string[] = [];
  for (const pasta of pedidas)
    if (typeof pasta === 'string' && (await podeAbrir(pasta, casa))) aceitas.push(pasta);
  return aceitas;
}

/** Whole disks and the whole home hold more than the person meant to show. */
async function podeAbrir(pasta: string, casa: string | null): Promise<boolean> {
  if (!isAbsolute(pasta)) return false;
  try {
    const real = await realpath(pasta);
    return real !== parse(real).root && real !== casa && (await stat(real)).isDirectory();
  } catch {
    return false;
  }
}

export function limitesDoVeo({ teto, modelo }: Registro): AjustesDoVeo {
  const dolares = numero(teto, TETO_VEO);
  const limites = { teto: dolares >= 0 ? dolares : TETO_VEO };
  return typeof modelo === 'string' && /^veo-[\w.-]+$/.test(modelo) ? { ...limites, modelo } : limites;
}
