// Where the page keeps the texts of its drafts: in the browser's storage, which answers at once, also as the page closes.
// That holds some hundred films. What has no room there is kept in memory, as the engine has a copy.

import { numero } from '../../comum/numeros.ts';
import { escrito, type Registro, registro } from '../../comum/registro.ts';
import { apagarGuardado, chavesGuardadas, guardar, lerGuardado, lerJson } from '../kit/armazenamento.ts';
import { temCopia } from './copias.ts';

/** Alone, it is the key of the single draft that older versions kept. */
export const CHAVE_RASCUNHO = 'quobrin.rascunho';

const naMemoria = new Map<string, string>();

export function chaves(): string[] {
  return [...new Set([...guardadas(), ...naMemoria.keys()])];
}

export function lerTexto(chave: string): string | null {
  return lerGuardado(chave) ?? naMemoria.get(chave) ?? null;
}

/** Empty for what is absent or damaged. */
export function lerRegistro(chave: string): Registro {
  return registro(lerJson(lerTexto(chave)));
}

export function tirar(chave: string): void {
  naMemoria.delete(chave);
  apagarGuardado(chave);
}

/** The oldest drafts of which the engine has a copy make room. False when that is not enough. */
export function por(chave: string, texto: string): boolean {
  let coube = guardar(chave, texto);
  const outras = coube ? [] : guardadas().filter((outra) => outra !== chave);
  const copiadas = outras
    .map((outra) => ({ outra, d: lerRegistro(outra) }))
    .filter(({ d }) => temCopia(autorDe(d), numero(d.quando)))
    .sort((a, b) => numero(a.d.quando) - numero(b.d.quando));
  for (const { outra } of copiadas) {
    if (coube) break;
    porNaMemoria(outra, lerGuardado(outra) ?? '');
    apagarGuardado(outra);
    coube = guardar(chave, texto);
  }
  if (coube) naMemoria.delete(chave);
  return coube;
}

/** For a text that the engine has. */
export function porNaMemoria(chave: string, texto: string): void {
  naMemoria.set(chave, texto);
}

/** Who wrote a draft: a session, or for those of older versions what else tells them apart. */
export function autorDe({ autor, quando, nome, arquivo }: Registro): string {
  return escrito(autor) || `${escrito(quando)} ${escrito(arquivo) || escrito(nome)}`;
}

function guardadas(): string[] {
  return chavesGuardadas().filter(
    (chave) => chave === CHAVE_RASCUNHO || chave.startsWith(`${CHAVE_RASCUNHO}:`),
  );
}
