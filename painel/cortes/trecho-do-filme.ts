// A piece of the film as a film of its own: the pictures that are seen there, with all that they have, and the voices.

import { legendadosEm } from '../../comum/cartelas.ts';
import { dividirClipeEm, podeDividir, vaosEntre } from '../../comum/clipes.ts';
import { ehMusica, sonsLongosDe } from '../../comum/cortes.ts';
import { comOutrosVizinhos } from '../../comum/crossfades.ts';
import { FRESTA } from '../../comum/limites.ts';
import { clipeSoa, trilhaSoa } from '../../comum/ouvidos.ts';
import {
  type Clipe,
  emAmbos,
  emComum,
  fimDoClipe,
  type Projeto,
  type Trecho,
  type Trilha,
  trechoDoClipe,
} from '../../comum/projeto.ts';
import { copiar } from '../../comum/registro.ts';
import { removerTrecho } from '../trecho/remocao.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/** Seconds. A picture that is seen for less over another is a flash. */
const RELANCE = 0.5;

/**
 * What these spans of the film show and say. Songs stay behind, which would begin and break off in the middle, and so do all cards.
 * `vozes` are files in which somebody speaks; others are known by their captions, and `cancoes` are the sounds that may be songs.
 *
 *     film    | a    | b  | c     |          | a | c   |
 *     logo    |                   |    ->    |         |
 *     spans       [==]     [=====]
 */
export function trechoDoFilme(
  filme: Filme,
  trechos: readonly Trecho[],
  {
    vozes,
    cancoes = sonsLongosDe(filme),
  }: { vozes: readonly string[]; cancoes?: ReadonlySet<Clipe> | undefined },
): Trilha[] {
  const imagens = filme.trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []));
  const grupos = new Set(imagens.flatMap(({ grupo }) => grupo || []));
  const falam = new Set([...vozes, ...legendadosEm(filme)]);
  const ehVoz = (clipe: Clipe): boolean =>
    falam.has(clipe.caminho) || grupos.has(clipe.grupo ?? '') || !cancoes.has(clipe);
  const vai = (clipe: Clipe, { tipo }: Trilha): boolean =>
    tipo === 'video' || (clipeSoa(clipe) && ehVoz(clipe) && !ehMusica(clipe));
  const trilhas = filme.trilhas
    .filter((trilha) => (trilha.tipo === 'video' ? !trilha.oculta : trilhaSoa(trilha, filme.trilhas)))
    .map((trilha) => ({
      ...trilha,
      trancada: false,
      solo: false,
      mudo: !trilhaSoa(trilha, filme.trilhas),
      textos: [],
      clipes: trilha.clipes.filter((clipe) => vai(clipe, trilha)),
    }));
  for (const trilha of trilhas)
    trilha.clipes = trilha.clipes
      .filter((clipe) => trechos.some((trecho) => emComum(trechoDoClipe(clipe), trecho) > 0))
      .map(semOQueEraDoFilme);
  for (const trecho of trechos) tirarRelances(trilhas, trecho);

  const fim = Math.max(0, ...trilhas.flatMap(({ clipes }) => clipes.map(fimDoClipe)));
  comOutrosVizinhos(trilhas, () => {
    for (const vao of vaosEntre(trechos, 0, fim).reverse()) removerTrecho({ trilhas }, vao);
  });
  return trilhas.filter(({ clipes }) => clipes.length);
}

/** A copy without what was found in the whole clip, and without the captions that a longer one would bring back. */
function semOQueEraDoFilme(clipe: Clipe): Clipe {
  const { _id, _legendasGuardadas, _silencios, _trechosComSom, _falaCom, ...resto } = clipe;
  return copiar(resto);
}

/**
 * The edge of a span may leave only a moment of a clip there: the end of a transition, or a picture that begins over the last word.
 *
 *     film    | a      >< b      |          | a   |
 *     span             [=====]        ->          | b  |
 */
function tirarRelances(trilhas: readonly Trilha[], trecho: Trecho): void {
  const imagens = trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []));
  for (const trilha of trilhas)
    for (const clipe of trilha.clipes) {
      const inteiro = trechoDoClipe(clipe);
      const dentro = emAmbos(inteiro, trecho);
      const dura = dentro.fim - dentro.inicio;
      const [antes, depois] = [inteiro.inicio < trecho.inicio - FRESTA, inteiro.fim > trecho.fim + FRESTA];
      if (dura <= 0 || antes === depois) continue;
      const cobre = (um: Clipe): boolean =>
        um !== clipe && emComum(trechoDoClipe(um), dentro) > dura - FRESTA;
      if (!trilha.clipes.some(cobre) && !(dura < RELANCE && imagens.includes(clipe) && imagens.some(cobre)))
        continue;
      const corte = antes ? trecho.inicio : trecho.fim;
      if (!podeDividir(clipe, corte)) continue;
      const segundo = dividirClipeEm(clipe, corte, String);
      if (depois) trilha.clipes = trilha.clipes.with(trilha.clipes.indexOf(clipe), segundo);
    }
}
