// A clip's keyframes as FFmpeg filters: the same curves as in the preview, written as expressions.

import { margemDoGiro } from '../../../comum/camera.ts';
import { CAMPOS, type Campo, chaves, ativa as moveGeometria, PADRAO } from '../../../comum/chaves.ts';
import type { Chave, NomeDeCurva } from '../../../comum/projeto/tipos.ts';
import { registro } from '../../../comum/registro.ts';
import { curto, decimais, finito, par, porTrechos } from '../programas/grafo.ts';

export * from '../../../comum/chaves.ts';

export type Quadro = {
  L: number;
  A: number;
  fps: number;
  /** Seconds of the clip on the timeline. */
  duracao: number;
};

export type Cadeia = {
  filtro: string;
  temGiro: boolean;
  /** How much larger than the output the frame is in which the picture turns. */
  folga: number;
  quadros: number;
};

/** The formulas of `CURVAS` for the text of a fraction; FFmpeg's expressions have no smooth step. */
const EXPR: Readonly<Record<NomeDeCurva, (f: string) => string>> = {
  linear: (f) => `(${f})`,
  entrar: (f) => `(${f}*${f})`,
  sair: (f) => `(${f}*(2-${f}))`,
  ambos: (f) => `(${f}*${f}*(3-2*${f}))`,
};

const FOLGA_MAXIMA = 2.2;

/** Whether the keyframes move the picture. Refuses values that are no numbers, naming the field. */
export function ativa(lista: unknown, duracao?: number | null): boolean {
  const brutas = Array.isArray(lista) ? lista.map(registro) : [];
  for (const [i, chave] of brutas.entries()) {
    for (const campo of ['t', ...CAMPOS]) {
      const valor = chave[campo];
      if (valor != null && valor !== '') finito(valor, `chaves[${i}].${campo}`);
    }
  }
  return moveGeometria(lista, duracao);
}

/**
 * The filters that scale, then move, then turn a clip at the output size: turning first would zoom
 * along a tilted axis. They expect one input frame for each output frame.
 */
export function cadeia(lista: unknown, { L, A, fps, duracao }: Quadro): Cadeia | null {
  if (!ativa(lista, duracao)) return null;
  const prontas = chaves(lista, duracao);
  const quadros = Math.max(2, Math.round(duracao * fps));
  const maiorGiro = Math.max(...prontas.map(({ rotacao }) => Math.abs(rotacao)));
  const temGiro = maiorGiro > 0.01;
  const folga = temGiro ? Math.min(FOLGA_MAXIMA, margemDoGiro(maiorGiro, L, A)) : 1;

  // zoompan has no time variable, only the number of the frame that it is writing.
  const relogio = `(on/${curto(fps)})`;
  const zoompan = (zoom: string, x: string, y: string, tamanho: string): string =>
    `zoompan=z='max(1,${zoom})':x='iw/2-${x}':y='ih/2-${y}':d=1:s=${tamanho}:fps=${curto(fps)}`;
  const em = (campo: Campo): string => expressao(prontas, campo, relogio);
  const largura = par(L * folga);
  const altura = par(A * folga);
  const filtros = [
    zoompan(
      em('escala'),
      `(iw/zoom/2)+(${em('x')})*iw/zoom`,
      `(ih/zoom/2)+(${em('y')})*ih/zoom`,
      `${largura}x${altura}`,
    ),
  ];
  if (temGiro) {
    filtros.push(
      `rotate=a='(${expressao(prontas, 'rotacao')})*PI/180':c=black@0:ow=${largura}:oh=${altura}`,
      zoompan(margemEm(`(${em('rotacao')})*PI/180`, L, A), 'iw/zoom/2', 'ih/zoom/2', `${L}x${A}`),
    );
  }
  return { filtro: filtros.join(','), temGiro, folga, quadros };
}

/** A field over time, as an expression in `variavel`, for a list that `chaves` has put in order. */
export function expressao(lista: readonly Chave[], campo: Campo, variavel = 't'): string {
  const ultima = lista.at(-1);
  if (!ultima) return curto(PADRAO[campo]);
  if (lista.length === 1) return curto(ultima[campo], campo);
  const trechos = lista.slice(1).map((b, i) => {
    const a = lista[i]!;
    const de = decimais(a[campo], 6, campo);
    const diferenca = b[campo] - a[campo];
    // Four decimals are written: anything shorter would divide by zero.
    const dura = decimais(Math.max(1e-4, b.t - a.t), 4);
    const fracao = `clip((${variavel}-${decimais(a.t, 4)})/${dura},0,1)`;
    const valor = `(${de}+(${decimais(diferenca, 6)})*${EXPR[a.curva ?? 'ambos'](fracao)})`;
    return { ate: decimais(b.t, 4), valor: Math.abs(diferenca) <= 1e-6 ? de : valor };
  });
  return porTrechos(variavel, trechos, decimais(ultima[campo], 6, campo));
}

/** Opacity from 0 to 1 over the seconds of the clip, for the grey level of its mask. */
export function expressaoOpacidade(lista: unknown, duracao?: number | null): string {
  return `clip(${expressao(chaves(lista, duracao), 'opacidade', 'T')},0,1)`;
}

/**
 * `margemDoGiro` as an expression, so that the picture grows only as much as the angle of the instant
 * needs. zoompan crops at whole pixels: without a few pixels more, black ones show in the corners.
 */
function margemEm(angulo: string, L: number, A: number): string {
  const lado = decimais(Math.max(L / A, A / L), 6);
  const quatroPixels = decimais(4 / Math.min(L, A), 6);
  // Slot 0 keeps the sine; FFmpeg evaluates from left to right.
  const exata = `st(0,abs(sin(${angulo})))*${lado}+sqrt(1-ld(0)*ld(0))`;
  return `(${exata})*(1+min(1,20*ld(0))*${quatroPixels})`;
}
