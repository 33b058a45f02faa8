// What Simple mode remembers while the page is open. The project knows nothing of it.

import type { ItemMidia } from '../../comum/api.ts';
import type { IdDeRede } from './volume.ts';

export type MusicaEscolhida = {
  /** Of the engine's copy. */
  caminho: string;
  /** As the person's own file is called. */
  nome: string;
  /** Seconds. */
  duracao: number;
};

export type Previa =
  | { s: 'gerando' }
  /** `t` is why there is none. */
  | { s: 'erro'; t: string }
  | { s: 'pronto'; arquivo: string };

type Estado = {
  /** Whether "Fazer tudo" cuts the pauses, and whether it captions the speech. */
  pausas: boolean;
  legenda: boolean;
  rede: IdDeRede;
  musica: MusicaEscolhida | null;
  previa: Previa | null;
  /** The films that an empty desk offers; null until they were asked for. */
  recentes: ItemMidia[] | null;
};

export const ESTADO: Estado = {
  pausas: true,
  legenda: true,
  rede: 'instagram',
  musica: null,
  previa: null,
  recentes: null,
};
