// A clip's keyframes as the page reads and writes them: at the needle, by the render's own calculation.

import {
  type Campo,
  chaves,
  firmarChave,
  instanteVisto,
  mesmosValores,
  movem,
  PADRAO,
  type Valores,
  valoresEm,
} from '../../../comum/chaves.ts';
import { virarClipe } from '../../../comum/clipes.ts';
import { arredondar, limitar } from '../../../comum/numeros.ts';
import {
  type Chave,
  type Clipe,
  duracaoNaTimeline,
  fimDoClipe,
  type NomeDeCurva,
} from '../../../comum/projeto.ts';
import {
  type Alcance,
  adotarQuadro,
  alcanceDaCamera,
  alcanceDeQuemMove,
  chavesNoQuadro,
  noAlcance,
} from '../../../comum/quadro-das-chaves.ts';
import { aviso } from '../../app/aviso.ts';
import { chave, T } from '../../i18n.ts';
import { TL } from '../../timeline/estado.ts';
import { chavesAVista } from '../../timeline/geometria.ts';
import { PLAYER } from '../estado.ts';
import { molduraDoClipe } from '../formas.ts';

export type Transformacao = Valores;

/** Seconds within which a key counts as standing under the needle: a little more than a frame. */
export const MESMO_INSTANTE = 0.04;

/** Seconds by which rounding may put the needle past the cut on which it stands. */
const NO_CORTE = 0.002;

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
export function alcanceAoEscrever(clipe: Clipe): Alcance {
  return alcanceDeQuemMove(clipe, molduraDoClipe(clipe));
}

/** A logo, or a person without background, has a place of its own over the film. */
export function semBorda(clipe: Clipe): boolean {
  return alcanceAoEscrever(clipe).alem !== undefined;
}

/** `virarClipe`, for whoever sees the clip on the stage. */
export function virar(clipe: Clipe, campos: Partial<Clipe>): void {
  virarClipe(clipe, campos, semBorda(clipe));
}

/** Those that count as standing at second `t` of the clip. */
export function chavesNoInstante(clipe: Clipe, t: number): Chave[] {
  const duracao = duracaoNaTimeline(clipe);
  return chavesAVista(clipe).filter((uma) => Math.abs(instanteVisto(uma, duracao) - t) < MESMO_INSTANTE);
}

/** Writes one field where the clip stands or, in a clip that moves, at the needle. No undo step. */
export function definirChave(clipe: Clipe, campo: Campo, valor: number): void {
  const movia = movem(clipe.chaves);
  const escrita = comecaAMover(clipe, 'valor') ? chaveDaAgulha(clipe) : chaveParaEscrever(clipe);
  escrita[campo] = valor;
  if (!movia) avisarSeMandam(clipe);
}

export const CHAVES_MANDAM = chave('Este clipe tem chaves — elas mandam no lugar do movimento pronto.');

/** For keyframes that have just begun to move the picture: its ready move stops there. */
export function avisarSeMandam({ chaves, movimento }: Clipe): void {
  if (movimento && movimento !== 'nenhum' && movem(chaves)) aviso(T(CHAVES_MANDAM));
}

/**
 * The key that a drag on the stage writes into. A clip that shows at most one key stays still, unless somebody made that key at
 * another moment: only a clip that moves already gets a key at the needle.
 */
export function chaveParaEscrever(clipe: Clipe): Chave {
  const [unica, outra] = chavesAVista(clipe);
  if (outra || comecaAMover(clipe, 'arrasto')) return chaveDaAgulha(clipe);
  adotarQuadro(clipe, molduraDoClipe(clipe));
  const escrita = unica ? chavesAVista(clipe)[0]! : { ...PADRAO, t: 0 };
  clipe.chaves = [escrita];
  if (escrita._momento === 'marcado' && noClipe(clipe, escrita)) return escrita;
  delete escrita._momento;
  if (estaSob(clipe)) Object.assign(escrita, { t: arredondar(tempoNoClipe(clipe), 3), _momento: TL.cursor });
  return escrita;
}

/** A key at the needle with the view that is seen there, also in a clip that stands still: a motion may begin with it. */
export function criarChaveNaAgulha(clipe: Clipe): void {
  chaveDaAgulha(clipe)._momento = 'marcado';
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

/**
 * Whether a value, or a drag, would make a clip move that stood still. Both do where somebody has made a key at another moment. A
 * value also does once the person has taken the needle from the moment of another value. Where the film has merely played on, or
 * an edit has moved the needle, they go on framing what they see, and so they do after they have put the picture back.
 */
function comecaAMover(clipe: Clipe, com: 'valor' | 'arrasto'): boolean {
  const [unica, outra] = chavesAVista(clipe);
  if (!unica || outra || !emOutroMomento(clipe, unica)) return false;
  const { _momento } = unica;
  if (_momento === 'marcado') return true;
  const foiLevada = TL.cursor !== _momento && TL.cursor !== PLAYER.tocouAte;
  return com === 'valor' && _momento !== undefined && foiLevada && !mesmosValores(unica, PADRAO);
}

function emOutroMomento(clipe: Clipe, chave: Chave): boolean {
  const longe = Math.abs(chave.t - tempoNoClipe(clipe)) >= MESMO_INSTANTE;
  return longe && noClipe(clipe, chave) && estaSob(clipe);
}

/** A trim may have left the key outside. */
function noClipe(clipe: Clipe, { t }: Chave): boolean {
  return t > -MESMO_INSTANTE && t < duracaoNaTimeline(clipe) + MESMO_INSTANTE;
}

/** Who goes to a cut means the end of the clip that they change, though the next one is seen there. */
function estaSob(clipe: Clipe): boolean {
  const fim = fimDoClipe(clipe) + (TL.cursor === PLAYER.tocouAte ? -MESMO_INSTANTE : NO_CORTE);
  return TL.cursor >= clipe.inicio && TL.cursor < fim;
}
