// Which clips say a caption: those that play the seconds of the file at which it was heard, wherever either stands. The studio
// moves the film under its captions.

import { agrupar } from '../agrupar.ts';
import { clipesDoArquivo, segundoDoArquivo, tempoNaTimeline } from '../clipes.ts';
import { inteira } from '../legendas.ts';
import { arredondar } from '../numeros.ts';
import { porSegundo } from '../por-segundo.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { contem, fimNoArquivo, meioDe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada, Projeto } from '../projeto/tipos.ts';
import { ditasDe, falasDe } from './ditas.ts';
import { quemDizEm } from './no-clipe.ts';

/** A clip that says a caption, and by how many seconds that stands behind its words. */
export type Dito = { clipe: Clipe; atraso: number };

/** Seconds. Nobody sees that a caption is so much beside its words. */
export const NO_LUGAR = 0.05;
/** How many seconds of its file a clip may play in one. */
const MAIS_RAPIDO = 4;

/** What is said on a caption, and from when to when in its file. Captions of earlier versions don't know the end. */
export type DitaNoArquivo = Trecho & { aos: number; ateAos?: number | undefined; posta?: true | undefined };

/** Answers those of the clips that say some of a caption, the nearest first. */
export function criarQuemDiz(
  clipes: readonly Clipe[],
  dizem = criarDizem(clipes),
): (cartela: Cartela) => Dito[] {
  const [sob, deTras] = [criarSob(clipes), criarSob(clipes.filter(({ reverso }) => reverso))];
  return (cartela) => {
    const todas = segundosDe(cartela);
    const faladas = todas.filter(({ posta }) => !posta);
    const ditas = faladas.length ? faladas : todas;
    // Played backwards, or without its seconds, its place alone tells.
    const falas = ditas.length ? deTras(cartela) : sob(cartela);
    for (const dita of ditas) {
      const [antes, suas] = [falas[0], dizem(cartela._ouvidaEm, dita).map(aOlho)];
      // Most captions stand over their first word, or are late as a whole.
      if (suas[0]?.atraso === 0) return suas;
      if (suas[0] && antes && Math.abs(suas[0].atraso - antes.atraso) < NO_LUGAR) break;
      falas.push(...suas);
    }
    return falas.sort(porDistancia);
  };
}

/** What nobody sees counts as in place. */
function aOlho({ clipe, atraso }: Dito): Dito {
  return { clipe, atraso: Math.abs(atraso) < NO_LUGAR ? 0 : atraso };
}

/** Answers those that play its file where the caption stands. */
export function criarSob(clipes: readonly Clipe[]): (cartela: Cartela) => Dito[] {
  if (!clipes.length) return () => [];
  let em: ReturnType<typeof porSegundo<Trecho & { clipe: Clipe }>> | undefined;
  return (cartela) => {
    const { _ouvidaEm } = cartela;
    em ??= porSegundo(clipes.map((clipe) => ({ ...trechoDoClipe(clipe), clipe })));
    return falasDe(cartela).flatMap((fala) =>
      em!(meioDe(fala))
        .filter((lugar) => contem(lugar, meioDe(fala)) && (!_ouvidaEm || lugar.clipe.caminho === _ouvidaEm))
        .map(({ clipe }) => ({ clipe, atraso: 0 })),
    );
  };
}

/**
 * Answers when each word is said of a caption that stands so far behind one of them. Undefined where that is true of all of them, or
 * they are said in another order. One that doesn't know its second goes with the one before it.
 */
export function criarQuandoDiz(
  dizem: ReturnType<typeof criarDizem>,
): (cartela: Cartela, atraso: number) => Trecho[] | undefined {
  return (cartela, atraso) => {
    const { inicio, _ouvidaEm } = cartela;
    const desvioDe = ({ de, ate, aos }: PalavraCronometrada, anterior: number): number => {
      const longe = (dito: Dito): number => Math.abs(dito.atraso - anterior);
      const dita = aos && { inicio: inicio + de, fim: inicio + ate, aos: aos[0], ateAos: aos[1] };
      const falas = dita ? dizem(_ouvidaEm, dita) : [];
      return falas.sort((a, b) => longe(a) - longe(b))[0]?.atraso ?? anterior;
    };
    const faladas = ditasDe(cartela);
    // Where film has gone or come between two of them, the last one has moved.
    const ultima = faladas.at(-1);
    if (!ultima || Math.abs(desvioDe(ultima, atraso) - atraso) < NO_LUGAR) return undefined;
    let desvio = atraso;
    const ditas = faladas.map((dita) => {
      desvio = desvioDe(dita, desvio);
      return { inicio: inicio + dita.de - desvio, fim: inicio + dita.ate - desvio };
    });
    const emOrdem = ditas.every((dita, i) => !i || ditas[i - 1]!.inicio < dita.inicio);
    const acaba = ({ fim }: Trecho, i: number): number => Math.min(fim, ditas[i + 1]?.inicio ?? fim);
    return emOrdem ? ditas.map((dita, i) => ({ ...dita, fim: acaba(dita, i) })) : undefined;
  };
}

/** Answers those of the clips that say a word, the nearest first: they play its middle or, across a cut, enough of it. */
export function criarDizem(
  clipes: readonly Clipe[],
): (arquivo: string | undefined, dita: DitaNoArquivo) => Dito[] {
  const porArquivo = agrupar(
    clipes.filter((clipe) => !clipe.reverso && !tempoParado(clipe)),
    ({ caminho }) => caminho,
  );
  const tocamEm = new Map([...porArquivo].map(([arquivo, seus]) => [arquivo, criarTocam(seus)]));
  return (arquivo = '', dita) =>
    (tocamEm.get(arquivo)?.(dita) ?? [])
      .map((clipe) => ({
        clipe,
        atraso: arredondar(dita.inicio - tempoNaTimeline(clipe, Math.max(dita.aos, clipe.entrada)), 3),
      }))
      .sort(porDistancia);
}

function porDistancia(a: Dito, b: Dito): number {
  return Math.abs(a.atraso) - Math.abs(b.atraso);
}

function criarTocam(clipes: readonly Clipe[]): (dita: DitaNoArquivo) => readonly Clipe[] {
  const em = porSegundo(clipes.map((clipe) => ({ inicio: clipe.entrada, fim: fimNoArquivo(clipe), clipe })));
  let maiorParteEm: ReturnType<typeof quemDizEm<Clipe>> | undefined;
  return ({ inicio, fim, aos, ateAos }) => {
    const ali = em(aos, ateAos ?? aos + (fim - inicio) * MAIS_RAPIDO);
    const velocidade = ali.find((tocado) => contem(tocado, aos))?.clipe.velocidade ?? 1;
    const dita = { inicio: aos, fim: ateAos ?? aos + (fim - inicio) * velocidade };
    const tocam = ali.filter((tocado) => contem(tocado, meioDe(dita)));
    if (tocam.length) return tocam.map(({ clipe }) => clipe);
    maiorParteEm ??= quemDizEm(clipes);
    return [maiorParteEm(dita) ?? []].flat();
  };
}

/** The clip that says it, or the nearest of several. */
export function criarOndeSeFala(clipes: readonly Clipe[]): (cartela: Cartela) => Dito | undefined {
  const quemDiz = criarQuemDiz(clipes);
  return (cartela) => quemDiz(cartela)[0];
}

export function sabeQuando(cartela: Cartela): boolean {
  return cartela._ouvidaAos !== undefined || ditasDe(cartela).some(({ aos }) => aos);
}

/** In order. Nothing for a caption that doesn't know its second. Without words, all of it is said at once. */
export function segundosDe(cartela: Cartela): DitaNoArquivo[] {
  const { inicio, fim, _ouvidaAos } = cartela;
  const ditas = ditasDe(cartela);
  const sabida = ditas.find(({ aos }) => aos);
  let ponto = sabida && { t: inicio + sabida.de, aos: sabida.aos![0] };
  if (_ouvidaAos !== undefined) ponto = { t: inteira(cartela).inicio, aos: _ouvidaAos };
  if (!ponto) return [];
  const { t, aos } = ponto;
  if (!ditas.length) return [{ inicio, fim, aos: aos + inicio - t }];
  let adiante = aos - t;
  return ditas.map((dita) => {
    const comeca = inicio + dita.de;
    if (dita.aos) adiante = dita.aos[0] - comeca;
    const noArquivo = { aos: comeca + adiante, ateAos: dita.aos?.[1], posta: dita.posta };
    return { inicio: comeca, fim: inicio + dita.ate, ...noArquivo };
  });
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

/**
 * Notes how far from its words a hand has put a caption that it has just moved by `passo`. Where the film has left that behind, only
 * the hand's own way counts, unless it has brought it back. What is read out from there is another sentence.
 */
export function notarLugar(projeto: Pick<Projeto, 'trilhas'>, cartela: Cartela, passo: number): void {
  const [fala] = criarQuemDiz(clipesDoArquivo(projeto, cartela._ouvidaEm))(cartela);
  const [pelaMao, daFala] = [arredondar((cartela._afastada ?? 0) + passo, 3), fala?.atraso ?? 0];
  delete cartela._afastada;
  delete cartela._narrada;
  delete cartela._traduz;
  if (daFala) cartela._afastada = Math.abs(pelaMao) < Math.abs(daFala) ? pelaMao : daFala;
}
