// What a piece of a clip keeps of its keyframes and of its ready move, so that the picture moves on over a cut.

import { andado } from '../camera.ts';
import { chavesVistas, chaves as lerChaves, mesmosValores, movem, semMomento, valoresEm } from '../chaves.ts';
import { arredondar, numero } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { duracaoNaTimeline, fimNoArquivo } from '../projeto/tempo.ts';
import type { Chave, Clipe } from '../projeto/tipos.ts';
import { rampaDoPedaco, tempoDePercorrer } from './rampa.ts';

/** The fields that move the picture of a clip. */
export type Movimento = Pick<Clipe, 'chaves' | 'movimento' | '_parteDoMovimento'>;

/** Seconds that no clip lasts. */
const SEM_FIM = 1e6;

/**
 * The keyframes counted from `desde` timeline seconds into the clip; those before that moment stay. One is written at the
 * new start, too, where that leaves the movement as it is: where the view rests, or moves evenly.
 */
export function chavesDesde(chaves: readonly Chave[] | null, desde: number): Chave[] | null {
  const lidas = lerChaves(chaves);
  const [unica, outra] = lidas;
  if (unica && !outra) {
    // The clip stands still: only for the person's next value may it matter when its view was set.
    const semHora = unica._momento === undefined && (unica.t === 0 || unica.t < desde);
    return [{ ...unica, t: semHora ? 0 : arredondar(unica.t - desde, 3) }];
  }
  // The one of an earlier trim goes, or each trim would leave one more.
  const suas = lidas.filter(
    (chave, i) => chave.t !== 0 || !mesmaChave(noComeco(lidas.toSpliced(i, 1)), chave),
  );
  const movidas = suas.map((chave) => ({ ...chave, t: arredondar(chave.t - desde, 3) }));
  const nova = noComeco(movidas);
  if (nova && movidas.every(({ t }) => t !== 0))
    movidas.splice(movidas.findLastIndex(({ t }) => t < 0) + 1, 0, nova);
  return movidas.length ? movidas : null;
}

/** The keyframe that changes nothing at the start of a clip whose movement began before it. */
function noComeco(lista: readonly Chave[]): Chave | undefined {
  const fora = lista.findLastIndex(({ t }) => t < 0);
  const [ultima, seguinte] = [lista[fora], lista[fora + 1]];
  if (!ultima) return undefined;
  const igual = !seguinte || mesmosValores(ultima, seguinte) || ultima.curva === 'linear';
  return igual ? { ...ultima, ...valoresEm(lista, 0), t: 0 } : undefined;
}

const mesmaChave = (a: Chave | undefined, b: Chave): boolean =>
  a !== undefined && a.curva === b.curva && mesmosValores(a, b);

/**
 * Speed and keyframes of the clip once its cut begins at another second of the file: what was slowed down or enlarged is
 * still the same moment of it.
 */
export function movimentoAparado(
  clipe: Clipe,
  { entrada, saida }: Pick<Clipe, 'entrada' | 'saida'>,
): Partial<Clipe> {
  const perdido = clipe.reverso
    ? fimNoArquivo(clipe) - fimNoArquivo({ ...clipe, saida })
    : entrada - clipe.entrada;
  if (!perdido || tempoParado(clipe)) return {};
  const chaves = chavesDesde(clipe.chaves, tempoDePercorrer(clipe, perdido));
  return { ...rampaDoPedaco(clipe, entrada, saida), chaves };
}

/** What moves the piece between two moments of the clip as it moved there. `de` is below 0 for all before `ate`. */
export function movimentoEntre(clipe: Clipe, de: number, ate: number): Movimento {
  const lidas = lerChaves(clipe.chaves).map(semMomento);
  const vistas = chavesVistas(lidas, arredondar(de, 3), arredondar(ate, 3));
  // Where the keyframes rest, the ready move that they overruled would come back.
  const soltaria = movem(clipe.chaves) && !movem(vistas);
  const movimento = soltaria ? 'nenhum' : clipe.movimento;
  const chaves = chavesDesde(vistas, Math.max(0, de));
  const parte = (t: number): number => andado(clipe, t / duracaoPorDividir(clipe));
  return {
    chaves: chaves && chavesVistas(chaves, 0, Number.POSITIVE_INFINITY),
    movimento,
    _parteDoMovimento: movimento === 'nenhum' ? undefined : { movimento, de: parte(de), ate: parte(ate) },
  };
}

/** Of a file that nobody has measured, the end is unknown: fades and a ready move go on with the second half. */
export function duracaoPorDividir(clipe: Clipe): number {
  const temFim = clipe.saida !== null || numero(clipe._duracaoArquivo) > 0 || tempoParado(clipe) > 0;
  return temFim ? duracaoNaTimeline(clipe) : SEM_FIM;
}
