// How a clip is framed: its stretch before the fit, and the camera over the fitted picture. The render
// writes these rules as filters and the stage as styles, so both show the same part of the picture.

import { ativa, movem, valorEm } from './chaves.ts';
import { limitar, numero } from './numeros.ts';
import { CLIPE_PADRAO } from './projeto/padroes.ts';
import type { Clipe } from './projeto/tipos.ts';
import { alcanceDaCamera, chavesNoQuadro, type Moldura, noAlcance } from './quadro-das-chaves.ts';

/** The view at one instant: the picture is scaled, shifted, turned and enlarged, in this order. */
export type Vista = {
  escala: number;
  /** Where the camera stands, from the centre, in fractions of what is seen. */
  x: number;
  y: number;
  /** Degrees, clockwise. */
  rotacao: number;
  /** Keeps the corners of the frame covered by the turned picture. */
  ampliacao: number;
};

/** 1 grows or goes right or down during the clip; -1 goes the other way. */
export type Sentido = 1 | -1;

/** What each ready move changes. A move that doesn't zoom stays at its full strength. */
export const PERCURSOS: ReadonlyMap<string, { zoom?: Sentido; x?: Sentido; y?: Sentido }> = new Map([
  ['aproximar', { zoom: 1 }],
  ['afastar', { zoom: -1 }],
  ['panDireita', { x: 1 }],
  ['panEsquerda', { x: -1 }],
  ['panCima', { y: -1 }],
  ['panBaixo', { y: 1 }],
]);

/**
 * From where to where a piece of a divided clip goes on the way of its ready move, in fractions of it. Once the clip has
 * another move than `movimento`, that one runs whole.
 */
export type ParteDoMovimento = { movimento: string; de: number; ate: number };

type Movido = Pick<Clipe, 'movimento' | '_parteDoMovimento'>;

const PARADA: Vista = { escala: 1, x: 0, y: 0, rotacao: 0, ampliacao: 1 };

/**
 * The view at second `t` of a clip: by its keyframes, from where its ready move goes on. Keyframes that move the picture
 * themselves overrule that one.
 */
export function vistaEm(clipe: Clipe, t: number, moldura: Moldura, duracao: number): Vista {
  const { chaves } = clipe;
  const parte = andado(clipe, duracao > 0 ? t / duracao : 0);
  const pronta = movem(chaves) ? PARADA : vistaDoMovimento(clipe, parte);
  if (!ativa(chaves)) return pronta;
  const lista = chavesNoQuadro(clipe, moldura);
  // The camera neither shrinks a picture nor looks past its edge.
  const escala = Math.max(1, valorEm(lista, 'escala', t));
  const lugar = { escala, x: valorEm(lista, 'x', t), y: valorEm(lista, 'y', t) };
  const { x, y } = noAlcance(lugar, alcanceDaCamera(clipe, moldura));
  const rotacao = valorEm(lista, 'rotacao', t);
  const desvio = antesDoGiro(rotacao, moldura.proporcao);
  return {
    escala: escala * pronta.escala,
    x: x * pronta.escala + desvio.x.x * pronta.x + desvio.x.y * pronta.y,
    y: y * pronta.escala + desvio.y.x * pronta.x + desvio.y.y * pronta.y,
    rotacao,
    ampliacao: margemDoGiro(rotacao, moldura.proporcao, 1),
  };
}

/**
 * A ready move goes over the picture as it is seen, and the camera stands before that is turned: how much of the move's
 * `x` and `y` each of the camera's has.
 */
export function antesDoGiro(graus: number, proporcao: number): Record<'x' | 'y', Record<'x' | 'y', number>> {
  const angulo = (graus * Math.PI) / 180;
  const margem = margemDoGiro(graus, proporcao, 1);
  const [cosseno, seno] = [Math.cos(angulo) / margem, Math.sin(angulo) / margem];
  return { x: { x: cosseno, y: seno / proporcao }, y: { x: -seno * proporcao, y: cosseno } };
}

/** The enlargement that keeps the corners of a frame covered when its picture is turned. */
export function margemDoGiro(graus: number, L: number, A: number): number {
  const angulo = ((graus % 360) * Math.PI) / 180;
  return Math.abs(Math.cos(angulo)) + Math.abs(Math.sin(angulo)) * Math.max(L / A, A / L);
}

/** The fields of a clip for which a ready move is chosen: it runs whole, even in a piece of a divided clip. */
export function comMovimento(movimento: string): Movido {
  return { movimento, _parteDoMovimento: undefined };
}

/** How much of its ready move's way lies behind the camera when `parte` of the clip has played; both from 0 to 1. */
export function andado({ movimento, _parteDoMovimento: cortado }: Movido, parte: number): number {
  const { de, ate } = cortado?.movimento === movimento ? cortado : { de: 0, ate: 1 };
  return de + (ate - de) * limitar(parte, 0, 1);
}

/** The largest zoom of a ready move, for a clip's `movimentoForca`; 0 takes the default. */
export function forcaDoMovimento(pedida: number): number {
  return limitar(pedida || CLIPE_PADRAO.movimentoForca, 1.02, 2);
}

/** `parte` grows from 0 to 1 over the way. */
function vistaDoMovimento(clipe: Pick<Clipe, 'movimento' | 'movimentoForca'>, parte: number): Vista {
  if (!clipe.movimento || clipe.movimento === 'nenhum') return PARADA;
  const ganho = forcaDoMovimento(numero(clipe.movimentoForca)) - 1;
  const { zoom, x = 0, y = 0 } = PERCURSOS.get(clipe.movimento) ?? {};
  const andado = ganho * (parte - 0.5);
  const escala = zoom ? 1 + ganho / 2 + zoom * andado : 1 + ganho;
  return { ...PARADA, escala, x: x * andado, y: y * andado };
}
