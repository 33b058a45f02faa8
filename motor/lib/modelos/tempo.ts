// How long hearing will take, from what was measured once.

import { arredondar, numero } from '../../../comum/numeros.ts';
import { type Registro, registro } from '../../../comum/registro.ts';
import { lerMedidas } from '../sistema/medidas.ts';
import { exigirId, type IdDeModelo } from './tabela.ts';

/** What a model costs, compared to `base`. */
export const FATOR_TEMPO: Readonly<Record<IdDeModelo, number>> = { base: 1, small: 3, medium: 8 };

export type Estimativa = {
  segundos: number;
  /** Seconds of work for each second of sound. */
  vezesTempoReal: number;
  medido: boolean;
  /** Where the factor comes from. */
  base: string;
};

/** For so many seconds of sound; null when nothing was measured. */
export function estimarTempo(id: string, duracao: number): Estimativa | null {
  const nome = exigirId(id);
  const medidas = medidasDeTempo() ?? {};
  const doBase = numero(registro(medidas.base).vezesTempoReal);
  if (doBase <= 0) return null;
  const { medido, vezesTempoReal } = registro(medidas[nome]);
  const vezes = medido ? numero(vezesTempoReal) : doBase * FATOR_TEMPO[nome];
  return {
    segundos: arredondar(duracao * vezes, 1),
    vezesTempoReal: arredondar(vezes, 3),
    medido: Boolean(medido),
    base: medido
      ? 'medido nesta máquina'
      : `estimado: ${FATOR_TEMPO[nome]}× o tempo medido do base (não medido, o modelo não está instalado)`,
  };
}

/** By model; null without a readable file. */
export function medidasDeTempo(): Registro | null {
  return lerMedidas('modelos-medidos');
}
