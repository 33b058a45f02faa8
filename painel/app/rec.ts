// The state of the recording bar. It lies in the core because the track headers show which track is armed.

import type { EntradaDeAudio, SaidaDeAudio, TakeDeAudio } from '../../comum/api.ts';

type Rec = {
  /** The id of the armed audio track. */
  trilha: string | null;
  /** The id of the running take. */
  id: string | null;
  /** Read from the engine at each arming. */
  entradas: EntradaDeAudio[];
  saidas: SaidaDeAudio[];
  /** The name of the chosen input; empty until one is chosen. */
  fonte: string;
  canais: 1 | 2;
  /** One channel of an input that has more than two, counted from 1; null records them all. */
  canal: number | null;
  /** The timer of the level poll. */
  relogio: number | null;
  /** When the running take started, in milliseconds since 1970. */
  t0: number;
  ultimoTake: TakeDeAudio | null;
};

export const REC: Rec = {
  trilha: null,
  id: null,
  entradas: [],
  saidas: [],
  fonte: '',
  canais: 1,
  canal: null,
  relogio: null,
  t0: 0,
  ultimoTake: null,
};
