// Places captions that were timed in a media file on the timeline, through a clip's trim and speed.

import { arredondar, limitar } from '../numeros.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada } from '../projeto/tipos.ts';
import { textoSoCom } from './texto.ts';

type Cronometrada = Partial<Pick<Cartela, 'texto' | 'palavras' | '_ouvidaAos'>> & Trecho;

/** A card that reaches no further than this into the trim, in seconds of the file, is left out. */
const MARGEM = 0.02;

/**
 * New cards, cut to the clip's window. Only the constant speed moves them: a ramp or a freeze counts only in
 * that no card ends after the clip. Timed words that the trim took leave the card's text too.
 */
export function cartelasNoClipe<C extends Cronometrada>(textos: readonly C[], clipe: Readonly<Clipe>): C[] {
  const abre = clipe.entrada || 0;
  const fecha = clipe.saida ?? Number.POSITIVE_INFINITY;
  const velocidade = clipe.velocidade || 1;
  const acaba = fimDoClipe(clipe);
  const naTimeline = (t: number): number => clipe.inicio + (limitar(t, abre, fecha) - abre) / velocidade;

  return textos.flatMap((cartela) => {
    if (cartela.fim <= abre + MARGEM || cartela.inicio >= fecha - MARGEM) return [];
    const inicio = arredondar(naTimeline(cartela.inicio), 2);
    const fim = arredondar(Math.min(acaba, naTimeline(cartela.fim)), 2);
    if (fim <= inicio) return [];
    const cortado = Math.max(0, abre - cartela.inicio);
    const naCartela = (t: number): number =>
      arredondar(limitar((t - cortado) / velocidade, 0, fim - inicio), 3);
    const posta = { ...cartela, inicio, fim, _ouvidaAos: arredondar(cartela.inicio + cortado, 2) };
    if (!cartela.palavras?.length) return [posta];

    const palavras = cartela.palavras.map((p) => ({ ...p, de: naCartela(p.de), ate: naCartela(p.ate) }));
    const ouvida = ({ de, ate }: PalavraCronometrada): boolean =>
      (ate > 0 || cortado === 0) && de < arredondar(fim - inicio, 3);
    return soCom({ ...posta, palavras }, ouvida);
  });
}

/**
 * For a clip that was cut into pieces. Each timed word goes to the piece that holds its midpoint, or to the nearest
 * one where that was cut out, so a card across a cut is shared out and loses none. A card without timed words can't
 * be shared out: it stands over all the pieces that say some of it.
 */
export function cartelasNosPedacos<C extends Cronometrada>(
  textos: readonly C[],
  pedacos: readonly Readonly<Clipe>[],
): C[] {
  const pedacoEm = (meio: number): Readonly<Clipe> | undefined => {
    const distancias = pedacos.map(({ entrada, saida }) =>
      Math.max(0, entrada - meio, meio - (saida ?? meio)),
    );
    return pedacos[distancias.indexOf(Math.min(...distancias))];
  };
  return textos.flatMap((cartela) => {
    if (!cartela.palavras?.length) return sobreOsPedacos(cartela, pedacos);
    const daPalavra = ({ de, ate }: PalavraCronometrada) => pedacoEm(cartela.inicio + (de + ate) / 2);
    return [...new Set(cartela.palavras.map(daPalavra))].flatMap((pedaco) => {
      const parte = soCom(cartela, (palavra) => daPalavra(palavra) === pedaco);
      return pedaco ? cartelasNoClipe(parte, pedaco) : [];
    });
  });
}

/** Over the longest run of pieces that touch: the person may have moved them apart since. */
function sobreOsPedacos<C extends Cronometrada>(cartela: C, pedacos: readonly Readonly<Clipe>[]): C[] {
  const seguidas: C[] = [];
  for (const posta of pedacos.toSorted(porInicio).flatMap((pedaco) => cartelasNoClipe([cartela], pedaco))) {
    const anterior = seguidas.at(-1);
    if (anterior && posta.inicio - anterior.fim < MARGEM) anterior.fim = posta.fim;
    else seguidas.push(posta);
  }
  const duracao = ({ inicio, fim }: C): number => fim - inicio;
  return seguidas.toSorted((a, b) => duracao(b) - duracao(a)).slice(0, 1);
}

/** The card with only these of its timed words, in its text too; no card when none of them stays. */
function soCom<C extends Cronometrada>(cartela: C, fica: (palavra: PalavraCronometrada) => boolean): C[] {
  const palavras = cartela.palavras ?? [];
  if (palavras.every(fica)) return [cartela];
  if (!palavras.some(fica)) return [];
  const texto = textoSoCom(cartela.texto ?? '', palavras, palavras.map(fica));
  return [{ ...cartela, texto, palavras: palavras.filter(fica) }];
}
