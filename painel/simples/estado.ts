// What Simple mode remembers while the page is open. The loudness and the music are the project's: see `volume.ts`.

import type { ItemMidia } from '../../comum/api.ts';

export type Previa =
  | { s: 'gerando' }
  /** `t` is why there is none. */
  | { s: 'erro'; t: string }
  | { s: 'pronto'; arquivo: string };

type Estado = {
  /** Whether "Fazer tudo" cuts the pauses, and whether it captions the speech. */
  pausas: boolean;
  legenda: boolean;
  previa: Previa | null;
  /** The films that an empty desk offers; null until they were asked for. */
  recentes: ItemMidia[] | null;
};

export const ESTADO: Estado = {
  pausas: true,
  legenda: true,
  previa: null,
  recentes: null,
};
