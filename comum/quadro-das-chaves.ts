// What a person chooses by keyframes is a piece of the picture. The keyframes note the frame for which they were made,
// and whoever reads them for a frame of another shape gets those that show the same piece there.

import { chaves } from './chaves.ts';
import { ladosDaImagem } from './forma.ts';
import { limitar } from './numeros.ts';
import type { Chave, Clipe } from './projeto/tipos.ts';

/** The frame for which a clip's keyframes were made. */
export type QuadroDasChaves = {
  /** Width over height. */
  proporcao: number;
  /** They were made when the camera saw only what the frame had left of the picture, and still do so there. */
  presas?: true | undefined;
};

/** A frame, and how a picture fills it. */
export type Moldura = {
  proporcao: number;
  encaixe: string;
  /** The sides of the clip's file; 0 while nobody knows them. */
  imagem: { largura: number; altura: number };
};

type Enquadrado = Pick<Clipe, 'chaves' | '_quadroDasChaves' | 'rosto' | 'esticarX' | 'esticarY' | 'girar'>;

type Lados = { x: number; y: number };
const SO_O_QUADRO: Lados = { x: 1, y: 1 };

/** The clip's keyframes as they show in this frame, complete and in time order. */
export function chavesNoQuadro(clipe: Enquadrado, moldura: Moldura): Chave[] {
  return paraQuadro(clipe, moldura)?.chaves ?? chaves(clipe.chaves);
}

/**
 * The fields by which the clip shows in this frame what it showed in the one of its keyframes; null where nothing
 * changes, or the picture's shape isn't known.
 */
export function paraQuadro(
  clipe: Enquadrado,
  moldura: Moldura,
): { chaves: Chave[]; _quadroDasChaves: QuadroDasChaves } | null {
  const { chaves: lista, _quadroDasChaves: feitas } = clipe;
  const { proporcao } = moldura;
  if (!lista?.length || !feitas || mesmaForma(feitas.proporcao, proporcao)) return null;
  const antes = { ...moldura, proporcao: feitas.proporcao };
  const [de, para] = [ladosDe(clipe, antes), ladosDe(clipe, moldura)];
  if (!de || !para) return null;
  const [cheioAntes, cheio] = [zoomQueEnche(de), zoomQueEnche(para)];
  const alcance = alcanceDaCamera(clipe, antes);
  const convertidas = chaves(lista).map((chave) => {
    const enchia = cheioAntes > 1 + QUASE && chave.escala >= cheioAntes * (1 - QUASE);
    const escala = enchia ? (chave.escala / cheioAntes) * cheio : chave.escala;
    const aumento = Math.max(1, escala) / Math.max(1, chave.escala);
    // A value past the picture's edge had no effect.
    const { x, y } = noAlcance(chave, alcance);
    return { ...chave, escala, x: (x * aumento * para.x) / de.x, y: (y * aumento * para.y) / de.y };
  });
  return { chaves: convertidas, _quadroDasChaves: { proporcao } };
}

/** Before somebody writes a keyframe: all of them become those of this frame, with what they show. */
export function adotarQuadro(clipe: Clipe, moldura: Moldura): void {
  Object.assign(clipe, paraQuadro(clipe, moldura));
  const { proporcao } = moldura;
  const feitas = clipe._quadroDasChaves;
  // Their picture hasn't been seen yet: they stay as they are.
  if (clipe.chaves?.length && feitas && !mesmaForma(feitas.proporcao, proporcao)) return;
  if (feitas?.presas)
    for (const chave of clipe.chaves ?? []) Object.assign(chave, noAlcance(chave, SO_O_QUADRO));
  clipe._quadroDasChaves = { proporcao };
}

/**
 * How many times the frame's sides the picture has over which the camera moves: 1 where the frame is filled by other
 * means than cutting, or is cut out by the face that it follows.
 */
export function alcanceDaCamera(clipe: Enquadrado, moldura: Moldura): Lados {
  const feitas = clipe._quadroDasChaves;
  const preso = !feitas || (feitas.presas && mesmaForma(feitas.proporcao, moldura.proporcao));
  const lados = preso || !cobre(moldura) ? null : ladosDe(clipe, moldura);
  return lados ?? SO_O_QUADRO;
}

/** The place of the camera, or the nearest one from which it sees nothing but the picture. */
export function noAlcance({ escala, x, y }: Pick<Chave, 'escala' | 'x' | 'y'>, alcance: Lados): Lados {
  const [aoLado, acima] = [sobraDaCamera(escala, alcance.x), sobraDaCamera(escala, alcance.y)];
  return { x: limitar(x, -aoLado, aoLado), y: limitar(y, -acima, acima) };
}

/** How far the camera may stand from the middle, in fractions of what it sees. */
export function sobraDaCamera(escala: number, alcance: number): number {
  return (Math.max(1, escala) * alcance - 1) / 2;
}

/** Formats of one name differ by a pixel or two from one resolution to another. */
const QUASE = 0.01;

const mesmaForma = (a: number, b: number): boolean => Math.abs(a / b - 1) < QUASE;

const cobre = ({ encaixe }: Moldura): boolean => encaixe === 'cortar' || encaixe === 'seguir';

function ladosDe(clipe: Enquadrado, moldura: Moldura): Lados | null {
  return clipe.rosto?.chaves?.length ? SO_O_QUADRO : ladosNoQuadro(clipe, moldura);
}

/** Sides of the picture over those of the frame, for a view at scale 1. Null while the picture's shape isn't known. */
export function ladosNoQuadro(
  clipe: Pick<Clipe, 'esticarX' | 'esticarY' | 'girar'>,
  moldura: Moldura,
): Lados | null {
  const [largura, altura] = ladosDaImagem(clipe, moldura.imagem);
  if (!(largura > 0 && altura > 0)) return null;
  const maisLarga = largura / altura / moldura.proporcao;
  const limite = cobre(moldura) ? Math.max : Math.min;
  return { x: limite(1, maisLarga), y: limite(1, 1 / maisLarga) };
}

/** A picture that is seen whole at scale 1 fills the frame at this one. */
const zoomQueEnche = ({ x, y }: Lados): number => Math.max(1, 1 / Math.min(x, y));
