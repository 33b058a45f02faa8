// Ready speed ramps: a few points joined by straight lines, laid over a clip of any length.

import { chave } from './a-traduzir.ts';
import { limitar, numero } from './numeros.ts';
import { escreverPontos, VELOCIDADE_MAX, VELOCIDADE_MIN } from './velocidade.ts';

export type Modelo = {
  nome: string;
  dica: string;
  /** Fraction of the clip's source length, and the speed there. */
  nos: readonly (readonly [number, number])[];
};

export const MODELOS: Readonly<Record<string, Modelo>> = {
  impacto: {
    nome: chave('Impacto'),
    dica: chave('câmera lenta no meio: o momento que importa dura mais'),
    nos: [
      [0, 1],
      [0.4, 1],
      [0.47, 0.3],
      [0.6, 0.3],
      [0.67, 1],
      [1, 1],
    ],
  },
  freada: {
    nome: chave('Freada'),
    dica: chave('chega acelerado e freia suave até o tempo normal'),
    nos: [
      [0, 3],
      [0.45, 3],
      [0.75, 1],
      [1, 1],
    ],
  },
  arrancada: {
    nome: chave('Arrancada'),
    dica: chave('começa lento e dispara'),
    nos: [
      [0, 0.5],
      [0.25, 0.5],
      [0.55, 3],
      [1, 3],
    ],
  },
  chegada: {
    nome: chave('Chegada'),
    dica: chave('hyperlapse que aterrissa no tempo real (transição de abertura)'),
    nos: [
      [0, 4],
      [0.3, 4],
      [0.5, 1],
      [1, 1],
    ],
  },
  saida: {
    nome: chave('Saída'),
    dica: chave('tempo real que escapa em hyperlapse (transição de fechamento)'),
    nos: [
      [0, 1],
      [0.5, 1],
      [0.7, 4],
      [1, 4],
    ],
  },
  onda: {
    nome: chave('Onda'),
    dica: chave('lento, rápido, lento — respiração de montagem'),
    nos: [
      [0, 0.5],
      [0.5, 3],
      [1, 0.5],
    ],
  },
  soco: {
    nome: chave('Soco'),
    dica: chave('estalo rápido seguido de câmera lenta (velocity edit)'),
    nos: [
      [0, 1],
      [0.44, 1],
      [0.5, 3],
      [0.56, 0.25],
      [0.72, 0.25],
      [0.82, 1],
      [1, 1],
    ],
  },
  // Flat, so it becomes the clip's constant speed, which ends at 4.
  hyperlapse: {
    nome: chave('Hyperlapse'),
    dica: chave('4× constante: percurso, preparo, montagem'),
    nos: [
      [0, 4],
      [1, 4],
    ],
  },
};

export function lista(): { id: string; nome: string; dica: string }[] {
  return Object.entries(MODELOS).map(([id, { nome, dica }]) => ({ id, nome, dica }));
}

/** The preset as an envelope for a clip that uses `bruta` seconds of its file. */
export function aplicar(id: string, bruta: unknown): string {
  const modelo = achar(id);
  if (!modelo) {
    const opcoes = Object.keys(MODELOS).join(', ');
    throw new Error(`modelo de rampa "${id}" não existe — opções: ${opcoes}`);
  }
  const duracao = Math.max(0.2, numero(bruta));
  return escreverPontos(
    modelo.nos.map(([fracao, v]) => ({
      t: fracao * duracao,
      v: limitar(v, VELOCIDADE_MIN, VELOCIDADE_MAX),
    })),
  );
}

/** The one speed of a flat preset, which serves a clip better as its constant speed; null otherwise. */
export function constante(id: string): number | null {
  const nos = achar(id)?.nos;
  const v = nos?.[0]?.[1];
  return nos && v !== undefined && nos.every((no) => Math.abs(no[1] - v) <= 1e-9) ? v : null;
}

function achar(id: string): Modelo | undefined {
  return Object.hasOwn(MODELOS, id) ? MODELOS[id] : undefined;
}
