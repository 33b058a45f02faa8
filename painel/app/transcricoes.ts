// What the engine has heard in the project's files. The words stay in the page for as long as it is open.

import type { Falas } from '../../comum/falas.ts';
import { estadoDuradouro } from './aviso.ts';
import { APP } from './estado.ts';
import { pedir, seResponder } from './motor.ts';

const lendo = new Map<string, Promise<void>>();
const ouvindo = new Map<string, Promise<unknown>>();

/** Resolved when the file's words are in `APP.transcricoes`, if it was heard before. Nothing is heard for it. */
export function lerTranscricao(caminho: string): Promise<void> {
  return APP.transcricoes[caminho] ? Promise.resolve() : ler(caminho);
}

/** What was heard by now in any file. */
export function falasConhecidas(): Falas {
  return new Map(Object.entries(APP.transcricoes).map(([caminho, { palavras }]) => [caminho, palavras]));
}

export function lendoTranscricao(caminho: string): boolean {
  return lendo.has(caminho);
}

export function estaOuvindo(caminho: string): boolean {
  return ouvindo.has(caminho);
}

/**
 * For whoever has the engine hear a file: the status line says `texto`, or what `ouvir` puts in its place, until it ends.
 * A second hearing of the same file waits for the first, and then finds its words kept.
 */
export async function enquantoOuve<T>(
  caminho: string,
  texto: string,
  ouvir: (dizer: (texto: string) => void) => Promise<T>,
): Promise<T> {
  while (ouvindo.has(caminho)) await ouvindo.get(caminho)?.catch(() => {});
  const { dizer, acabar } = estadoDuradouro(texto);
  const escuta = ouvir(dizer);
  ouvindo.set(caminho, escuta);
  try {
    return await escuta;
  } finally {
    ouvindo.delete(caminho);
    acabar();
    // One that was asked for before may bring the old words.
    await lendo.get(caminho);
    await ler(caminho);
  }
}

/** For a file that was written anew. The words stay where the engine finds the same recording in it, or doesn't answer. */
export async function relerTranscricao(caminho: string): Promise<void> {
  const antes = APP.transcricoes[caminho];
  if (!antes) return;
  const agora = await seResponder(pedir('GET /api/transcricao', { caminho, idioma: 'auto' }));
  // It may have been heard meanwhile.
  if (!agora || APP.transcricoes[caminho] !== antes) return;
  if ('palavras' in agora) APP.transcricoes[caminho] = agora;
  else delete APP.transcricoes[caminho];
}

function ler(caminho: string): Promise<void> {
  const leitura = lendo.get(caminho) ?? pedirLeitura(caminho).finally(() => lendo.delete(caminho));
  lendo.set(caminho, leitura);
  return leitura;
}

async function pedirLeitura(caminho: string): Promise<void> {
  const guardada = await seResponder(pedir('GET /api/transcricao', { caminho, idioma: 'auto' }));
  if (guardada && 'palavras' in guardada) APP.transcricoes[caminho] = guardada;
}
