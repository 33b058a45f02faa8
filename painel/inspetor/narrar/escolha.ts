// The voice and the speed that the person narrated with last, kept in the browser's storage.

import { VELOCIDADE_DA_FALA } from '../../../comum/limites.ts';
import { numero } from '../../../comum/numeros.ts';
import { escrito, registro } from '../../../comum/registro.ts';
import { guardar, lerJsonGuardado } from '../../kit/armazenamento.ts';

export type Escolha = { voz: string; velocidade: number };

const GUARDADA_EM = 'qb-narrar';

/**
 * Stays undefined until the first `escolha` call reads the storage; later reads come from here.
 */
let atual: Escolha | undefined;

export function escolha(): Readonly<Escolha> {
  atual ??= lerEscolha();
  return atual;
}

export function lembrar(parte: Partial<Escolha>): void {
  // Merges into a new object, so remembering a voice keeps the speed, and an object handed out
  // earlier doesn't change.
  atual = { ...escolha(), ...parte };
  guardar(GUARDADA_EM, JSON.stringify(atual));
}

function lerEscolha(): Escolha {
  const guardada = registro(lerJsonGuardado(GUARDADA_EM));
  const velocidade = numero(guardada.velocidade);
  // NaN fails both comparisons, so it gets the default, as does a speed out of range, which isn't
  // clamped to the nearest end.
  const vale = velocidade >= VELOCIDADE_DA_FALA.min && velocidade <= VELOCIDADE_DA_FALA.max;
  return { voz: escrito(guardada.voz), velocidade: vale ? velocidade : VELOCIDADE_DA_FALA.padrao };
}
