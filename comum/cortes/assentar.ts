// How far each thing goes when the shots under it have changed: along with its shot, or with the moment of the film over which
// it begins. Voices wait for each other.

import { clipeSoa } from '../ouvidos.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, fimDoClipe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import type { Fechamento } from './fechamento.ts';
import { PONTA, QUASE } from './folgas.ts';
import { type Coisa, coisasDoFilme, type Lugar, mostra, ondeFica, type Plano, segundoEm } from './lacos.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/** The second of the timeline at which a thing is to begin. */
export type Destino = (coisa: Coisa) => number;

/**
 * In the order of the places that they want, each voice waits until those before it are over, unless both were heard at once
 * before: `ouvida` tells when that was, if a thing stood otherwise then. The end of one may go on being heard over the beginning
 * of the next. Those on tracks of their own wait as well if both have captions: nothing else tells a voice from a song.
 */
export function assentar(
  coisas: readonly Coisa[],
  destino: Destino,
  ouvida: (coisa: Coisa) => Trecho = (coisa) => coisa,
): Map<Clipe, number> {
  const faladas = new Set(coisas.flatMap(({ trilha, legendada }) => (legendada ? trilha : [])));
  const revezam = (a: Coisa, b: Coisa): boolean =>
    fala(a) && fala(b) && (a.trilha === b.trilha || (faladas.has(a.trilha) && faladas.has(b.trilha)));
  const passos = new Map<Clipe, number>();
  const postas: { coisa: Coisa; era: Trecho; fim: number }[] = [];
  const emOrdem = coisas.map((coisa) => ({ coisa, inicio: Math.max(0, destino(coisa)) }));
  for (const { coisa, inicio } of emOrdem.sort((a, b) => porInicio(a, b) || porInicio(a.coisa, b.coisa))) {
    const era = ouvida(coisa);
    const espera = postas.flatMap((uma) => {
      if (uma.fim <= inicio || !revezam(uma.coisa, coisa)) return [];
      const juntas = Math.max(0, emComum(uma.era, era));
      return juntas < PONTA ? uma.fim - juntas : [];
    });
    const comeca = Math.max(inicio, ...espera);
    if (fala(coisa)) postas.push({ coisa, era, fim: comeca + coisa.fim - coisa.inicio });
    for (const clipe of coisa.clipes) passos.set(clipe, comeca - coisa.inicio);
  }
  return passos;
}

function fala({ som }: Coisa): boolean {
  return som === 'voz' || som === 'longo';
}

/**
 * In seconds, for a film of which a clip is cut; none for those that are cut themselves. Linked clips go as far as their
 * picture. `planos` are the shots of that film.
 */
export function passosDosOutros(
  projeto: Filme,
  { fecham, fundos, passoEm, planos }: Omit<Fechamento, 'corte' | 'emendas'> & { planos: readonly Plano[] },
  cortados: { has(clipe: Clipe): boolean },
): { passos: Map<Clipe, number>; coisas: Coisa[] } {
  const passos = new Map<Clipe, number>();
  const doGrupo = new Map<string, number>();
  const ficam = projeto.trilhas.flatMap((trilha) =>
    trilha.clipes.filter((um) => !cortados.has(um)).map((clipe) => ({ trilha, clipe })),
  );
  for (const { trilha, clipe } of ficam) {
    if (!fecham.has(trilha) || fundos.has(clipe)) continue;
    const passo = passoEm(clipe.inicio);
    passos.set(clipe, passo);
    if (clipe.grupo && !doGrupo.has(clipe.grupo)) doGrupo.set(clipe.grupo, passo);
  }
  for (const { trilha, clipe } of ficam) {
    const passo = trilha.trancada ? 0 : doGrupo.get(clipe.grupo ?? '');
    if (!passos.has(clipe) && passo !== undefined) passos.set(clipe, passo);
  }
  const fora = { has: (clipe: Clipe) => cortados.has(clipe) || passos.has(clipe) };
  const coisas = coisasDoFilme(projeto, planos, { fora });
  const destino: Destino = ({ inicio, donos: [{ lugar }] }) => {
    if (!lugar) return inicio + passoEm(inicio);
    const t = ondeFica(lugar.plano.era, lugar.segundo);
    return t + passoEm(t) + lugar.atraso;
  };
  for (const [clipe, passo] of assentar(coisas, destino)) passos.set(clipe, passo);
  return { passos, coisas };
}

/**
 * Where each thing is to begin once these shots have moved, or play something else. `fica` tells what stays because the shots
 * have changed places under it, and `passoEm` how far a moment of the film goes.
 */
export function seguindo(planos: readonly Plano[]): {
  destino: Destino;
  fica: (coisa: Coisa) => boolean;
  passoEm: (t: number) => number;
} {
  const postos = planos
    .map(({ clipe, era }): Posto => ({ clipe, era, ...trechoDoClipe(era) }))
    .sort(porInicio);
  const trocaram = postos.some(({ clipe }, i) => i > 0 && clipe.inicio < postos[i - 1]!.clipe.inicio - QUASE);
  const ehCancao = cancaoDoFilme(postos);
  const fica = (coisa: Coisa): boolean => {
    if (!trocaram) return false;
    if (ehCancao(coisa)) return true;
    if (coisa.donos[0].lugar?.seu) return false;
    // A narration tells of the film, whatever that begins with.
    if (coisa.som && coisa.inicio < postos[0]!.inicio + QUASE) return true;
    const sob = postos.filter((posto) => emComum(posto, coisa) > PONTA);
    const passos = sob.map((posto) => posto.clipe.inicio - posto.inicio);
    return Math.max(...passos) - Math.min(...passos) > QUASE;
  };
  const agora = ({ plano, segundo, atraso }: Lugar): number => {
    const { _plano, caminho } = plano.era;
    // Where a recording was divided, this edit may have had the other piece play that second.
    const outro =
      _plano &&
      !mostra(plano.clipe, segundo) &&
      planos.find(
        ({ clipe, era }) =>
          era._plano === _plano && era.caminho === caminho && mostra(clipe, segundo) && !mostra(era, segundo),
      );
    return ondeFica((outro || plano).clipe, segundo) + atraso;
  };
  const passoEm = (t: number): number => passoSemPlano(postos, t);
  return {
    fica,
    passoEm,
    destino(coisa) {
      const { inicio, donos } = coisa;
      if (fica(coisa)) return inicio;
      return donos[0].lugar ? agora(donos[0].lugar) : inicio + passoEm(inicio);
    },
  };
}

type Posto = Plano & Trecho;

/**
 * For what lies over a sound without its picture, or over black. There, a thing keeps its distance to the next shot, as far as
 * there is room, or else to the last one.
 */
function passoSemPlano(postos: readonly Posto[], t: number): number {
  const i = postos.findLastIndex(({ inicio }) => inicio < t + QUASE);
  const toca = postos.slice(0, i + 1).findLast(({ fim }) => t < fim - QUASE);
  if (toca) return ondeFica(toca.clipe, segundoEm(toca.era, t)) - t;
  const [ultimo, seguinte] = [postos[i], postos[i + 1]];
  if (!ultimo) return 0;
  const fim = fimDoClipe(ultimo.clipe);
  if (!seguinte) return fim - ultimo.fim;
  const { inicio } = seguinte.clipe;
  return Math.max(inicio - seguinte.inicio, Math.min(0, fim - t, inicio - t));
}

/**
 * A film that is heard itself has a song under it, not a sentence for each shot. One that began with the film still does. It may
 * not reach under a single shot that is new there:
 *
 *     film    | a   | b   | new |          | new | a   | b   |
 *     song    |           |          ->    |           |
 */
function cancaoDoFilme(postos: readonly Posto[]): (coisa: Coisa) => boolean {
  const [primeiro] = postos;
  if (!primeiro || !postos.some(({ clipe }) => clipeSoa(clipe))) return () => false;
  const novos = postos.filter(({ clipe }) => clipe.inicio < primeiro.clipe.inicio - QUASE);
  const eram = novos.length === 1 ? postos.filter((posto) => !novos.includes(posto)) : postos;
  return ({ som, legendada, inicio, fim }) =>
    Boolean(som) &&
    !legendada &&
    inicio < primeiro.inicio + QUASE &&
    eram.every((posto) => posto.fim < fim + PONTA);
}
