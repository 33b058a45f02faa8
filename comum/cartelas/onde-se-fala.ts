// Which clips say a caption: those that play the seconds of the file at which it was heard, wherever either stands. The studio
// moves the film under its captions.

import { agrupar } from '../agrupar.ts';
import { clipesDoArquivo, segundoDoArquivo, tempoNaTimeline } from '../clipes.ts';
import { inteira } from '../legendas.ts';
import { arredondar } from '../numeros.ts';
import { porSegundo } from '../por-segundo.ts';
import { contem, fimNoArquivo, meioDe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto } from '../projeto/tipos.ts';
import { ditasNoTempo, falasDe } from './ditas.ts';
import { quemDizEm } from './no-clipe.ts';

/** A clip that says a caption, and by how many seconds that stands behind its words. */
export type Dito = { clipe: Clipe; atraso: number };

/** Seconds. Nobody sees that a caption is so much beside its words. */
export const NO_LUGAR = 0.05;

/** What is said on a caption, with the second of its file at which that begins. */
type DitaNoArquivo = Trecho & { aos: number; posta?: true };

/** Answers those of the clips that say some of a caption, the nearest first. */
export function criarQuemDiz(clipes: readonly Clipe[]): (cartela: Cartela) => Dito[] {
  const dizem = criarDizem(clipes);
  const em = porSegundo(clipes.map((clipe) => ({ ...trechoDoClipe(clipe), clipe })));
  return (cartela) => {
    const { _ouvidaEm } = cartela;
    const ditas = segundosDe(cartela);
    const falas = ditas.filter(({ posta }) => !posta).flatMap((dita) => dizem(_ouvidaEm, dita));
    // Played backwards, or without its seconds, its place alone tells.
    const sob = falasDe(cartela).flatMap((fala) =>
      em(meioDe(fala))
        .filter(({ clipe, ...lugar }) => contem(lugar, meioDe(fala)) && (clipe.reverso || !ditas.length))
        .filter(({ clipe }) => !_ouvidaEm || clipe.caminho === _ouvidaEm)
        .map(({ clipe }) => ({ clipe, atraso: 0 })),
    );
    return [...falas, ...sob]
      .map(({ clipe, atraso }) => ({ clipe, atraso: Math.abs(atraso) < NO_LUGAR ? 0 : atraso }))
      .sort(porDistancia);
  };
}

/**
 * Answers when each word is said of a caption that stands so far behind one of them. Undefined where that is true of all of them, or
 * they are said in another order. One that doesn't know its second goes with the one before it.
 */
export function criarQuandoDiz(
  clipes: readonly Clipe[],
): (cartela: Cartela, atraso: number) => Trecho[] | undefined {
  const dizem = criarDizem(clipes);
  return (cartela, atraso) => {
    let anterior = atraso;
    const desvios = ditasNoTempo(cartela).map(({ aos, ...dita }) => {
      const longe = (dito: Dito): number => Math.abs(dito.atraso - anterior);
      const falas = aos === undefined ? [] : dizem(cartela._ouvidaEm, { ...dita, aos });
      const [fala] = falas.sort((a, b) => longe(a) - longe(b));
      anterior = fala?.atraso ?? anterior;
      return { ...dita, desvio: anterior };
    });
    if (desvios.every(({ desvio }) => Math.abs(desvio - atraso) < NO_LUGAR)) return undefined;
    const ditas = desvios.map(({ inicio, fim, desvio }) => ({ inicio: inicio - desvio, fim: fim - desvio }));
    const emOrdem = ditas.every((dita, i) => !i || ditas[i - 1]!.inicio < dita.inicio);
    const acaba = ({ fim }: Trecho, i: number): number => Math.min(fim, ditas[i + 1]?.inicio ?? fim);
    return emOrdem ? ditas.map((dita, i) => ({ ...dita, fim: acaba(dita, i) })) : undefined;
  };
}

/** The same for a word: the clips that play its middle or, across a cut, enough of it. */
export function criarDizem(
  clipes: readonly Clipe[],
): (arquivo: string | undefined, dita: DitaNoArquivo) => Dito[] {
  const porArquivo = agrupar(
    clipes.filter(({ reverso }) => !reverso),
    ({ caminho }) => caminho,
  );
  const tocamEm = new Map([...porArquivo].map(([arquivo, seus]) => [arquivo, criarTocam(seus)]));
  return (arquivo = '', { inicio, fim, aos }) =>
    (tocamEm.get(arquivo)?.(aos, fim - inicio) ?? [])
      .map((clipe) => ({
        clipe,
        atraso: arredondar(inicio - tempoNaTimeline(clipe, Math.max(aos, clipe.entrada)), 3),
      }))
      .sort(porDistancia);
}

function porDistancia(a: Dito, b: Dito): number {
  return Math.abs(a.atraso) - Math.abs(b.atraso);
}

/** For what begins at this second of the file, and lasts so long on the timeline. */
function criarTocam(clipes: readonly Clipe[]): (aos: number, dura: number) => readonly Clipe[] {
  const em = porSegundo(clipes.map((clipe) => ({ inicio: clipe.entrada, fim: fimNoArquivo(clipe), clipe })));
  const quemDiz = quemDizEm(clipes);
  return (aos, dura) => {
    const { velocidade } = em(aos).find((tocado) => contem(tocado, aos))?.clipe ?? { velocidade: 1 };
    const dita = { inicio: aos, fim: aos + dura * velocidade };
    const tocam = em(meioDe(dita)).filter((tocado) => contem(tocado, meioDe(dita)));
    return tocam.length ? tocam.map(({ clipe }) => clipe) : [quemDiz(dita) ?? []].flat();
  };
}

/** The clip that says it, or the nearest of several. */
export function criarOndeSeFala(clipes: readonly Clipe[]): (cartela: Cartela) => Dito | undefined {
  const quemDiz = criarQuemDiz(clipes);
  return (cartela) => quemDiz(cartela)[0];
}

/** In order. Nothing for a caption that doesn't know its second. Without words, all of it is said at once. */
export function segundosDe(cartela: Cartela): DitaNoArquivo[] {
  const { _ouvidaAos } = cartela;
  const ditas = ditasNoTempo(cartela);
  const sabida = ditas.find(({ aos }) => aos !== undefined);
  let ponto = sabida && { t: sabida.inicio, aos: sabida.aos! };
  if (_ouvidaAos !== undefined) ponto = { t: inteira(cartela).inicio, aos: _ouvidaAos };
  return (ditas.length ? ditas : [{ ...cartela, aos: undefined, posta: undefined }]).flatMap(
    ({ inicio, fim, aos, posta }) => {
      if (aos !== undefined) ponto = { t: inicio, aos };
      return ponto ? { ...{ inicio, fim, aos: ponto.aos + inicio - ponto.t }, ...(posta && { posta }) } : [];
    },
  );
}

/** The second of its file that a caption says at this moment of the timeline, if it was heard in any clip. */
export function segundoDitoEm(
  projeto: Pick<Projeto, 'trilhas'>,
  cartela: Cartela,
  t: number,
): number | undefined {
  const [fala] = criarQuemDiz(clipesDoArquivo(projeto, cartela._ouvidaEm))(cartela);
  return fala && arredondar(segundoDoArquivo(fala.clipe, t - fala.atraso), 2);
}

/** The second part of a caption that was divided doesn't know its second any more. `toda` is the whole caption. */
export function comSegundo(projeto: Pick<Projeto, 'trilhas'>, parte: Cartela, toda = parte): Cartela {
  const _ouvidaAos = parte._ouvidaAos ?? segundoDitoEm(projeto, toda, parte.inicio);
  return _ouvidaAos === undefined ? parte : { ...parte, _ouvidaAos };
}

/** Notes how far from its words a hand has just put a caption: they are taken along by as much. */
export function notarLugar(projeto: Pick<Projeto, 'trilhas'>, cartela: Cartela): void {
  const [fala] = criarQuemDiz(clipesDoArquivo(projeto, cartela._ouvidaEm))(cartela);
  if (fala?.atraso) cartela._afastada = fala.atraso;
  else delete cartela._afastada;
}
