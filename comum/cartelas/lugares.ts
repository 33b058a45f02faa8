// What stood under the cards of a track before its clips changed, and where each moment of it is played now.

import { percorrido, tempoDePercorrer } from '../divisao.ts';
import { limitar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { duracaoNaTimeline, fimDoClipe, fimNoArquivo, type Trecho } from '../projeto/tempo.ts';
import type { Clipe, Trilha } from '../projeto/tipos.ts';
import { trechoNaTimeline } from '../trechos.ts';

/** What each clip that was cut became, with the moments at which the pieces were played before. */
export type Partes = ReadonlyMap<Clipe, ReadonlyMap<Clipe, number>>;

/** A clip as it was, over the span of the timeline that it had. */
type Antigo = Trecho & { clipe: Clipe; antes: Clipe };

/** Only `resta` is still played: a trim or a cut took what lay beside it. */
export type Lugar = Antigo & { resta: Trecho };

/** The place of one clip, which its pieces share. */
type Tomada = Trecho & { lugares: readonly Lugar[] };

/** What a card stood over at a moment; over black, the clip before it. */
export type Filme = (t: number) => Lugar | undefined;

export function lugaresDe({ clipes }: Trilha): Antigo[] {
  return clipes
    .toSorted(porInicio)
    .map((clipe) => ({ clipe, antes: { ...clipe }, inicio: clipe.inicio, fim: fimDoClipe(clipe) }));
}

/** `desde` is the moment of the first change. Where clips overlapped, a card stood over its own one, `dono`. */
export function filmeDe(
  antigos: readonly Antigo[],
  partes: Partes,
): { desde: number; sob: (dono: Clipe | undefined) => Filme } {
  const porClipe = new Map(
    antigos.map((antigo): [Clipe, Tomada] => {
      const pedacos = partes.get(antigo.clipe);
      const lugares = pedacos ? emPedacos(antigo, pedacos) : [inteiro(antigo)];
      return [antigo.clipe, { inicio: antigo.inicio, fim: antigo.fim, lugares }];
    }),
  );
  const tomadas = [...porClipe.values()].filter(({ lugares }) => lugares.length > 0);
  const mudaram = tomadas.flatMap(({ lugares }) => lugares.filter(mudou));
  return {
    desde: mudaram.reduce((desde, { inicio }) => Math.min(desde, inicio), Number.POSITIVE_INFINITY),
    sob(dono) {
      const sua = dono && porClipe.get(dono);
      return (t) => {
        const tomada = sua && sua.inicio <= t && t < sua.fim ? sua : ultimoAte(tomadas, t);
        return tomada && ultimoAte(tomada.lugares, t);
      };
    },
  };
}

/** Where second `t` of the timeline stands now. At a cut it goes along with the film at `junto`, a moment beside it. */
export function ondeFica(t: number, junto: number, filme: Filme): number {
  const lugar = filme(junto);
  if (!lugar) return t;
  const { inicio, fim, resta } = lugar;
  const fora = t - limitar(t, inicio, fim);
  // What is no longer played falls on the edge of what is.
  const tocado = limitar(t - fora, resta.inicio, resta.fim);
  // Over black, a card keeps its distance to the clip before it.
  return junto < fim ? ondeToca(lugar, tocado + fora) : ondeToca(lugar, tocado) + fora;
}

/** False where a trim or a cut took the film away. */
export function aindaToca(t: number, filme: Filme): boolean {
  const lugar = filme(t);
  return !lugar || t >= lugar.fim || (lugar.resta.inicio <= t && t < lugar.resta.fim);
}

function inteiro(antigo: Antigo): Lugar {
  const { clipe, antes, inicio, fim } = antigo;
  const aparado = clipe.entrada !== antes.entrada || clipe.saida !== antes.saida;
  if (!aparado || tempoParado(clipe) || tempoParado(antes)) return { ...antigo, resta: { inicio, fim } };
  const fica = trechoNaTimeline(antes, { inicio: clipe.entrada, fim: fimNoArquivo(clipe) });
  const resta = { inicio: limitar(fica.inicio, inicio, fim), fim: limitar(fica.fim, inicio, fim) };
  return { ...antigo, resta };
}

/** Each piece also has the span beside it that was cut out. */
function emPedacos({ inicio, fim }: Antigo, pedacos: ReadonlyMap<Clipe, number>): Lugar[] {
  const comecos = [...pedacos.values()];
  return [...pedacos].map(([clipe, comeco], i) => {
    const antes = { ...clipe, inicio: comeco };
    const resta = { inicio: comeco, fim: fimDoClipe(antes) };
    return { clipe, antes, resta, inicio: i ? comeco : inicio, fim: comecos[i + 1] ?? fim };
  });
}

function mudou({ clipe, antes, inicio, fim }: Lugar): boolean {
  return clipe.inicio !== inicio || clipe.entrada !== antes.entrada || fimDoClipe(clipe) !== fim;
}

/** The last one that has begun by then. Halving the list finds it: a long film has thousands of clips and words. */
function ultimoAte<T extends Trecho>(lista: readonly T[], t: number): T | undefined {
  let [de, ate] = [0, lista.length];
  while (de < ate) {
    const meio = (de + ate) >> 1;
    if (lista[meio]!.inicio <= t) de = meio + 1;
    else ate = meio;
  }
  return lista[de - 1];
}

/** A moment that was trimmed away falls before the clip's start or after its end. */
function ondeToca({ clipe, antes }: Lugar, t: number): number {
  const rel = t - antes.inicio;
  if (tempoParado(clipe) || tempoParado(antes))
    return clipe.inicio + (rel * duracaoNaTimeline(clipe)) / duracaoNaTimeline(antes);
  const aparado = clipe.reverso ? fimNoArquivo(clipe) - fimNoArquivo(antes) : antes.entrada - clipe.entrada;
  return clipe.inicio + tempoDePercorrer(clipe, percorrido(antes, rel) + aparado);
}
