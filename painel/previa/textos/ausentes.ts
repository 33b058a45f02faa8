// Leaves out of a text what the film leaves out: emoji, and letters that no font of this computer holds.

import { semAusentes } from '../../../comum/legendas.ts';
import { pedir, recusou } from '../../app/motor.ts';
import { reexibir } from '../reexibir.ts';

/** Whether a letter is missing. One that the engine was not asked about yet is shown until it answers. */
const faltam = new Map<string, boolean>();
const novas = new Set<string>();

export function legivel(texto: string): string {
  return semAusentes(texto, (letra) => {
    const falta = faltam.get(letra);
    if (falta !== undefined) return falta;
    faltam.set(letra, false);
    // One question for all letters of a paint.
    if (!novas.size) queueMicrotask(perguntar);
    novas.add(letra);
    return false;
  });
}

async function perguntar(): Promise<void> {
  // Apart, or two of them might be read as one.
  const texto = [...novas].join(' ');
  novas.clear();
  // Without an answer the letters stay: the browser may have a font for them.
  const resposta = await pedir('GET /api/letras-ausentes', { texto }).catch(() => null);
  if (!resposta || recusou(resposta) || !resposta.faltam.length) return;
  for (const letra of resposta.faltam) faltam.set(letra, true);
  reexibir();
}
