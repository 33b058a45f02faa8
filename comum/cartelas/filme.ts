// Which clip a card stands over at a moment, and where the same second of its file is played after an edit.

import { emSincronia, segundoDoArquivo, tempoNaTimeline, trechoNaTimeline } from '../clipes.ts';
import { LIMITES } from '../limites.ts';
import { ENCOSTADO, limitar } from '../numeros.ts';
import { porSegundo, ultimoAte } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import {
  emAmbos,
  emComum,
  fimDoClipe,
  fimNoArquivo,
  meioDe,
  TOLERANCIA,
  type Trecho,
  trechoDoClipe,
} from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import type { Dono } from './dono.ts';
import type { Aparado } from './guardadas.ts';
import { quemDizEm } from './no-clipe.ts';

/** The pieces of each clip that was cut; none when all of it is gone. */
export type Partes = ReadonlyMap<Clipe, readonly Clipe[]>;

type Antigo = Trecho & { clipe: Clipe; antes: Clipe };

/** A clip as it was, and what plays its file now, in the order of the file. */
type Lugar = Antigo & {
  agora: readonly Clipe[];
  /** Only what was struck went out of it: the rest is still said, even if a pause that was cut reached into it. */
  cortado: boolean;
  /** How far it has moved, if it plays the same as before. */
  passo?: number;
};

/** Where a moment of the timeline is now. */
export type Momento = {
  t: number;
  /** False where the film was taken out: then the nearest of it that is left tells the time. */
  toca: boolean;
  pedaco?: Clipe;
  /** What stood there; nothing before the film begins. */
  lugar?: Lugar;
};

export type Filme = {
  /**
   * Follows the film at `junto`, a moment or a word beside `t`: at a cut, it says which side is meant. Undefined when the
   * clip that stood there is gone.
   */
  em(t: number, junto?: Trecho): Momento | undefined;
  /**
   * The clips that said what was heard there, and were trimmed so that they don't any more. A caption `semArquivo` may write
   * what any clip of its track says.
   */
  aparados(t: number, semArquivo?: boolean): Aparado[];
  /** How much of this span showed film that is played no more, in seconds as they were. */
  perdido(trecho: Trecho): number;
  /** When a card that goes from `antes` to `agora` comes to lie over another file, or over one for longer; else its end. */
  ateOutro(antes: Trecho, agora: Trecho): number;
};

/** A card that reaches no further than this over a cut belongs to one side of it. */
const BEIRA = 0.05;
/** Seconds by which a word's times are rounded. */
const ARREDONDADO = 0.01;
/** Seconds of a file, behind all that it holds. */
const LONGE = 1e5;
/** Seconds. Nothing can be said across a wider gap. */
const SEPARADOS = 0.5;

/** The fields that say what a clip plays. */
const TOCAM = ['entrada', 'saida', 'velocidade', 'envelopeVelocidade', 'congelar', 'reverso'] as const;

/**
 * Call it before the clips change, and the function that it returns afterwards. It follows the film under a card in the
 * track that the card belongs to. Where that is black, the separated sound of the film may still be heard.
 */
export function fotografar({
  trilhas,
}: Pick<Projeto, 'trilhas'>): (partes: Partes, soRiscadas: boolean) => (dono: Dono, meio: number) => Filme {
  const antigos = trilhas.map((trilha): [Trilha, Antigo[]] => [
    trilha,
    trilha.clipes
      .toSorted(porInicio)
      .map((clipe) => ({ clipe, antes: { ...clipe }, inicio: clipe.inicio, fim: fimDoClipe(clipe) })),
  ]);
  return (partes, soRiscadas) => {
    const filmes = new Map(
      antigos.map(([trilha, clipes]) => {
        const ficaram = new Set(trilha.clipes);
        return [trilha, clipes.map((antigo) => lugarAgora(antigo, ficaram, partes, soRiscadas))];
      }),
    );
    const indices = new Map(
      [...filmes.values()].flatMap((lugares) => lugares.map(({ clipe }, i) => [clipe, i])),
    );
    const emTorno = porSegundo([...filmes.values()].flat());
    const tocaEm = (t: number, caminho: string, fora?: Lugar): Lugar | undefined => {
      for (const lugares of filmes.values()) {
        const lugar = lugares[ultimoAte(lugares, t, ({ inicio }) => inicio)];
        if (lugar && lugar !== fora && t < lugar.fim && lugar.clipe.caminho === caminho) return lugar;
      }
      return undefined;
    };
    return ({ trilha, clipe }, meio) => {
      const lugares = filmes.get(trilha) ?? [];
      const proprio = (clipe && indices.get(clipe)) ?? ultimoAte(lugares, meio, ({ inicio }) => inicio);
      const comeco = (i: number): number => lugares[i]?.inicio ?? Number.POSITIVE_INFINITY;
      const lugarEm = (trecho: Trecho): Lugar | undefined => {
        const t = meioDe(trecho);
        let i = proprio;
        // Where clips overlapped, a card stood over its own one.
        while (i >= 0 && t < comeco(i)) i--;
        while (t >= Math.max(lugares[i]?.fim ?? 0, comeco(i + 1))) i++;
        // Under a transition two clips are heard at once: a word is said by the one that plays more of it.
        const comum = (lugar: Lugar): number => emComum(lugar, trecho);
        const outro = [lugares[i - 1], lugares[i + 1]].find(
          (um) => um && um.inicio <= t && t < um.fim && comum(um) > comum(lugares[i]!) + ARREDONDADO,
        );
        const aqui = outro ?? lugares[i];
        // Its sound may go on over black, or over the next shot.
        const fora = clipe && (!aqui || t >= aqui.fim || aqui.clipe.caminho !== clipe.caminho);
        return (fora && tocaEm(t, clipe.caminho)) || aqui;
      };
      return {
        em(t, junto = { inicio: t, fim: t }) {
          const lugar = lugarEm(junto);
          if (!lugar) return { t, toca: true };
          const agora = noLugar(lugar, t, meioDe(junto));
          if (!agora || agora.toca || lugar.cortado) return agora;
          // The separated sound may go on where its film was trimmed.
          const som = tocaEm(meioDe(junto), lugar.clipe.caminho, lugar);
          const ouvido =
            som && emSincronia(som.antes, lugar.antes) ? noLugar(som, t, meioDe(junto)) : undefined;
          return ouvido?.toca ? ouvido : agora;
        },
        aparados: (t, semArquivo = false) =>
          emTorno(t)
            .filter((um) => um.inicio <= t && t < um.fim && foiAparado(um) && !noLugar(um, t, t)?.toca)
            .filter((um) => um.clipe.caminho === clipe?.caminho || (semArquivo && lugares.includes(um))),
        perdido: (trecho) =>
          lugares.reduce((soma, lugar, i) => {
            const visto = { inicio: lugar.inicio, fim: Math.min(lugar.fim, comeco(i + 1)) };
            return soma + perdidoEm(lugar, emAmbos(visto, trecho));
          }, 0),
        ateOutro(antes, agora) {
          // A title over photos may belong to the voice that is heard there.
          const filme = [trilha, ...filmes.keys()].find(
            (uma) =>
              uma.tipo === 'video' && filmes.get(uma)!.some((um) => um.inicio <= meio && meio < um.fim),
          );
          const eram = (filme && filmes.get(filme)) ?? [];
          const visto = ({ caminho }: Clipe): number =>
            eram
              .filter((um) => um.antes.caminho === caminho)
              .reduce((soma, um) => soma + Math.max(0, emComum(um, antes)), 0);
          const outro = filme?.clipes
            .filter((um) => emComum(trechoDoClipe(um), agora) > ENCOSTADO)
            .sort(porInicio)
            .find((um) => emComum(trechoDoClipe(um), agora) > visto(um) + ENCOSTADO);
          return outro ? outro.inicio + visto(outro) : agora.fim;
        },
      };
    };
  };
}

/** The same for one file, as if all of it had been played from the film's start, and these clips were what is left of that. */
export function filmeDoArquivo(agora: readonly Clipe[]): Filme {
  const inteiro = { ...agora[0]!, inicio: 0, entrada: 0, velocidade: 1, envelopeVelocidade: '' };
  const todo = { ...inteiro, saida: LONGE, _duracaoArquivo: LONGE };
  const pedacos = agora.toSorted((a, b) => a.entrada - b.entrada);
  const lugar = { ...trechoDoClipe(todo), clipe: todo, antes: todo, agora: pedacos, cortado: false };
  const quemDiz = quemDizEm(pedacos);
  return {
    em(t, junto = { inicio: t, fim: t }) {
      const pedaco = quemDiz(junto);
      const tocado = pedaco ? emAmbos(junto, { inicio: pedaco.entrada, fim: fimNoArquivo(pedaco) }) : junto;
      return noLugar(lugar, t, meioDe(tocado));
    },
    aparados: () => [],
    perdido: () => 0,
    ateOutro: (_, { fim }) => fim,
  };
}

/** Where the film at both edges of a card is now. */
export function bordasDe({ inicio, fim }: Trecho, filme: Filme): [Momento | undefined, Momento | undefined] {
  const beira = Math.min(2 * BEIRA, fim - inicio);
  return [filme.em(inicio, { inicio, fim: inicio + beira }), filme.em(fim, { inicio: fim - beira, fim })];
}

/** Whether one card can stand over both, in this order. */
export function seguidos(a: Momento, b: Momento): boolean {
  if (!a.pedaco || !b.pedaco || a.pedaco === b.pedaco) return true;
  const vao = b.pedaco.inicio - fimDoClipe(a.pedaco);
  // The card may have stood over this gap before.
  const havia = a.lugar && b.lugar ? b.lugar.inicio - a.lugar.fim + ENCOSTADO : 0;
  return (
    a.pedaco.inicio <= b.pedaco.inicio &&
    vao <= Math.max(SEPARADOS, havia) &&
    // A film and its sound play side by side.
    (-vao <= LIMITES.clipe.transicaoDuracao.maior || emSincronia(a.pedaco, b.pedaco))
  );
}

function lugarAgora(antigo: Antigo, ficaram: ReadonlySet<Clipe>, partes: Partes, soRiscadas: boolean): Lugar {
  const { clipe, antes, inicio } = antigo;
  const pedacos = partes.get(clipe);
  if (pedacos)
    return { ...antigo, agora: pedacos.toSorted((a, b) => a.entrada - b.entrada), cortado: soRiscadas };
  if (!ficaram.has(clipe)) return { ...antigo, agora: [], cortado: false };
  const igual = TOCAM.every((campo) => clipe[campo] === antes[campo]);
  return {
    ...antigo,
    agora: [clipe],
    cortado: false,
    ...(igual && { passo: clipe.inicio - inicio }),
  };
}

function foiAparado({ clipe, antes, agora }: Lugar): boolean {
  return agora[0] === clipe && !antes.reverso;
}

function perdidoEm({ clipe, antes, agora, passo }: Lugar, trecho: Trecho): number {
  const dura = trecho.fim - trecho.inicio;
  // What was only trimmed may come back.
  if (dura <= 0 || passo !== undefined || agora[0] === clipe) return 0;
  const tocados = agora.map((um) => trechoNaTimeline(antes, { inicio: um.entrada, fim: fimNoArquivo(um) }));
  return tocados.reduce((resta, tocado) => resta - Math.max(0, emComum(tocado, trecho)), dura);
}

function noLugar(lugar: Lugar, t: number, junto: number): Momento | undefined {
  const { antes, agora, inicio, fim, passo } = lugar;
  const [primeiro, ultimo] = [agora[0], agora.at(-1)];
  if (!primeiro || !ultimo) return undefined;
  if (passo !== undefined) return { t: t + passo, toca: true, pedaco: primeiro, lugar };
  // Over black, a card keeps its distance to the clip before it.
  if (junto >= fim) {
    const pedaco = antes.reverso ? primeiro : ultimo;
    return { t: fimDoClipe(pedaco) + t - fim, toca: true, pedaco, lugar };
  }
  const segundo = segundoDoArquivo(antes, junto);
  const longe = (um: Clipe | undefined): number =>
    um ? Math.max(0, um.entrada - segundo, segundo - fimNoArquivo(um)) : Number.POSITIVE_INFINITY;
  const i = Math.max(
    0,
    ultimoAte(agora, segundo + TOLERANCIA, ({ entrada }) => entrada),
  );
  const pedaco = longe(agora[i + 1]) < longe(agora[i]) ? agora[i + 1]! : agora[i]!;
  const dentro = limitar(t, inicio, fim);
  const tocado = limitar(segundoDoArquivo(antes, dentro), pedaco.entrada, fimNoArquivo(pedaco));
  return { t: tempoNaTimeline(pedaco, tocado) + t - dentro, toca: longe(pedaco) < TOLERANCIA, pedaco, lugar };
}
