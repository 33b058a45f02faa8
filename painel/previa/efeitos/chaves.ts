// A clip's keyframes as the page reads and writes them: at the needle, by the render's own calculation.

import {
  type Campo,
  chaves,
  firmarChave,
  instanteVisto,
  PADRAO,
  type Valores,
  valoresEm,
} from '../../../comum/chaves.ts';
import { arredondar, limitar } from '../../../comum/numeros.ts';
import { type Chave, type Clipe, duracaoNaTimeline, type NomeDeCurva } from '../../../comum/projeto.ts';
import {
  adotarQuadro,
  alcanceDaCamera,
  chavesNoQuadro,
  noAlcance,
} from '../../../comum/quadro-das-chaves.ts';
import type { Ponto } from '../../kit/medidas.ts';
import { TL } from '../../timeline/estado.ts';
import { chavesAVista } from '../../timeline/geometria.ts';
import { molduraDoClipe } from '../formas.ts';

export type Transformacao = Valores;

/** Seconds within which a key counts as standing under the needle: a little more than a frame. */
export const MESMO_INSTANTE = 0.04;

/** The curve of the segment that starts at this key. */
export function curvaDaChave(chave: Partial<Chave> | null | undefined): NomeDeCurva {
  return chaves([chave])[0]?.curva ?? 'ambos';
}

/** Timeline second `t` counted from the clip's start, and held within the clip. */
export function tempoNoClipe(clipe: Clipe, t = TL.cursor): number {
  return limitar(t - clipe.inicio, 0, duracaoNaTimeline(clipe));
}

export function transformaAgora(clipe: Clipe): Transformacao {
  return transformaEm(clipe, tempoNoClipe(clipe));
}

/** The clip's keyframes as the project's format shows them, complete and in time order. */
export function chavesNoPalco(clipe: Clipe): Chave[] {
  return chavesNoQuadro(clipe, molduraDoClipe(clipe));
}

/** `t` counts from the clip's start. Where a key puts the camera past the picture's edge, it stands at that edge. */
export function transformaEm(clipe: Clipe, t: number): Transformacao {
  const valores = valoresEm(chavesNoPalco(clipe), t);
  return { ...valores, ...noAlcance(valores, alcanceDaCamera(clipe, molduraDoClipe(clipe))) };
}

/** How far the camera may go once somebody moves it. */
export function alcanceAoEscrever(clipe: Clipe): Ponto {
  const moldura = molduraDoClipe(clipe);
  return alcanceDaCamera({ ...clipe, _quadroDasChaves: { proporcao: moldura.proporcao } }, moldura);
}

/** Those that count as standing at second `t` of the clip. */
export function chavesNoInstante(clipe: Clipe, t: number): Chave[] {
  const duracao = duracaoNaTimeline(clipe);
  return chavesAVista(clipe).filter((uma) => Math.abs(instanteVisto(uma, duracao) - t) < MESMO_INSTANTE);
}

/** Writes one field into the key under the needle, in place and without an undo step. */
export function definirChave(clipe: Clipe, campo: Campo, valor: number): void {
  chaveDaAgulha(clipe)[campo] = valor;
}

/**
 * The key that a drag on the stage writes into. A clip that shows at most one key stays still, with that key
 * at its start: only a clip that moves already gets a key at the needle.
 */
export function chaveParaEscrever(clipe: Clipe): Chave {
  adotarQuadro(clipe, molduraDoClipe(clipe));
  const vistas = chavesAVista(clipe);
  if (vistas.length > 1) return chaveDaAgulha(clipe);
  const unica = Object.assign(vistas[0] ?? { ...PADRAO }, { t: 0 });
  clipe.chaves = [unica];
  return unica;
}

/** A missing key is added with the fields as they stand at the needle, so that the picture doesn't jump. */
function chaveDaAgulha(clipe: Clipe): Chave {
  adotarQuadro(clipe, molduraDoClipe(clipe));
  const t = arredondar(tempoNoClipe(clipe), 3);
  clipe.chaves ??= [];
  const [achada] = chavesNoInstante(clipe, t);
  if (achada) {
    firmarChave(clipe.chaves, achada, duracaoNaTimeline(clipe));
    return achada;
  }
  const nova = { t, ...transformaEm(clipe, t) };
  clipe.chaves.push(nova);
  clipe.chaves.sort((a, b) => a.t - b.t);
  return nova;
}
