// A clip's keyframes as the page reads and writes them: at the needle, by the render's own calculation.

import {
  type Campo,
  chaves,
  firmarChave,
  instanteVisto,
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
import { duracaoTotal } from '../../timeline/tempos.ts';
import { PLAYER } from '../estado.ts';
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
export function alcanceAoEscrever(clipe: Clipe): Alcance {
  return alcanceDeQuemMove(clipe, molduraDoClipe(clipe));
}

/** `virarClipe`, for whoever sees the clip on the stage. */
export function virar(clipe: Clipe, campos: Partial<Clipe>): void {
  virarClipe(clipe, campos, alcanceAoEscrever(clipe).alem !== undefined);
}

/** Those that count as standing at second `t` of the clip. */
export function chavesNoInstante(clipe: Clipe, t: number): Chave[] {
  const duracao = duracaoNaTimeline(clipe);
  return chavesAVista(clipe).filter((uma) => Math.abs(instanteVisto(uma, duracao) - t) < MESMO_INSTANTE);
}

/** Writes one field where the clip stands or, in a clip that moves, at the needle. No undo step. */
export function definirChave(clipe: Clipe, campo: Campo, valor: number): void {
  const movia = movem(clipe.chaves);
  const temAqui = chavesNoInstante(clipe, tempoNoClipe(clipe)).length > 0;
  const criada = temAqui && escritas.get(clipe._id ?? '')?.criada;
  const escrita = temAqui || comecaAMover(clipe) ? chaveDaAgulha(clipe) : chaveParaEscrever(clipe);
  escrita[campo] = valor;
  notarEscrita(clipe, criada);
  if (!movia) avisarSeMandam(clipe);
}

export const CHAVES_MANDAM = chave('Este clipe tem chaves — elas mandam no lugar do movimento pronto.');

/** For keyframes that have just begun to move the picture: its ready move stops there. */
export function avisarSeMandam({ chaves, movimento }: Clipe): void {
  if (movimento && movimento !== 'nenhum' && movem(chaves)) aviso(T(CHAVES_MANDAM));
}

/**
 * The key that a drag on the stage writes into. A clip that shows at most one key stays still, with that key
 * at its start: only a clip that moves already gets a key at the needle.
 */
export function chaveParaEscrever(clipe: Clipe): Chave {
  const vistas = chavesAVista(clipe);
  if (vistas.length > 1) return chaveDaAgulha(clipe);
  adotarQuadro(clipe, molduraDoClipe(clipe));
  const unica = Object.assign(chavesAVista(clipe)[0] ?? { ...PADRAO }, { t: 0 });
  clipe.chaves = [unica];
  notarEscrita(clipe);
  return unica;
}

/** A key at the needle with the view that is seen there, also in a clip that stands still: a motion may begin with it. */
export function criarChaveNaAgulha(clipe: Clipe): void {
  chaveDaAgulha(clipe);
  notarEscrita(clipe, true);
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

/** Where in a clip the needle stood as its one key was written, by the clip's `_id`. */
const escritas = new Map<string, { t: number; criada: boolean }>();

function notarEscrita(clipe: Clipe, criada = false): void {
  const { _id = '' } = clipe;
  if (estaSob(clipe)) escritas.set(_id, { t: tempoNoClipe(clipe), criada });
  else escritas.delete(_id);
}

/** The last picture of the film stays on show at its end: who goes there means that one, unless the film has merely ended. */
function estaSob(clipe: Clipe): boolean {
  const fim = fimDoClipe(clipe);
  const vaiAteOFim = fim > duracaoTotal() - MESMO_INSTANTE && TL.cursor !== PLAYER.tocouAte;
  const folga = vaiAteOFim ? MESMO_INSTANTE : -MESMO_INSTANTE;
  return TL.cursor >= clipe.inicio && TL.cursor < fim + folga;
}

/**
 * Whether a value would make a clip move that stood still. It does once the person has gone from the moment of one value to
 * another one of the same clip; where the film has merely played on, they go on framing what they see.
 */
function comecaAMover(clipe: Clipe): boolean {
  const [unica, outra] = chavesAVista(clipe);
  const escrita = escritas.get(clipe._id ?? '');
  if (!unica || outra || !escrita || !estaSob(clipe)) return false;
  const foiLevada = escrita.criada || TL.cursor !== PLAYER.tocouAte;
  if (!foiLevada || Math.abs(tempoNoClipe(clipe) - escrita.t) < MESMO_INSTANTE) return false;
  // The motion begins where that value was set.
  unica.t = arredondar(escrita.t, 3);
  return true;
}
