// Takes the words out of the captions that were struck in the text, and are about to be cut out of the film.

import { palavrasDe } from '../palavras.ts';
import { fimDoClipe, fimNoArquivo } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada, Projeto, Trilha } from '../projeto/tipos.ts';
import { tempoNaTimeline, trechoNaTimeline } from '../trechos.ts';
import type { ClipeNaTrilha } from '../vinculos.ts';
import { criarDonoDeCartela, ehLegenda } from './dono.ts';
import { corrigirPalavras, letrasDe, textoSoCom } from './texto.ts';

/** The words of a file, and for each a flag: 1 kept, 0 struck. */
export type Fala = { palavras: readonly PalavraCronometrada[]; mantidas: readonly number[] };

/** A word that is heard on the timeline, and whether it still is after the cut. */
type Dita = PalavraCronometrada & { fica: boolean };

/** Seconds by which rounding, or a hand, puts a caption beside its words. */
const ATRASO_MINIMO = 0.1;
/** Seconds by which rounding makes two words overlap that touch. */
const QUASE_NADA = 0.002;

/** Takes the struck words of a clip, which is about to be cut, out of the cards that go along with these tracks. */
export function riscarNasLegendas(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipe }: ClipeNaTrilha,
  filmes: ReadonlySet<Trilha>,
  fala: Fala,
): void {
  const donoDe = criarDonoDeCartela(projeto, trilha);
  const deTexto = projeto.trilhas.filter(({ tipo, trancada }) => tipo === 'texto' && !trancada);
  const atrasos = new Map<Cartela, number>();
  for (const cartela of deTexto.flatMap(({ textos }) => textos)) {
    const dono = cartela.fim > clipe.inicio ? donoDe(cartela) : undefined;
    if (dono && filmes.has(dono.trilha)) atrasos.set(cartela, atrasoDe(cartela, dono.clipe));
  }
  const ditas = ditasNaTimeline({ trilha, clipe }, fala, [...atrasos.keys()]);
  for (const uma of deTexto)
    uma.textos = uma.textos.flatMap((cartela) => {
      const atraso = atrasos.get(cartela);
      if (atraso === undefined) return cartela;
      const naHora = { ...cartela, inicio: cartela.inicio - atraso, fim: cartela.fim - atraso };
      const resta = cartelaSemDitas(naHora, ditas);
      if (resta === naHora) return cartela;
      return resta ? { ...resta, inicio: resta.inicio + atraso, fim: resta.fim + atraso } : [];
    });
}

/** A trim in the studio moves the film under its captions, which then stand beside what they say. */
function atrasoDe({ inicio, _ouvidaAos: ouvidaAos }: Cartela, clipe: Clipe | undefined): number {
  if (!clipe || ouvidaAos === undefined) return 0;
  if (ouvidaAos < clipe.entrada || ouvidaAos > fimNoArquivo(clipe)) return 0;
  const atraso = inicio - tempoNaTimeline(clipe, ouvidaAos);
  return Math.abs(atraso) < ATRASO_MINIMO ? 0 : atraso;
}

/**
 * Where the words are heard, also those of the pieces beside the clip, over which a caption may reach. They come in the
 * order in which captions write them: that of the file.
 */
function ditasNaTimeline(
  { trilha, clipe: cortado }: ClipeNaTrilha,
  { palavras, mantidas }: Fala,
  cartelas: readonly Cartela[],
): Dita[] {
  const sobre = cartelas.filter(({ inicio }) => inicio < fimDoClipe(cortado));
  const de = Math.min(...sobre.map(({ inicio }) => inicio));
  const ate = Math.max(...sobre.map(({ fim }) => fim));
  return trilha.clipes
    .filter((um) => um.caminho === cortado.caminho && um.inicio < ate && fimDoClipe(um) > de)
    .flatMap((um) =>
      palavras.flatMap((palavra, i) => {
        const { inicio, fim } = trechoNaTimeline(um, { inicio: palavra.de, fim: palavra.ate });
        const meio = (inicio + fim) / 2;
        if (meio < um.inicio || meio >= fimDoClipe(um)) return [];
        return { texto: palavra.texto, de: inicio, ate: fim, fica: um !== cortado || Boolean(mantidas[i]) };
      }),
    )
    .sort((a, b) => (cortado.reverso ? b.de - a.de : a.de - b.de));
}

/**
 * What remains of a card when some of the words that are heard under it go; null for a caption of which nothing
 * remains. `ditas` are in seconds of the timeline, and in the order in which a caption writes them. A title, which
 * says something else, stays as it is.
 */
function cartelaSemDitas(cartela: Cartela, ditas: readonly Dita[]): Cartela | null {
  const { inicio, fim, texto } = cartela;
  const suas = ditas.filter(({ de, ate }) => (de + ate) / 2 >= inicio && (de + ate) / 2 < fim);
  if (suas.every(({ fica }) => fica) || !mostraAFala(cartela, suas)) return cartela;

  const [palavras, aoLado] = cartela.palavras
    ? [cartela.palavras, suas.map((dita) => ({ ...dita, de: dita.de - inicio, ate: dita.ate - inicio }))]
    : palavrasPelaOrdem(texto, suas);
  const ficam = palavras.map((palavra) => aindaSeDiz(palavra, aoLado));
  if (!ficam.includes(true)) return null;
  const resta = { ...cartela, texto: textoSoCom(texto, palavras, ficam) };
  if (cartela.palavras) return { ...resta, palavras: palavras.filter((_, i) => ficam[i]) };
  // It stands over what it still says: the rest would be cut away from under it.
  const noTempo = suas.toSorted((a, b) => a.de - b.de);
  const [primeira, ultima] = [
    noTempo.findIndex(({ fica }) => fica),
    noTempo.findLastIndex(({ fica }) => fica),
  ];
  return {
    ...resta,
    inicio: primeira ? noTempo[primeira]!.de : inicio,
    fim: ultima < noTempo.length - 1 ? noTempo[ultima]!.ate : fim,
  };
}

/**
 * The words of a card that has no times for them, beside what is said under it. Only their order counts, since a
 * reversed clip says them backwards. The said ones get long times with a pause after each, the place of added words.
 */
function palavrasPelaOrdem(texto: string, ditas: readonly Dita[]): [PalavraCronometrada[], Dita[]] {
  const emOrdem = ditas.map((dita, i) => ({ ...dita, de: i * 100, ate: i * 100 + 98 }));
  return [corrigirPalavras({ inicio: 0, fim: ditas.length * 100, palavras: emOrdem }, texto) ?? [], emOrdem];
}

/** What somebody added between two words goes with either of them: the cut takes the pause beside a struck word. */
function aindaSeDiz({ de, ate }: PalavraCronometrada, ditas: readonly Dita[]): boolean {
  const comum = (dita: Dita): number => Math.min(ate, dita.ate) - Math.max(de, dita.de);
  const dita = ditas.reduce((a, b) => (comum(b) > comum(a) ? b : a));
  if (comum(dita) > QUASE_NADA) return dita.fica;
  const meio = (de + ate) / 2;
  const emOrdem = ditas.toSorted((a, b) => a.de - b.de);
  const vizinhas = [emOrdem.findLast((uma) => uma.de < meio), emOrdem.find((uma) => uma.ate > meio)];
  return vizinhas.every((vizinha) => vizinha?.fica ?? true);
}

/** Older block captions bear no mark, and are known by their words. */
function mostraAFala(cartela: Cartela, ditas: readonly Dita[]): boolean {
  if (ehLegenda(cartela)) return true;
  const faladas = new Set(ditas.flatMap((dita) => palavrasDe(dita.texto).map(letrasDe)));
  const escritas = palavrasDe(cartela.texto).map(letrasDe);
  return escritas.filter((escrita) => faladas.has(escrita)).length * 2 >= escritas.length;
}
