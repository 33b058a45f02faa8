// Which clips there are after two edits, and what each plays. Where they lie is decided in lugares.ts.

import { agrupar } from '../../../comum/agrupar.ts';
import { type Clipe, fimNoArquivo, type Projeto, type Trilha } from '../../../comum/projeto.ts';
import { repartirDeNovo } from '../../../comum/riscos.ts';
import { iguais, juntarCampos, SemOrdem, type Versoes } from './campos.ts';

/** A clip on its track. `origem` is the `_id` of the clip that it was, or was cut from, before both edits. */
export type Peca = { trilha: string; tipo: Trilha['tipo']; clipe: Clipe; origem: string | undefined };

/** What a cut, a trim or a change of speed writes into a clip: two of them don't add up field by field. */
const DO_CORTE = [
  ...(['entrada', 'saida', 'velocidade', 'envelopeVelocidade', 'congelar', 'reverso'] as const),
  ...(['transicao', 'transicaoDuracao', 'chaves'] as const),
  ...(['fadeEntrada', 'fadeSaida', 'fadeAudioEntrada', 'fadeAudioSaida'] as const),
];
/** Seconds that rounding may put between two pieces of a clip. */
export const QUASE = 0.002;

export function pecasDe({ trilhas }: Projeto, base: Projeto): Peca[] {
  const antigos = new Map(base.trilhas.map(({ id, clipes }) => [id, clipes]));
  const ids = new Set([...antigos.values()].flatMap((clipes) => clipes.map(({ _id }) => _id)));
  const daqui = new Map(trilhas.flatMap(({ clipes }) => clipes.map((clipe) => [clipe._id, clipe])));
  /** A copy plays what its clip still plays, too; a piece doesn't. */
  const cortadoDe = (trilha: string, pedaco: Clipe): string | undefined =>
    antigos.get(trilha)?.find((antigo) => {
      const resto = daqui.get(antigo._id);
      return (
        antigo.caminho === pedaco.caminho &&
        antigo.entrada <= pedaco.entrada + QUASE &&
        fimNoArquivo(pedaco) <= fimNoArquivo(antigo) + QUASE &&
        !(resto && tocamOMesmo(resto, pedaco))
      );
    })?._id;
  return trilhas.flatMap(({ id, tipo, clipes }) =>
    clipes.map((clipe) => ({
      trilha: id,
      tipo,
      clipe,
      origem: ids.has(clipe._id) ? clipe._id : cortadoDe(id, clipe),
    })),
  );
}

export function tocamOMesmo(a: Clipe, b: Clipe): boolean {
  return a.entrada < fimNoArquivo(b) - QUASE && b.entrada < fimNoArquivo(a) - QUASE;
}

/** A clip that one side has removed is gone, with all that the other made of it. */
export function juntarClipes({ base, minha, alheia }: Versoes<Peca[]>): Peca[] {
  const porOrigem = (pecas: readonly Peca[]): Map<string | undefined, Peca[]> =>
    agrupar(pecas, ({ origem }) => origem);
  const [daMinha, daAlheia] = [porOrigem(minha), porOrigem(alheia)];
  const antigas = base.flatMap((antiga) => {
    const [minhas, alheias] = [daMinha.get(antiga.origem), daAlheia.get(antiga.origem)];
    // The cards behind it have followed a cut of which nothing is left.
    if (!minhas && alheias && mudou(antiga, alheias)) throw new SemOrdem();
    return minhas && alheias ? juntarPedacos(antiga, minhas, alheias) : [];
  });
  return [...antigas, ...(daMinha.get(undefined) ?? []), ...(daAlheia.get(undefined) ?? [])].map((peca) => ({
    ...peca,
    clipe: { ...peca.clipe },
  }));
}

function juntarPedacos(antiga: Peca, minhas: readonly Peca[], alheias: readonly Peca[]): Peca[] {
  const mudaram = mudou(antiga, minhas) && mudou(antiga, alheias);
  if (mudaram && !iguais(minhas.map(corteDe), alheias.map(corteDe))) throw new SemOrdem();
  // On the side that hasn't cut it, it is still whole.
  const naVez = (pecas: readonly Peca[], i: number): Clipe => (pecas[i] ?? pecas[0]!).clipe;
  const juntas = (mudou(antiga, alheias) ? alheias : minhas).map((peca, i) => ({
    ...peca,
    clipe: juntarCampos({ base: antiga.clipe, minha: naVez(minhas, i), alheia: naVez(alheias, i) }),
  }));
  // What was struck in the whole clip meanwhile is now in each piece.
  if (juntas.length > 1) repartirDeNovo(juntas.map(({ clipe }) => clipe));
  return juntas;
}

function mudou(antiga: Peca, pedacos: readonly Peca[]): boolean {
  return pedacos.length > 1 || !iguais(corteDe(pedacos[0]!), corteDe(antiga));
}

function corteDe({ trilha, clipe }: Peca): unknown[] {
  return [trilha, ...DO_CORTE.map((campo) => clipe[campo])];
}
