// The seams between clips, and what a transition on one does to the project.

import { devolverBordas, durarMais, puxarDesde, sobreporNaPausa } from '../../comum/cortes.ts';
import { ajustarCrossfades, CROSSFADE_MINIMO, notarEscolha } from '../../comum/crossfades.ts';
import { FRESTA } from '../../comum/limites.ts';
import { type Clipe, duracaoNaTimeline, fimDoClipe, porInicio, type Trilha } from '../../comum/projeto.ts';
import type { SilencioPorArquivo } from '../../comum/silencio.ts';
import { duracaoQueCabe, espacoDaTransicao, sobreposicao, temTransicao } from '../../comum/transicoes.ts';

/** Two neighbours of a video track that touch or overlap. `t` is the end of `a`, or the middle of the overlap. */
export type Juncao = { trilha: Trilha; a: Clipe; b: Clipe; t: number };

/** How far from a seam a card may be dropped: the seconds or the pixels, whichever reach further. */
const TOLERANCIA_JUNCAO = { segundos: 0.35, pixels: 10 };
/** Seconds of a transition between clips that don't overlap yet. */
const DURACAO_PADRAO = 0.4;

/** The render joins no clips across a wider gap, so a transition there would never be seen. */
export function juncoesDe(trilhas: readonly Trilha[]): Juncao[] {
  return trilhas
    .filter(({ tipo }) => tipo === 'video')
    .flatMap((trilha) =>
      trilha.clipes.toSorted(porInicio).flatMap((a, i, clipes) => {
        const b = clipes[i + 1];
        if (!b || sobreposicao(a, b) < -FRESTA) return [];
        return [{ trilha, a, b, t: fimDoClipe(a) - Math.max(0, sobreposicao(a, b)) / 2 }];
      }),
    );
}

/** The seam after the selected clip, else the one before it, else the one nearest to the playhead. */
export function emFoco(juncoes: readonly Juncao[], selecionado: unknown, agulha: number): Juncao | null {
  return (
    juncoes.find(({ a }) => a === selecionado) ??
    juncoes.find(({ b }) => b === selecionado) ??
    maisProxima(juncoes, agulha)
  );
}

/** The nearest seam within reach of `t`; one on the given track wins. `escala` is pixels a second. */
export function aoAlcance(
  juncoes: readonly Juncao[],
  t: number,
  escala: number,
  trilha?: string,
): Juncao | null {
  const alcance = Math.max(TOLERANCIA_JUNCAO.segundos, TOLERANCIA_JUNCAO.pixels / Math.max(1, escala));
  const perto = juncoes.filter((juncao) => Math.abs(juncao.t - t) <= alcance);
  const daTrilha = perto.filter((juncao) => juncao.trilha.id === trilha);
  return maisProxima(daTrilha.length ? daTrilha : perto, t);
}

/**
 * Gives the seam this transition. The render blends the two clips over the transition's length, so where they don't overlap
 * yet, they are laid over each other: in the pauses that were cut out of a talk or of two takes, as far as `silencioDe` tells of
 * them. Else everything from `b` on is pulled earlier, so that its sound and texts stay with its picture.
 */
export function porTransicao(
  trilhas: readonly Trilha[],
  juncao: Juncao,
  id: string,
  silencioDe: SilencioPorArquivo | null = null,
): void {
  const { trilha, a } = juncao;
  const anterior = temTransicao(a) ? a.transicaoDuracao : 0;
  a.transicao = id;
  sobrepor(trilhas, juncao, { anterior, silencioDe });
  notarEscolha(trilha, a);
}

/** `anterior` is the length of the transition that was there before, 0 for none. */
function sobrepor(
  trilhas: readonly Trilha[],
  juncao: Juncao,
  { anterior, silencioDe }: { anterior: number; silencioDe: SilencioPorArquivo | null },
): void {
  const { trilha, a, b } = juncao;
  const passa = temTransicao(a);
  const durar = (segundos: number): number =>
    duracaoQueCabe(segundos, duracaoNaTimeline(a), duracaoNaTimeline(b));
  // One that lies in a pause is laid again: its length may be another by now, or an edge may have been trimmed.
  const naPausa = silencioDe !== null && Boolean(a._naPausa?.saida ?? b._naPausa?.entrada);
  if (passa && !naPausa && sobreposicao(a, b) >= CROSSFADE_MINIMO) {
    a.transicaoDuracao = durar(sobreposicao(a, b));
    return;
  }

  const projeto = { trilhas: [...trilhas] };
  const puxar = (segundos: number): void => puxarDesde(projeto, { trilha, clipe: b }, segundos);
  const devolveu = devolverBordas(projeto, juncao);
  if (devolveu) puxar(-sobreposicao(a, b));
  if (passa) {
    const segundos = durar(Math.min(anterior || DURACAO_PADRAO, espacoDaTransicao(trilha, a, b)));
    a.transicaoDuracao = segundos;
    const falta = segundos - Math.max(0, sobreposicao(a, b));
    if (!silencioDe || !sobreporNaPausa(projeto, juncao, { segundos, silencioDe }, puxar))
      if (!durarMais(projeto, a, falta)) puxar(falta);
  } else if (!devolveu) return;
  // Sounds that lie over each other now give way as the pictures do.
  for (const uma of trilhas) if (uma.tipo === 'audio') ajustarCrossfades(uma);
}

/** The moment at which the clip's transition is half done. */
export function meioDaTransicao(a: Clipe): number {
  return fimDoClipe(a) - a.transicaoDuracao / 2;
}

/** The first of those that are equally near. */
function maisProxima(juncoes: readonly Juncao[], t: number): Juncao | null {
  return juncoes.reduce<Juncao | null>(
    (melhor, juncao) => (melhor && Math.abs(melhor.t - t) <= Math.abs(juncao.t - t) ? melhor : juncao),
    null,
  );
}
