// Places captions that were timed in a media file on the timeline, through a clip's trim and speed.

import { emPassagens } from '../clipes.ts';
import { arredondar, limitar } from '../numeros.ts';
import { porSegundo } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, fimDoClipe, meioDe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada } from '../projeto/tipos.ts';
import { comDitas, comDuracao, ditasDe, ditasNoTempo, MENOR_PALAVRA } from './ditas.ts';
import { textoSoCom } from './texto.ts';

type Cronometrada = Partial<Pick<Cartela, 'texto' | 'palavras' | '_ditas' | '_ouvidaAos'>> & Trecho;

type DoPedaco<C, P> = { pedaco: P; cartela: C };

/** A card that reaches no further than this into the trim, in seconds of the file, is left out. */
const MARGEM = 0.02;
/** Of a word across a cut, a piece that plays less says nothing that anybody would hear. */
const AUDIVEL = 0.1;

/**
 * New cards, cut to the clip's window, with the words that the clip says: those whose middle it plays. Only the constant
 * speed moves them: a ramp or a freeze counts only in that no card ends after the clip.
 */
export function cartelasNoClipe<C extends Cronometrada>(textos: readonly C[], clipe: Readonly<Clipe>): C[] {
  return cartelasNosPedacos(textos, [clipe]);
}

/**
 * For a clip that was cut into pieces. A card across a cut is shared out between them. One without timed words can't be:
 * it stands over all the pieces that say some of it.
 */
export function cartelasNosPedacos<C extends Cronometrada>(
  textos: readonly C[],
  pedacos: readonly Readonly<Clipe>[],
): C[] {
  return repartir(textos, pedacos).map(({ cartela }) => cartela);
}

/** For all clips that play the file, each card with the one that says it. A copy of a clip says its words once more. */
export function cartelasDosClipes<C extends Cronometrada, P extends Readonly<Clipe>>(
  textos: readonly C[],
  clipes: readonly P[],
): DoPedaco<C, P>[] {
  return emPassagens(clipes).flatMap((passagem) => repartir(textos, passagem));
}

/** A card that stands over several pieces is the first one's. */
function repartir<C extends Cronometrada, P extends Readonly<Clipe>>(
  textos: readonly C[],
  pedacos: readonly P[],
): DoPedaco<C, P>[] {
  const quemDiz = quemDizEm(pedacos);
  return textos.flatMap((cartela) => {
    const ditas = ditasDe(cartela);
    if (!ditas.length) return sobreOsPedacos(cartela, pedacos);
    const donos = ditasNoTempo(cartela).map(quemDiz);
    return [...new Set(donos)].flatMap((pedaco) => {
      const ficam = donos.map((dono) => dono === pedaco);
      const parte = ficam.includes(false)
        ? { ...cartela, texto: textoSoCom(cartela.texto ?? '', ditas, ficam) }
        : cartela;
      const suas = ditas.filter((_, i) => ficam[i]);
      return pedaco ? porNoClipe(parte, pedaco, suas).map((posta) => ({ pedaco, cartela: posta })) : [];
    });
  });
}

/** A pause that was measured may reach into a word: the piece that still plays most of it says it. */
export function quemDizEm<P extends Readonly<Clipe>>(pedacos: readonly P[]): (dita: Trecho) => P | undefined {
  const noArquivo = pedacos.map((pedaco) => {
    const { entrada: inicio, saida } = pedaco;
    return { pedaco, inicio, fim: saida ?? Number.POSITIVE_INFINITY };
  });
  const semFim = noArquivo.filter(({ fim }) => fim === Number.POSITIVE_INFINITY);
  const entre = porSegundo(noArquivo.filter(({ fim }) => fim < Number.POSITIVE_INFINITY));
  const ultimaEntrada = noArquivo.reduce((maior, { inicio }) => Math.max(maior, inicio), 0);
  const primeiraSaida = noArquivo.reduce((menor, { fim }) => Math.min(menor, fim), Number.POSITIVE_INFINITY);
  return (dita) => {
    const meio = meioDe(dita);
    const inteiro = [...entre(meio), ...semFim].find(({ inicio, fim }) => inicio <= meio && meio < fim);
    const cortada = ultimaEntrada > meio && primeiraSaida <= meio;
    if (inteiro || !cortada) return inteiro?.pedaco;
    const [maior] = [...entre(dita.inicio, dita.fim), ...semFim].sort(
      (a, b) => emComum(b, dita) - emComum(a, dita),
    );
    return maior && emComum(maior, dita) >= AUDIVEL ? maior.pedaco : undefined;
  };
}

function porNoClipe<C extends Cronometrada>(
  cartela: C,
  clipe: Readonly<Clipe>,
  ditas: readonly PalavraCronometrada[] = [],
): C[] {
  const { entrada, velocidade } = clipe;
  const saida = clipe.saida ?? Number.POSITIVE_INFINITY;
  if (cartela.fim <= entrada + MARGEM || cartela.inicio >= saida - MARGEM) return [];
  const naTimeline = (t: number): number =>
    clipe.inicio + (limitar(t, entrada, saida) - entrada) / velocidade;
  const inicio = arredondar(naTimeline(cartela.inicio), 2);
  const fim = arredondar(Math.min(fimDoClipe(clipe), naTimeline(cartela.fim)), 2);
  if (fim <= inicio) return [];

  const cortado = Math.max(0, entrada - cartela.inicio);
  const naCartela = (t: number): number =>
    arredondar(limitar((t - cortado) / velocidade, 0, fim - inicio), 3);
  const suas = ditas.map((dita) => {
    const de = Math.min(naCartela(dita.de), arredondar(fim - inicio - MENOR_PALAVRA, 3));
    const noArquivo = (t: number): number => arredondar(cartela.inicio + t, 3);
    const aos = dita.aos ?? [noArquivo(dita.de), noArquivo(dita.ate)];
    return comDuracao({ ...dita, de, ate: naCartela(dita.ate), aos });
  });
  const _ouvidaAos = arredondar(cartela.inicio + cortado, 2);
  return [{ ...cartela, inicio, fim, _ouvidaAos, ...(suas.length && comDitas(cartela, suas)) }];
}

/** Over the longest run of pieces that touch: the person may have moved them apart since. */
function sobreOsPedacos<C extends Cronometrada, P extends Readonly<Clipe>>(
  cartela: C,
  pedacos: readonly P[],
): DoPedaco<C, P>[] {
  const seguidas: DoPedaco<C, P>[] = [];
  for (const pedaco of pedacos.toSorted(porInicio))
    for (const posta of porNoClipe(cartela, pedaco)) {
      const anterior = seguidas.at(-1)?.cartela;
      if (anterior && posta.inicio - anterior.fim < MARGEM) anterior.fim = posta.fim;
      else seguidas.push({ pedaco, cartela: posta });
    }
  const duracao = ({ cartela: { inicio, fim } }: DoPedaco<C, P>): number => fim - inicio;
  return seguidas.toSorted((a, b) => duracao(b) - duracao(a)).slice(0, 1);
}
