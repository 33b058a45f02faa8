// How loud the film plays a clip. The preview's mixer, and whoever asks which of two sounds is heard, read it here.

import { volumeEm } from './envelope.ts';
import { numero } from './numeros.ts';
import { trilhaSoa } from './ouvidos.ts';
import type { Clipe, Trilha } from './projeto/tipos.ts';

/** What the clip's sound is multiplied by at a second of the timeline; above 1 where the faders ask for it. */
export function ganhoDoClipe(clipe: Clipe, trilha: Trilha, trilhas: readonly Trilha[], t: number): number {
  if (clipe.mudo || !trilhaSoa(trilha, trilhas)) return 0;
  // A treated voice is as loud as it was recorded, and then gets the gain that its treatment asks for.
  const tratado = 10 ** (numero(clipe.audio?.ganho) / 20);
  return numero(clipe.volume, 1) * tratado * numero(trilha.volume, 1) * volumeEm(trilha.envelope, t);
}
