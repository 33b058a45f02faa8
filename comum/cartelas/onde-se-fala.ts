// Where the film speaks a caption now. The studio's trims leave captions behind.

import { clipesDoArquivo, segundoDoArquivo, tempoNaTimeline } from '../clipes.ts';
import { inteira } from '../legendas.ts';
import { arredondar } from '../numeros.ts';
import { porSegundo } from '../por-segundo.ts';
import { fimDoClipe, meioDe, trechoDoClipe } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto } from '../projeto/tipos.ts';
import { ditasNoTempo } from './ditas.ts';

/** Seconds. A caption and its words are no further apart. */
const MESMO_MOMENTO = 0.1;

/**
 * Which of these clips says the caption now, and by how many seconds that stands behind it: in the studio, a trim moves the
 * film under its captions. Of several that say some of its words, the nearest counts. Undefined when none does.
 */
export function ondeSeFala(
  cartela: Cartela,
  clipes: readonly Clipe[],
): { clipe: Clipe; atraso: number } | undefined {
  const { _ouvidaAos, _aparada } = cartela;
  const { inicio } = inteira(cartela);
  const ditas = ditasNoTempo(cartela);
  const meios = ditas.length ? ditas.map(meioDe) : [meioDe(cartela)];
  const desvioEm = (clipe: Clipe): number => {
    const sabe = _ouvidaAos !== undefined && !_aparada && !clipe.reverso;
    const desvio = sabe ? inicio - tempoNaTimeline(clipe, _ouvidaAos) : 0;
    return Math.abs(desvio) < MESMO_MOMENTO ? 0 : desvio;
  };
  // A cut may have left its beginning with another clip than its words.
  const comeca = clipes.some(
    (clipe) => clipe.inicio <= inicio && inicio < fimDoClipe(clipe) && !desvioEm(clipe),
  );
  const falas = clipes.flatMap((clipe) => {
    const atraso = comeca ? 0 : desvioEm(clipe);
    const toca = meios.some((t) => clipe.inicio <= t - atraso && t - atraso < fimDoClipe(clipe));
    return toca ? { clipe, atraso } : [];
  });
  return falas.sort((a, b) => Math.abs(a.atraso) - Math.abs(b.atraso))[0];
}

/** The same for many captions. Most stand over the clip that says them. */
export function criarOndeSeFala(
  clipes: readonly Clipe[],
): (cartela: Cartela) => ReturnType<typeof ondeSeFala> {
  const em = porSegundo(clipes.map((clipe) => ({ ...trechoDoClipe(clipe), clipe })));
  return (cartela) => {
    const sob = ondeSeFala(
      cartela,
      em(cartela.inicio, cartela.fim).map(({ clipe }) => clipe),
    );
    return sob?.atraso === 0 ? sob : ondeSeFala(cartela, clipes);
  };
}

/** The second of its file that a caption says at this moment of the timeline, if it was heard in any clip. */
export function segundoDitoEm(
  projeto: Pick<Projeto, 'trilhas'>,
  cartela: Cartela,
  t: number,
): number | undefined {
  const fala = ondeSeFala(cartela, clipesDoArquivo(projeto, cartela._ouvidaEm));
  return fala && arredondar(segundoDoArquivo(fala.clipe, t - fala.atraso), 2);
}

/** The second part of a caption that was divided doesn't know its second any more. `toda` is the whole caption. */
export function comSegundo(projeto: Pick<Projeto, 'trilhas'>, parte: Cartela, toda = parte): Cartela {
  const _ouvidaAos = parte._ouvidaAos ?? segundoDitoEm(projeto, toda, parte.inicio);
  return _ouvidaAos === undefined ? parte : { ...parte, _ouvidaAos };
}
