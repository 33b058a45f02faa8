// Turns the samples of a face into a path that a camera operator could have made: without gaps, without
// jitter, and never faster than a calm pan.

import type { CaixaDeRosto } from '../../../../comum/api.ts';
import { arredondar, limitar } from '../../../../comum/numeros.ts';
import { type AmostraDeRosto, caixaMediana, FOLGA_DO_TEMPO, porCampo, temFace } from './principal.ts';

export type PontoDoRosto = CaixaDeRosto & { t: number };

type OpcoesDeTrajetoria = {
  /** Seconds: a longer gap means that the person left, and the path waits where they were. */
  buracoMax?: number;
  /** How many samples the moving median looks at. */
  janela?: number;
  /** The share of a new point in the moving average. */
  alfa?: number;
  velMax?: number;
};

/** Fractions of the frame per second. */
export const VEL_MAX = 0.5;

/** The shortest time between two points, in seconds: it is divided by. */
export const INSTANTE = 1e-6;

/** One point for each sample; none when no sample holds a face. */
export function trajetoria(
  { amostras }: { amostras: readonly AmostraDeRosto[] },
  { buracoMax = 2, janela = 5, alfa = 0.35, velMax = VEL_MAX }: OpcoesDeTrajetoria = {},
): PontoDoRosto[] {
  const firmes = medianaMovel(preencher(amostras, buracoMax), janela);
  // Averaged in one direction only, the path would lag behind the face.
  const suaves = mediaMovel(mediaMovel(firmes, alfa).reverse(), alfa).reverse();
  return limitarVelocidade(suaves, velMax).map((ponto) => ({
    t: ponto.t,
    ...porCampo((campo) => arredondar(ponto[campo], 4)),
  }));
}

/** A face that leaves by one side and comes back by the other makes a pan, not a jump. */
export function limitarVelocidade(pontos: readonly PontoDoRosto[], velMax = VEL_MAX): PontoDoRosto[] {
  return encadear(pontos, (antes, ponto) => {
    const passo = velMax * Math.max(ponto.t - antes.t, INSTANTE);
    const rumo = (eixo: 'x' | 'y'): number => limitar(ponto[eixo], antes[eixo] - passo, antes[eixo] + passo);
    return { ...ponto, x: rumo('x'), y: rumo('y') };
  });
}

function preencher(amostras: readonly AmostraDeRosto[], buracoMax: number): PontoDoRosto[] {
  const vistas = amostras.filter(temFace);
  if (!vistas.length) return [];
  let passadas = 0;
  return amostras.map((amostra) => {
    if (temFace(amostra)) passadas++;
    const a = vistas[Math.max(passadas - 1, 0)]!;
    const b = vistas[passadas] ?? a;
    const buraco = Math.max(b.t - a.t, INSTANTE);
    const fracao = buraco <= buracoMax + FOLGA_DO_TEMPO ? (amostra.t - a.t) / buraco : 0;
    return { t: amostra.t, ...entre(a, b, fracao) };
  });
}

function medianaMovel(pontos: readonly PontoDoRosto[], janela: number): PontoDoRosto[] {
  const raio = Math.floor(janela / 2);
  return pontos.map(({ t }, i) => ({
    t,
    ...caixaMediana(pontos.slice(Math.max(i - raio, 0), i + raio + 1)),
  }));
}

function mediaMovel(pontos: readonly PontoDoRosto[], alfa: number): PontoDoRosto[] {
  return encadear(pontos, (antes, ponto) => ({ t: ponto.t, ...entre(antes, ponto, alfa) }));
}

/** The first point as it is; each later one is computed from the result before it. */
function encadear(
  pontos: readonly PontoDoRosto[],
  seguinte: (antes: PontoDoRosto, ponto: PontoDoRosto) => PontoDoRosto,
): PontoDoRosto[] {
  let antes: PontoDoRosto | undefined;
  return pontos.map((ponto) => {
    antes = antes ? seguinte(antes, ponto) : { ...ponto };
    return antes;
  });
}

function entre(a: CaixaDeRosto, b: CaixaDeRosto, fracao: number): CaixaDeRosto {
  return porCampo((campo) => a[campo] + (b[campo] - a[campo]) * fracao);
}
