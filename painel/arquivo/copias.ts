// Sends the engine a copy of every draft, and a note of every deletion: see `motor/lib/mesa/rascunhos.ts`. The drafts that the
// page reads and writes are those of the browser's own storage, which answers at once, also as the page closes.

import type { CopiaDeRascunho } from '../../comum/api.ts';
import { pedir, pedirAoSair, seResponder } from '../app/motor.ts';

/** A request that outlives its page holds 64 KB at most, and some letters take three bytes. */
const CABE_AO_SAIR = 20_000;

/** The latest time that a copy was given: the clock may have been set back since. */
let ultima = 0;
let copiador: Worker | undefined;
const copiados = new Map<string, number>();

/** Without an answer the drafts are those that the browser has kept. */
export async function lerCopias(): Promise<CopiaDeRascunho[]> {
  return (await seResponder(pedir('GET /api/rascunhos')))?.rascunhos ?? [];
}

export function copiar(copia: Omit<CopiaDeRascunho, 'quando'>): void {
  const { autor, desde, texto } = copia;
  ultima = Math.max(ultima, Date.now(), desde);
  const datada = { ...copia, quando: ultima };
  // Where the clock was set back, two states of a draft may have one time.
  copiados.delete(autor);
  if ((texto ?? '').length < CABE_AO_SAIR)
    pedirAoSair('POST /api/rascunhos', datada, () => anotarCopia(autor, desde));
  // The browser has the draft, and sends it again at the next start.
  else {
    copiador ??= abrirCopiador();
    copiador.postMessage(datada);
  }
}

/** The engine has this author's draft as it was at that time. */
export function anotarCopia(autor: string, desde: number): void {
  copiados.set(autor, desde);
}

export function temCopia(autor: string, desde: number): boolean {
  return copiados.get(autor) === desde;
}

function abrirCopiador(): Worker {
  const novo = new Worker('copiador.js');
  novo.onmessage = ({ data }: MessageEvent<{ autor: string; desde: number } | null>) => {
    if (data) anotarCopia(data.autor, data.desde);
    // What the page asks itself tells the person that the engine is gone.
    else void seResponder(pedir('GET /api/ocupado'));
  };
  return novo;
}
