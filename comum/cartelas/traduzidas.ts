// What the lines of a subtitle file translate. The studio may leave them over other sentences, as it does with captions.

import { agrupar } from '../agrupar.ts';
import { tempoNaTimeline } from '../clipes.ts';
import { inteira, veioDeSrt } from '../legendas.ts';
import { arredondar, ENCOSTADO } from '../numeros.ts';
import { porSegundo } from '../por-segundo.ts';
import { contem, emComum, fimNoArquivo, meioDe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Cartela, Clipe } from '../projeto/tipos.ts';
import { type Dito, segundosDe } from './onde-se-fala.ts';

/** Seconds of a file that are left of words which were cut out. */
const RESTO = 0.1;

/**
 * Answers what the captions say over which a new line stands: it goes by the word in its middle. A caption that a hand has put beside
 * its words takes the line along by its place alone.
 */
export function criarTraduzido(cartelas: readonly Cartela[]): (linha: Trecho) => Cartela['_traduz'] {
  const ditasEm = criarDitasEm(cartelas.filter(({ _afastada }) => !_afastada));
  return (linha) => {
    const longe = (dita: Trecho): number => Math.abs(meioDe(dita) - meioDe(linha));
    const ditas = ditasEm(linha).sort((a, b) => longe(a) - longe(b));
    const [noMeio] = ditas;
    if (!noMeio) return undefined;
    const suas = ditas.flatMap(({ arquivo, noArquivo }) => (arquivo === noMeio.arquivo ? noArquivo : []));
    return {
      arquivo: noMeio.arquivo,
      inicio: Math.min(...suas.map(({ inicio }) => inicio)),
      fim: Math.max(...suas.map(({ fim }) => fim)),
      aos: arredondar(meioDe(noMeio.noArquivo), 3),
      em: arredondar(meioDe(noMeio) - linha.inicio, 3),
      dura: arredondar(linha.fim - linha.inicio, 3),
    };
  };
}

/** Tells whether a line still stands over the captions that it translates, wherever the film has left them. */
export function criarSobreAsQueTraduz(cartelas: readonly Cartela[]): (linha: Cartela) => boolean {
  const ditasEm = criarDitasEm(cartelas);
  return (linha) =>
    ditasEm(linha).some(
      ({ arquivo, noArquivo }) => arquivo === linha._traduz?.arquivo && contem(noArquivo, linha._traduz.aos),
    );
}

/** Answers what captions say over which a line stands, with the seconds of the file. */
function criarDitasEm(cartelas: readonly Cartela[]) {
  const em = porSegundo(
    cartelas.flatMap((uma) => {
      const { _ouvidaEm: arquivo } = uma;
      if (!arquivo || veioDeSrt(uma)) return [];
      return segundosDe(uma).map((dita) => {
        const { inicio, fim, aos, ateAos = aos + fim - inicio } = dita;
        return { inicio, fim, arquivo, noArquivo: { inicio: aos, fim: ateAos } };
      });
    }),
  );
  return (linha: Trecho) =>
    em(linha.inicio, linha.fim).filter((dita) => contem(linha, meioDe(dita)) || contem(dita, meioDe(linha)));
}

/**
 * Tells of a line that stands over other words than it translates which clip says these, and by how much it is late; null where nobody
 * says them any more. Undefined where it is in its place, or nobody knows: somebody has changed its length since it came, only some of
 * the words are left, or another recording plays there, which may say the same.
 */
export function criarOndeTraduz(clipes: readonly Clipe[]): (linha: Cartela) => Dito | null | undefined {
  let porArquivo: ReturnType<typeof tocadosPorArquivo> | undefined;
  return (linha) => {
    const { _traduz } = linha;
    const toda = inteira(linha);
    if (!_traduz || Math.abs(toda.fim - toda.inicio - _traduz.dura) > ENCOSTADO) return undefined;
    const { inicio, fim, aos, em } = _traduz;
    porArquivo ??= tocadosPorArquivo(clipes);
    const arquivo = porArquivo.get(_traduz.arquivo);
    if (!arquivo) return undefined;
    const { lugares, tocados } = arquivo;
    if (!tocados(inicio, fim).some((tocado) => emComum(tocado, _traduz) > RESTO)) {
      const t = meioDe(linha);
      return lugares(t).some((lugar) => contem(lugar, t)) ? null : undefined;
    }
    const tocamEm = (segundo: number) => tocados(segundo).filter((tocado) => contem(tocado, segundo));
    if (!tocamEm(inicio + RESTO).length || !tocamEm(fim - RESTO).length) return undefined;
    const [fala] = tocamEm(aos)
      .filter(({ clipe }) => !clipe.reverso)
      .map(({ clipe }) => ({
        clipe,
        atraso: arredondar(toda.inicio + em - tempoNaTimeline(clipe, aos), 3),
      }))
      .sort((a, b) => Math.abs(a.atraso) - Math.abs(b.atraso));
    return fala && !contem(linha, toda.inicio + em - fala.atraso) ? fala : undefined;
  };
}

/** Where the clips of each file stand, and which of its seconds they play. */
function tocadosPorArquivo(clipes: readonly Clipe[]) {
  return new Map(
    [...agrupar(clipes, ({ caminho }) => caminho)].map(([arquivo, seus]) => {
      const tocados = seus.map((clipe) => ({ clipe, inicio: clipe.entrada, fim: fimNoArquivo(clipe) }));
      return [arquivo, { lugares: porSegundo(seus.map(trechoDoClipe)), tocados: porSegundo(tocados) }];
    }),
  );
}
