// What the timeline shows at a moment: the clip that is seen, the transition it is in, and where the
// picture changes next.

import { opacidadeAnimada } from '../../comum/chaves.ts';
import { comecoDoInteiro, semDivisoes } from '../../comum/clipes.ts';
import { FRESTA, PARTE_DA_TRANSICAO } from '../../comum/limites.ts';
import { ENCOSTADO, limitar, numero } from '../../comum/numeros.ts';
import {
  type Clipe,
  duracaoNaTimeline,
  fimDoClipe,
  porInicio,
  type TipoDeTrilha,
  type Trilha,
  tempoNoArquivoComReverso,
} from '../../comum/projeto.ts';
import { chromaAtivo } from '../../comum/recorte.ts';
import { temTransicao } from '../../comum/transicoes.ts';
import { temFuros, temTransparencia } from './transparencia.ts';

/** A clip at one moment; `dentro` is the second of its file that stands there. */
export type ClipeAchado = { trilha: Trilha; c: Clipe; dentro: number };

export type TransicaoAchada = { trilha: Trilha; a: Clipe; b: Clipe; fracao: number; dentroB: number };

/**
 * A clip through which another shows. With `sobrePreto` it is the clip on show itself, which the export sets over black.
 * With `furos` it isn't cut out: the file's own picture is see-through in places.
 */
export type CamadaAchada = ClipeAchado & { sobrePreto: boolean; furos: boolean };

/** A clip with the stretch of the timeline that it takes; `fim` no longer belongs to it. */
export type Posto = { trilha: Trilha; c: Clipe; inicio: number; fim: number };

/** A stretch through which the same video clips lie under the needle. */
export type Cena = { inicio: number; fim: number; visto: Posto | undefined; encobertos: Posto[] };

/**
 * The clips of one kind of track that reach into `de`..`ate`, track by track and in order of start. Starts are rounded, so the
 * needle on a cut may stand a hair before the next clip.
 */
export function postosEntre(
  trilhas: readonly Trilha[],
  tipo: TipoDeTrilha,
  de: number,
  ate: number,
): Posto[] {
  const postos: Posto[] = [];
  for (const trilha of trilhas) {
    if (trilha.tipo !== tipo) continue;
    const ali = trilha.clipes.filter((c) => c.inicio <= ate + ENCOSTADO && fimDoClipe(c) > de);
    // A split inside a crossfade leaves the track's list out of order, and the export sorts it.
    for (const c of ali.sort(porInicio)) postos.push({ trilha, c, inicio: c.inicio, fim: fimDoClipe(c) });
  }
  return postos;
}

/** Of video tracks the clip that is seen at `t`, of any other kind the first one that lies there. */
export function acharClipe(trilhas: readonly Trilha[], t: number, tipo: TipoDeTrilha): ClipeAchado | null {
  const postos = postosEntre(visiveis(trilhas), tipo, t, t);
  const posto = tipo === 'video' ? oQueSeVe(postos) : postos[0];
  return posto ? noInstante(posto, t) : null;
}

export function noInstante({ trilha, c }: Pick<Posto, 'trilha' | 'c'>, t: number): ClipeAchado {
  return { trilha, c, dentro: tempoNoArquivoComReverso(c, t - c.inicio) };
}

/** The transition at `t` on the track that is seen: one that goes on underneath is covered with its clips. */
export function acharTransicao(trilhas: readonly Trilha[], t: number): TransicaoAchada | null {
  const vista = acharClipe(trilhas, t, 'video')?.trilha;
  for (const trilha of vista ? [vista] : visiveis(trilhas).filter(({ tipo }) => tipo === 'video')) {
    const clipes = clipesQueAparecem(trilha, t);
    for (const [i, a] of clipes.entries()) {
      const b = clipes[i + 1];
      const fracao = b ? fracaoDaTransicao(a, b, t) : null;
      if (b && fracao !== null)
        return { trilha, a, b, fracao, dentroB: tempoNoArquivoComReverso(b, t - b.inicio) };
    }
  }
  return null;
}

/**
 * The topmost cut-out clip at `t` above the one that is seen, else that one when it is cut out itself, else the topmost
 * file with holes above it. The stage shows one of them, and a logo would bring the green of a green screen back.
 */
export function acharCamada(trilhas: readonly Trilha[], t: number): CamadaAchada | null {
  const postos = postosEntre(visiveis(trilhas), 'video', t, t);
  const base = oQueSeVe(postos);
  if (!base) return null;
  const pilha = umPorTrilha(postos);
  const acima = pilha.slice(pilha.indexOf(base));
  const camada =
    acima.findLast(({ c }) => recortado(c)) ??
    acima.findLast((posto) => posto !== base && temFuros(posto.c.caminho));
  if (!camada) return null;
  return { ...noInstante(camada, t), sobrePreto: camada === base, furos: !recortado(camada.c) };
}

/** The timeline from `de` to `ate`, cut wherever a video clip begins or ends. */
export function cenasEntre(trilhas: readonly Trilha[], de: number, ate: number): Cena[] {
  const postos = postosEntre(visiveis(trilhas), 'video', de, ate);
  const dentro = postos.flatMap(({ inicio, fim }) => [inicio, fim]).filter((t) => t > de && t < ate);
  const bordas = [de, ...dentro.sort((a, b) => a - b), ate];
  return bordas.slice(1).flatMap((fim, i): Cena[] => {
    const inicio = bordas[i]!;
    if (fim - inicio < FRESTA) return [];
    const ali = postos.filter((posto) => posto.inicio <= inicio && inicio < posto.fim);
    const visto = oQueSeVe(ali);
    return [{ inicio, fim, visto, encobertos: ali.filter((posto) => posto !== visto) }];
  });
}

/**
 * The first picture within `alcance` seconds that the element holding the file `noAr` can't give by a
 * seek, as it will stand at its cut. A gap empties the element, so what follows one always counts.
 */
export function proximaFonte(
  trilhas: readonly Trilha[],
  t: number,
  alcance: number,
  noAr: string | null,
): ClipeAchado | null {
  let carregado = noAr;
  for (const { inicio, visto } of cenasEntre(trilhas, t, t + alcance)) {
    if (!visto) carregado = null;
    else if (visto.c.caminho !== carregado) return noInstante(visto, inicio);
  }
  return null;
}

const visiveis = (trilhas: readonly Trilha[]): Trilha[] => trilhas.filter(({ oculta }) => !oculta);

/** Seconds. What lies further away has no part in a transition, and would take time at every frame. */
const PERTO = 10;

/**
 * Those around `t` in order of start, without the clips that end behind an earlier one: the export never shows those.
 * Like the export, it takes a clip that was only divided for whole.
 */
function clipesQueAparecem(trilha: Trilha, t: number): Clipe[] {
  const clipes = postosEntre([trilha], trilha.tipo, t - PERTO, t + PERTO).map(({ c }) => c);
  const vistos: Clipe[] = [];
  for (const c of semDivisoes({ clipes }, new Map())) {
    const anterior = vistos.at(-1);
    if (!anterior || fimDoClipe(c) > fimDoClipe(anterior)) vistos.push(c);
  }
  return vistos;
}

/** Among clips that lie at one moment, in project order: the topmost that hides all below it, else the lowest. */
function oQueSeVe(postos: readonly Posto[]): Posto | undefined {
  const pilha = umPorTrilha(postos);
  return pilha.slice(1).findLast(cobreOQuadro) ?? pilha[0];
}

/** Of a track only the clip that starts first counts; one that was only divided starts with its first piece. */
function umPorTrilha(postos: readonly Posto[]): Posto[] {
  const primeiros = new Map<Trilha, Posto>();
  for (const posto of postos) {
    const { trilha, c } = posto;
    const primeiro = primeiros.get(trilha);
    if (!primeiro || comecoDoInteiro(trilha, c) < comecoDoInteiro(trilha, primeiro.c))
      primeiros.set(trilha, posto);
  }
  return [...primeiros.values()];
}

const recortado = (c: Clipe): boolean => Boolean(c.recorte?.mascara) || chromaAtivo(c);

function cobreOQuadro({ trilha, c }: Posto): boolean {
  const opaco = numero(trilha.opacidade, 1) >= 1 && numero(c.opacidade, 1) >= 1;
  const some = opacidadeAnimada(c.chaves, duracaoNaTimeline(c));
  return opaco && !some && !recortado(c) && !temTransparencia(c.caminho);
}

/** Null when `t` lies outside the transition from `a` to `b`, or there is none. */
function fracaoDaTransicao(a: Clipe, b: Clipe, t: number): number | null {
  if (!temTransicao(a) || t < a.inicio) return null;
  const fim = fimDoClipe(a);
  if (b.inicio > fim + FRESTA) return null;
  const cabe = PARTE_DA_TRANSICAO * Math.min(duracaoNaTimeline(a), duracaoNaTimeline(b));
  const dura = Math.min(a.transicaoDuracao || 0.4, cabe);
  if (dura <= 0.01 || t < fim - dura || t > fim) return null;
  return limitar((t - (fim - dura)) / dura, 0, 1);
}
