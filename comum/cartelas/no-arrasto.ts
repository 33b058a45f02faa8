// Takes captions along with clips that a hand moves, to and fro until they come to rest. Titles stay where they are, unless
// the whole film moves.

import { emSincronia } from '../clipes.ts';
import { clipeSoa } from '../ouvidos.ts';
import { porSegundo } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { contem, duracaoNaTimeline, emComum, meioDe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { acompanharFilme } from './com-o-filme.ts';
import { criarDonoDeCartela, type Dono, ehLegenda } from './dono.ts';
import { EMPURRADA } from './lidas.ts';
import { porEm } from './tempo.ts';

export type LegendasLevadas = {
  /** Those that go along. */
  levadas: readonly Cartela[];
  /** Puts what is said in the clips as many seconds from where it stood; at 0 all is as it was. */
  mover(passo: number): void;
  /**
   * Puts each caption over its film where that stands now: one that was said across a cut is divided, and those that have
   * come to stand together take turns. It may be called again when the clips have moved on.
   */
  assentar(): void;
};

/** A caption as it was, and the clip that says it. */
type Levada = { cartela: Cartela; antes: Cartela; dono: Dono | undefined };

/**
 * Call it before the clips move. `trilha` is that of the clip which is held. With `titulos`, those go along, too, that are still
 * seen when the first clip begins.
 */
export function levarLegendas(
  projeto: Pick<Projeto, 'trilhas'>,
  trilha: Trilha,
  clipes: readonly Clipe[],
  titulos = false,
): LegendasLevadas {
  const movidos = new Set(clipes);
  const entre = porSegundo(clipes.map((clipe) => ({ ...trechoDoClipe(clipe), clipe })));
  const vai = ({ inicio, fim }: Trecho): boolean =>
    entre(inicio, fim).some((lugar) => emComum(lugar, { inicio, fim }) > 0);
  // A film's sound may stay, as on a locked track, and then keeps its captions.
  const sons = projeto.trilhas
    .flatMap((uma) => (uma.tipo === 'audio' ? uma.clipes : []))
    .map((som) => ({ ...trechoDoClipe(som), som }))
    .filter(
      ({ inicio, fim, som }) =>
        !movidos.has(som) &&
        entre(inicio, fim).some(({ clipe }) => !clipeSoa(clipe) && emSincronia(som, clipe)),
    );
  const fica = (cartela: Cartela): boolean => sons.some((som) => contem(som, meioDe(cartela)));
  const textos = projeto.trilhas
    .filter(({ tipo, trancada }) => tipo === 'texto' && !trancada)
    .map((uma) => ({ uma, cartelas: uma.textos.map((cartela) => ({ cartela, antes: { ...cartela } })) }));
  const donoDe = criarDonoDeCartela(projeto, trilha);
  const vaiJunto = (dono: Dono | undefined): boolean => Boolean(dono?.clipe && movidos.has(dono.clipe));
  // What the film has left behind of other clips stays where it is.
  const perto = textos
    .flatMap(({ cartelas }) => cartelas)
    .filter(({ cartela }) => ehLegenda(cartela) && !fica(cartela))
    .map((uma) => ({ ...uma, dono: donoDe(uma.cartela) }))
    .filter(
      ({ cartela, dono }) =>
        vaiJunto(dono) || (dono && vai(cartela) && Math.abs(dono.atraso ?? 0) < EMPURRADA),
    );
  const candidatas = new Set(perto.map(({ cartela }) => cartela));
  const acompanhar = acompanharFilme(projeto, { falada: trilha, quais: (uma) => candidatas.has(uma) });
  const levadas = perto.filter(({ dono }) => vaiJunto(dono));
  const passoDe = criarPassoDe(levadas);
  const levadaDe = new Map(levadas.map((uma) => [uma.cartela, uma]));
  const [primeiro] = clipes.toSorted(porInicio);
  const comeca = primeiro?.inicio ?? 0;
  const comOFilme = textos
    .flatMap(({ cartelas }) => cartelas)
    .filter(({ cartela }) => titulos && !ehLegenda(cartela) && cartela.fim > comeca);
  const mover = ({ cartela, antes }: (typeof comOFilme)[number], passo: number): void => {
    Object.assign(cartela, antes);
    if (passo) porEm(cartela, antes.inicio + passo, antes.fim + passo);
  };
  // One that began before the film must not keep that from the start.
  const moverTitulos = (passo: number): void => {
    for (const um of comOFilme) mover(um, Math.max(passo, -um.antes.inicio));
  };

  return {
    levadas: [...levadas, ...comOFilme].map(({ cartela }) => cartela),
    mover(passo) {
      for (const uma of levadas) mover(uma, passoDe(uma, passo));
      moverTitulos(passo);
    },
    assentar() {
      for (const { uma, cartelas } of textos) {
        uma.textos = cartelas.map(({ cartela }) => cartela);
        for (const { cartela, antes } of cartelas) repor(cartela, antes);
      }
      const passo = (primeiro?.inicio ?? 0) - comeca;
      moverTitulos(passo);
      // One that stands beside its words only moves, or stays: they would tell of another place what a cut divides.
      acompanhar(undefined, undefined, (cartela) => {
        const uma = levadaDe.get(cartela);
        if (!uma) return false;
        const vai = passoDe(uma, passo);
        if (vai === passo && Math.abs(uma.dono?.atraso ?? 0) < EMPURRADA) return false;
        mover(uma, vai);
        return true;
      });
    },
  };
}

/**
 * Tells how far a caption goes when its clip has moved by `passo`. Those that the film has left behind stay where the clip comes back to
 * them, at least half of the way: a hand may need several drags. How far a hand has put one from its words doesn't count as left behind,
 * and under another speed the nearest one tells for all, also for lines of a translation, of which nobody knows when they are said. One
 * that is further from that than the clip is long belongs to another moment, such as a copy of the clip that was deleted: it stays, too.
 */
function criarPassoDe(levadas: readonly Levada[]): (uma: Levada, passo: number) => number {
  const atrasos = new Map<Clipe | undefined, number>();
  const sabidas = levadas.flatMap((uma) => {
    const { cartela, dono } = uma;
    return dono?.atraso === undefined ? [] : { uma, dono, atraso: dono.atraso - (cartela._afastada ?? 0) };
  });
  for (const { dono, atraso } of sabidas) {
    const menor = atrasos.get(dono.clipe);
    if (menor === undefined || Math.abs(atraso) < Math.abs(menor)) atrasos.set(dono.clipe, atraso);
  }
  const deOutroMomento = new Set(
    sabidas
      .filter(
        ({ dono, atraso }) => Math.abs(atraso - atrasos.get(dono.clipe)!) > duracaoNaTimeline(dono.clipe!),
      )
      .map(({ uma }) => uma),
  );
  return (uma, passo) => {
    const atraso = atrasos.get(uma.dono?.clipe) ?? 0;
    const volta = Math.abs(atraso) >= EMPURRADA && Math.abs(atraso - passo) <= Math.abs(atraso) / 2;
    return volta || deOutroMomento.has(uma) ? 0 : passo;
  };
}

function repor(cartela: Cartela, antes: Cartela): void {
  for (const campo of Object.keys(cartela)) if (!(campo in antes)) delete cartela[campo];
  Object.assign(cartela, antes);
}
