// Transform keyframes: where the view of a clip stands at a moment, so that the movement on screen is
// the movement in the file.

import { arredondar, limitar, numero } from './numeros.ts';
import type { Chave, NomeDeCurva } from './projeto/tipos.ts';
import { type Registro, registros } from './registro.ts';

export const PADRAO = { escala: 1, x: 0, y: 0, rotacao: 0, opacidade: 1 };

export type Campo = keyof typeof PADRAO;
export type Valores = Record<Campo, number>;
export const CAMPOS: readonly Campo[] = ['escala', 'x', 'y', 'rotacao', 'opacidade'];
const GEOMETRIA: readonly Campo[] = ['escala', 'x', 'y', 'rotacao'];

/** How a segment travels, for its fraction from 0 to 1. */
export const CURVAS: Readonly<Record<NomeDeCurva, (f: number) => number>> = {
  linear: (f) => f,
  entrar: (f) => f * f,
  sair: (f) => f * (2 - f),
  ambos: (f) => f * f * (3 - 2 * f),
};

/** Differences below this are no movement. */
const MINIMO = 0.001;

/** A raw list as full keyframes in time order; with `duracao`, a single one holds for the whole clip. */
export function chaves(lista: unknown, duracao?: number | null): Chave[] {
  const prontas = registros(lista)
    .map(completar)
    .sort((a, b) => a.t - b.t);
  const [unica] = prontas;
  return unica && prontas.length === 1 && duracao ? [unica, { ...unica, t: duracao }] : prontas;
}

/**
 * The keys on which the view between two moments depends: those within, and the nearest on either side, from
 * and to which it moves. The list is in time order.
 */
export function chavesVistas<Uma extends { t: number }>(
  lista: readonly Uma[],
  de: number,
  ate: number,
): Uma[] {
  return lista.filter((_, i) => {
    const [anterior, seguinte] = [lista[i - 1], lista[i + 1]];
    return !(anterior && anterior.t >= ate) && !(seguinte && seguinte.t <= de);
  });
}

/** The second at which a key is shown in a clip of this length: one that a cut has left outside stands for the view at the edge. */
export function instanteVisto({ t }: Pick<Chave, 't'>, duracao: number): number {
  return limitar(t, 0, duracao);
}

/** Before a change of a key: one from outside becomes a key at the edge, with the view that the clip shows there. */
export function firmarChave(lista: readonly Chave[], chave: Chave, duracao: number): void {
  const t = instanteVisto(chave, duracao);
  if (t !== chave.t) Object.assign(chave, valoresEm(chaves(lista), t), { t: arredondar(t, 3) });
}

export function lerMomento(valor: unknown): Chave['_momento'] {
  return valor === 'marcado' || typeof valor === 'number' ? valor : undefined;
}

/** For a key that others than the person's next value will read: a piece, a copy, another clip that is framed alike. */
export function semMomento<Uma extends Pick<Chave, '_momento'>>({ _momento: _, ...chave }: Uma) {
  return chave;
}

/** Whether these keys of a clip only tell where it stands: a value was set there, and nobody has made a key. */
export function soEnquadram([unica, outra]: readonly Chave[]): boolean {
  return typeof unica?._momento === 'number' && !outra;
}

export function mesmosValores(a: Valores, b: Valores): boolean {
  return CAMPOS.every((campo) => !difere(a[campo], b[campo]));
}

/** All fields at an instant of the clip. */
export function valoresEm(lista: readonly Chave[], instante: number): Valores {
  const valores = { ...PADRAO };
  for (const campo of CAMPOS) valores[campo] = valorEm(lista, campo, instante);
  return valores;
}

/** Whether the keyframes size, place or turn the picture. Opacity alone does not count. */
export function ativa(lista: unknown, duracao?: number | null): boolean {
  const [primeira] = chaves(lista, duracao);
  if (!primeira) return false;
  return GEOMETRIA.some((campo) => difere(primeira[campo], PADRAO[campo])) || movem(lista);
}

/** Whether the view changes from one keyframe to another: else it is where the picture stands. */
export function movem(lista: unknown): boolean {
  const [primeira, ...outras] = chaves(lista);
  return outras.some((chave) => GEOMETRIA.some((campo) => difere(chave[campo], primeira![campo])));
}

/** Whether the picture lets something through while the clip lasts: a fade may have been trimmed away. */
export function opacidadeAnimada(lista: unknown, duracao?: number | null): boolean {
  const vistas = chavesVistas(chaves(lista, duracao), 0, duracao ?? Number.POSITIVE_INFINITY);
  return vistas.some(({ opacidade }) => difere(opacidade, 1));
}

/** A field at an instant of the clip; the first value holds before the first keyframe, the last after. */
export function valorEm(lista: readonly Chave[], campo: Campo, instante: number): number {
  const primeira = lista[0];
  const ultima = lista.at(-1);
  if (!primeira || !ultima) return PADRAO[campo];
  if (instante <= primeira.t) return primeira[campo];
  if (instante >= ultima.t) return ultima[campo];
  const fim = lista.findIndex((chave, i) => i > 0 && instante <= chave.t);
  const a = lista[fim - 1];
  const b = lista[fim];
  if (!a || !b) return PADRAO[campo];
  const f = (instante - a.t) / Math.max(1e-6, b.t - a.t);
  return a[campo] + (b[campo] - a[campo]) * CURVAS[a.curva ?? 'ambos'](f);
}

function completar(bruta: Registro): Chave {
  const { curva } = bruta;
  const _momento = lerMomento(bruta._momento);
  return {
    t: numero(bruta.t),
    escala: numero(bruta.escala, PADRAO.escala),
    x: numero(bruta.x),
    y: numero(bruta.y),
    rotacao: numero(bruta.rotacao),
    opacidade: numero(bruta.opacidade, PADRAO.opacidade),
    ...(curva === 'linear' || curva === 'entrar' || curva === 'sair' ? { curva } : {}),
    // Second 0 is a moment, too.
    ...(_momento !== undefined && { _momento }),
  };
}

function difere(a: number, b: number): boolean {
  return Math.abs(a - b) > MINIMO;
}
