// How a film of many clips is divided among runs of ffmpeg. A graph holds every decoder and every filter's
// frames from its start to its end, some 60 MB for each clip of 1080p, so only a few clips may share one.

import type { Clipe } from '../../../../comum/projeto/tipos.ts';
import type { Fita } from './fitas.ts';
import type { Corrente } from './pistas.ts';
import type { Pedaco } from './plano.ts';
import type { FonteDeClipe, Limites } from './tipos.ts';
import type { Voz } from './vozes.ts';

export const LIMITES: Limites = { grafo: 16, lotes: 12 };

/** The batch that gives its frames, and the next two: to open short clips and seek takes longer than to draw them. */
export const LOTES_JUNTOS = 3;

/** Frames of the film: the first one, and the first one after it. */
export type Faixa = { de: number; ate: number };

/** With no more takes than these, a track's batches would need as much memory as the track does. */
const POUCAS_FITAS = 4;

type Quadro = { L: number; A: number; limites?: Limites };

/** For each track the frames of its batches, one after the other; none for a track that the main run draws. */
export function dividirImagem(
  pistas: readonly { correntes: readonly Corrente[] }[],
  quadro: Quadro,
): Faixa[][] {
  const { grafo, lotes } = quadro.limites ?? LIMITES;
  const pesadas = pistas.map(({ correntes }) => correntes.flatMap((corrente) => pesar(corrente, quadro)));
  const total = pesadas.flat().reduce((soma, { peso }) => soma + peso, 0);
  const longas = total > grafo ? pesadas.filter(({ length }) => length > POUCAS_FITAS) : [];
  return pesadas.map((fitas) => {
    if (!longas.includes(fitas)) return [];
    const grupos = encher(fitas, lotes / LOTES_JUNTOS / longas.length, ({ peso }) => peso);
    const fins = grupos.map((grupo) => grupo.at(-1)!.fim);
    return fins.map((ate, i) => ({ de: fins[i - 1] ?? 0, ate }));
  });
}

const PIXELS_DE_1080P = 1920 * 1080;

/** The frame at which each take ends, and its memory in clips of 1080p. */
function pesar({ inicio, fitas }: Corrente, { L, A }: Quadro): { fim: number; peso: number }[] {
  // Small ones count as whole: each also has threads, an open file and its place in the command.
  const peso = ({ fonte: { info } }: Fita): number =>
    Math.max(1, (info.largura * info.altura + L * A) / 2 / PIXELS_DE_1080P);
  let fim = inicio;
  return fitas.map((fita) => {
    fim += fita.quadros - (fita.passagem?.quadros ?? 0);
    return { fim, peso: peso(fita) };
  });
}

/**
 * The chains with only the pieces that show in these frames; their takes are still to be made. A transition
 * belongs to the batch of the piece that it leads out of, so the piece that it leads into is in two.
 */
export function recortar(correntes: readonly Corrente[], { de, ate }: Faixa): Corrente[] {
  const fimDe = ({ inicio, quadros }: Pedaco): number => inicio + quadros;
  return correntes
    .filter(({ inicio, fim }) => inicio < ate && fim > de)
    .map((corrente) => {
      const dentro = corrente.pedacos.slice(
        corrente.pedacos.findIndex((pedaco) => fimDe(pedaco) > de),
        corrente.pedacos.findLastIndex(({ inicio }) => inicio < ate) + 1,
      );
      const [primeiro, seguintes] = [dentro[0]!, dentro.slice(1)];
      // A long transition may begin before the short piece that it leads out of, and needs frames there.
      const inicio = Math.min(...dentro.map((pedaco) => pedaco.inicio));
      const antes = primeiro.inicio - inicio;
      const pedacos = [
        {
          ...primeiro,
          inicio,
          quadros: primeiro.quadros + antes,
          cabeca: primeiro.cabeca - antes,
          passagem: null,
        },
        ...seguintes,
      ];
      return { ...corrente, inicio, fim: fimDe(pedacos.at(-1)!), pedacos, fitas: [] };
    });
}

/**
 * Of a sound that shares its input with others, beside that of an input: each gets a copy of all that is read, so the cost
 * of a graph grows by the square of their number. Some hundred fill a graph.
 */
const PESO_DO_PEDACO = 0.15;

/** For each list of sounds its batches; null when the main run can read all of them. */
export function dividirSom(
  listas: readonly (readonly Voz[])[],
  { fonteDe, limites = LIMITES }: { fonteDe: (clipe: Clipe) => FonteDeClipe; limites?: Limites },
): Voz[][][] | null {
  const pesoDe = (vozes: readonly Voz[]): number => {
    const entradas = new Set(vozes.flatMap(({ clipes }) => clipes.map((clipe) => fonteDe(clipe).entrada)))
      .size;
    return entradas + PESO_DO_PEDACO * Math.max(0, vozes.length - entradas);
  };
  if (pesoDe(listas.flat()) <= limites.grafo) return null;
  return listas.map((vozes) =>
    encher(vozes, limites.grafo, (voz, grupo) => pesoDe([...grupo, voz]) - pesoDe(grupo)),
  );
}

/** Neighbours in groups that weigh no more than `cabe`, unless one item does. */
function encher<Item>(
  itens: readonly Item[],
  cabe: number,
  pesoDe: (item: Item, grupo: readonly Item[]) => number,
): Item[][] {
  const grupos: Item[][] = [];
  let carga = 0;
  for (const item of itens) {
    const grupo = grupos.at(-1);
    carga += pesoDe(item, grupo ?? []);
    if (grupo && carga <= cabe) {
      grupo.push(item);
    } else {
      grupos.push([item]);
      carga = pesoDe(item, []);
    }
  }
  return grupos;
}
