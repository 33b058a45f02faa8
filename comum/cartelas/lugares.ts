// What stood under the cards of a track before its clips changed, and where each moment of it is played now.

import { percorrido, tempoDePercorrer } from '../divisao.ts';
import { LIMITES } from '../limites.ts';
import { limitar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { duracaoNaTimeline, fimDoClipe, fimNoArquivo, type Trecho } from '../projeto/tempo.ts';
import type { Clipe, Trilha } from '../projeto/tipos.ts';
import { trechoNaTimeline } from '../trechos.ts';

/** What each clip that was cut became, with the moments at which the pieces were played before. */
export type Partes = ReadonlyMap<Clipe, ReadonlyMap<Clipe, number>>;

type Antigo = Trecho & { clipe: Clipe; antes: Clipe };

/**
 * A clip as it was. Only `resta` of its span is still played: a trim or a cut took what lay beside it. One that plays
 * the same as before has moved by `passo`.
 */
export type Lugar = Antigo & { resta: Trecho; passo?: number };

/** The place of one clip, which its pieces share. */
type Tomada = Trecho & { lugares: readonly Lugar[] };

/** What a card stood over at a moment; over black, the clip before it. */
export type Filme = (t: number) => Lugar | undefined;

/** Seconds. No card can stand over two clips that came further apart, or overlap by more than a transition. */
const SEPARADOS = 0.5;

/** The fields that say what a clip plays. */
const TOCAM = ['entrada', 'saida', 'velocidade', 'envelopeVelocidade', 'congelar', 'reverso'] as const;

export function lugaresDe({ clipes }: Trilha): Antigo[] {
  return clipes
    .toSorted(porInicio)
    .map((clipe) => ({ clipe, antes: { ...clipe }, inicio: clipe.inicio, fim: fimDoClipe(clipe) }));
}

/** What became of a track. */
export type Mudanca = {
  /** The moment of the first change. */
  desde: number;
  /** Where clips began that are no longer beside the one before. */
  emendasDesfeitas: readonly number[];
  /** Where clips overlapped, a card stood over its own one. */
  sob: (dono: Clipe | undefined) => Filme;
};

export function mudancaDe(antigos: readonly Antigo[], partes: Partes): Mudanca {
  const porClipe = new Map<Clipe, Tomada>();
  const tomadas: Tomada[] = [];
  for (const antigo of antigos) {
    const pedacos = partes.get(antigo.clipe);
    const lugares = pedacos ? emPedacos(antigo, pedacos) : [inteiro(antigo)];
    const tomada = { inicio: antigo.inicio, fim: antigo.fim, lugares };
    porClipe.set(antigo.clipe, tomada);
    for (const pedaco of pedacos?.keys() ?? []) porClipe.set(pedaco, tomada);
    if (lugares.length) tomadas.push(tomada);
  }
  const mudada = tomadas.find(({ lugares }) => lugares.some(mudou));
  return {
    desde: mudada?.lugares.find(mudou)?.inicio ?? Number.POSITIVE_INFINITY,
    emendasDesfeitas: tomadas.flatMap((tomada, i) =>
      i && separaram(tomadas[i - 1]!.lugares.at(-1)!, tomada.lugares[0]!) ? tomada.inicio : [],
    ),
    sob(dono) {
      const sua = dono && porClipe.get(dono);
      return (t) => {
        if (sua && sua.inicio <= t && t < sua.fim) return ultimoAte(sua.lugares, t);
        let i = quantosAte(tomadas, t) - 1;
        // What a card says after its own clip is said by the one that began first.
        while (sua && sua.fim <= t && (tomadas[i - 1]?.fim ?? 0) > t) i--;
        return ultimoAte(tomadas[i]?.lugares ?? [], t);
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

/** For cards that somebody typed. They show none of the film's words, so a trim takes nothing from them. */
export function semAparos(filme: Filme): Filme {
  return (t) => {
    const lugar = filme(t);
    return lugar && { ...lugar, resta: { inicio: lugar.antes.inicio, fim: fimDoClipe(lugar.antes) } };
  };
}

/** False where a trim or a cut took the film away. */
export function aindaToca(t: number, filme: Filme): boolean {
  const lugar = filme(t);
  return !lugar || t >= lugar.fim || (lugar.resta.inicio <= t && t < lugar.resta.fim);
}

function inteiro(antigo: Antigo): Lugar {
  const { clipe, antes, inicio, fim } = antigo;
  if (TOCAM.every((campo) => clipe[campo] === antes[campo]))
    return { ...antigo, resta: { inicio, fim }, passo: clipe.inicio - inicio };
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

function separaram(a: Lugar, b: Lugar): boolean {
  const vao = b.clipe.inicio - fimDoClipe(a.clipe);
  const trocados = b.clipe.inicio < a.clipe.inicio;
  return trocados || vao - (b.inicio - a.fim) > SEPARADOS || -vao > LIMITES.clipe.transicaoDuracao.maior;
}

function mudou({ clipe, antes, inicio, fim }: Lugar): boolean {
  return clipe.inicio !== inicio || clipe.entrada !== antes.entrada || fimDoClipe(clipe) !== fim;
}

function ultimoAte(lugares: readonly Lugar[], t: number): Lugar | undefined {
  return lugares[quantosAte(lugares, t) - 1];
}

/** How many have begun by then. Halving the list finds it: a long film has thousands of clips and words. */
function quantosAte(lista: readonly Trecho[], t: number): number {
  let [de, ate] = [0, lista.length];
  while (de < ate) {
    const meio = (de + ate) >> 1;
    if (lista[meio]!.inicio <= t) de = meio + 1;
    else ate = meio;
  }
  return de;
}

/** A moment that was trimmed away falls before the clip's start or after its end. */
function ondeToca({ clipe, antes }: Lugar, t: number): number {
  const rel = t - antes.inicio;
  if (tempoParado(clipe) || tempoParado(antes))
    return clipe.inicio + (rel * duracaoNaTimeline(clipe)) / duracaoNaTimeline(antes);
  const aparado = clipe.reverso ? fimNoArquivo(clipe) - fimNoArquivo(antes) : antes.entrada - clipe.entrada;
  return clipe.inicio + tempoDePercorrer(clipe, percorrido(antes, rel) + aparado);
}
