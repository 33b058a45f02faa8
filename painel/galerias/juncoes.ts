// The seams between clips, and what a transition on one does to the project.

import { acompanharFilme } from '../../comum/cartelas.ts';
import { continua, dividirSomDesde, emSincronia } from '../../comum/clipes.ts';
import { devolverBordas, sobreporNaPausa } from '../../comum/cortes.ts';
import { FRESTA } from '../../comum/limites.ts';
import { arredondar } from '../../comum/numeros.ts';
import { type Clipe, duracaoNaTimeline, fimDoClipe, porInicio, type Trilha } from '../../comum/projeto.ts';
import type { Silencio } from '../../comum/silencio.ts';
import { duracaoQueCabe, espacoDaTransicao, sobreposicao, temTransicao } from '../../comum/transicoes.ts';
import { ajustarCrossfades, CROSSFADE_MINIMO } from '../edicao/crossfades.ts';

/** Two neighbours of a video track that touch or overlap. `t` is the end of `a`, or the middle of the overlap. */
export type Juncao = { trilha: Trilha; a: Clipe; b: Clipe; t: number };

/** How far from a seam a card may be dropped: the seconds or the pixels, whichever reach further. */
const TOLERANCIA_JUNCAO = { segundos: 0.35, pixels: 10 };
/** Seconds of a transition between clips that don't overlap yet. */
const DURACAO_PADRAO = 0.4;
/** Starts are stored to the millisecond. */
const MESMO_INSTANTE = 0.001;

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
 * yet, they are laid over each other: two pieces of a talk in the pause between them, as far as `silencio` tells of one. Else
 * everything from `b` on is pulled earlier, so that its sound and texts stay with its picture.
 */
export function porTransicao(
  trilhas: readonly Trilha[],
  juncao: Juncao,
  id: string,
  silencio: Silencio | null = null,
): void {
  const { trilha, a, b } = juncao;
  const anterior = temTransicao(a) ? a.transicaoDuracao : 0;
  const durar = (segundos: number): number =>
    duracaoQueCabe(segundos, duracaoNaTimeline(a), duracaoNaTimeline(b));
  a.transicao = id;
  delete a._crossfadeAuto;
  // One that lies in a pause is laid again: its length may be another by now, or an edge may have been trimmed.
  const naPausa = silencio !== null && Boolean(a._naPausa?.saida ?? b._naPausa?.entrada);
  if (id !== 'corte' && !naPausa && sobreposicao(a, b) >= CROSSFADE_MINIMO) {
    a.transicaoDuracao = durar(sobreposicao(a, b));
    return;
  }

  const projeto = { trilhas: [...trilhas] };
  const puxar = (segundos: number): void => puxarDesde(trilhas, trilha, b.inicio - MESMO_INSTANTE, segundos);
  const devolveu = devolverBordas(projeto, juncao);
  if (devolveu) puxar(-sobreposicao(a, b));
  if (id !== 'corte') {
    const segundos = durar(Math.min(anterior || DURACAO_PADRAO, espacoDaTransicao(trilha, a, b)));
    a.transicaoDuracao = segundos;
    if (!silencio || !sobreporNaPausa(projeto, juncao, { segundos, silencio }, puxar))
      puxar(segundos - Math.max(0, sobreposicao(a, b)));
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

/** By less than 0 seconds, it pushes. */
function puxarDesde(trilhas: readonly Trilha[], daEmenda: Trilha, desde: number, segundos: number): void {
  if (!segundos) return;
  const projeto = { trilhas: [...trilhas] };
  dividirSomDesde(projeto, desde);
  const levarCartelas = acompanharFilme(projeto);
  const ficam = new Set(
    trilhas.flatMap((trilha) => (trilha === daEmenda ? [] : queFicam(trilha, daEmenda, desde))),
  );
  for (const trilha of trilhas.filter(({ trancada }) => !trancada)) {
    const { clipes } = trilha;
    for (const clipe of clipes)
      if (clipe.inicio >= desde && !ficam.has(clipe))
        clipe.inicio = arredondar(Math.max(0, clipe.inicio - segundos), 3);
    // A clip may have passed one that starts just before the seam.
    clipes.sort(porInicio);
  }
  levarCartelas();
}

/**
 * What begins before this second, and what goes on from that: a song that was cut on the beat would play over itself if
 * its later pieces were pulled. A film's own sound goes with its film.
 */
function queFicam({ clipes }: Trilha, daEmenda: Trilha, desde: number): Clipe[] {
  const filmes = daEmenda.clipes.filter(({ inicio }) => inicio >= desde);
  const ficam: Clipe[] = [];
  for (const clipe of clipes.toSorted(porInicio)) {
    const doFilme = filmes.some((filme) => emSincronia(filme, clipe));
    if (clipe.inicio < desde || (!doFilme && ficam.some((anterior) => continua(anterior, clipe))))
      ficam.push(clipe);
  }
  return ficam;
}
