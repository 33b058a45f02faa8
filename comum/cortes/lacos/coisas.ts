// All that lies over the shots of a film, or is heard under them, and where it belongs.

import { ehLegenda } from '../../legendas.ts';
import { FRESTA } from '../../limites.ts';
import { porInicio } from '../../projeto/normalizar.ts';
import type { Trecho } from '../../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../../projeto/tipos.ts';
import { criarLugares, type Lugar, type Lugares, type Plano } from './lugares.ts';
import { type Inteiro, inteirosDe } from './sons.ts';

/** A clip or a title that keeps where it belongs: nowhere over black. */
export type Dono = { item: Clipe | Cartela; lugar: Lugar | undefined };

/** All that moves as one: a picture or a sound with its pieces, a narration in several recordings, or a title. */
export type Coisa = Trecho &
  Pick<Inteiro, 'trilha' | 'som' | 'legendada'> & {
    clipes: readonly Clipe[];
    donos: readonly [Dono, ...Dono[]];
  };

type Quais = { fora?: { has(clipe: Clipe): boolean }; deNovo?: boolean };

/** Seconds. A voice that goes on so soon speaks of the same. */
const MESMO_FOLEGO = 0.5;
/** Where fewer of the voices that lie end to end have no shot of their own, these alone are a narration. */
const SEM_PLANO = 1 / 3;

/** The shots of a track that is still as it was. */
export function planosDe({ tipo, clipes }: Pick<Trilha, 'tipo' | 'clipes'>): Plano[] {
  return tipo === 'video' ? clipes.map((clipe) => ({ clipe, era: clipe })) : [];
}

/**
 * All else on unlocked tracks than these shots, what is linked to them, and the clips that are `fora`. `deNovo` is told of in
 * lugares.ts.
 */
export function coisasDoFilme(
  projeto: Pick<Projeto, 'trilhas'>,
  planos: readonly Plano[],
  { fora = new Set(), deNovo = false }: Quais = {},
): Coisa[] {
  const lugares = criarLugares(projeto, planos, deNovo);
  const doFilme = new Set(planos.map(({ clipe }) => clipe));
  const grupos = new Set(planos.flatMap(({ clipe }) => clipe.grupo || []));
  const solto = (clipe: Clipe): boolean =>
    !doFilme.has(clipe) && !fora.has(clipe) && !(clipe.grupo && grupos.has(clipe.grupo));
  const soltas = projeto.trilhas.filter(({ trancada }) => !trancada);
  const inteiros = inteirosDe(
    projeto,
    soltas.map((trilha) => [trilha, trilha.clipes.filter(solto)]),
    lugares.lembrado,
  );
  const vozes = inteiros.filter(({ som }) => som === 'voz');
  const clipes = inteiros.map((inteiro): Coisa => {
    const [item] = inteiro.clipes;
    return { ...inteiro, donos: [{ item, lugar: lugares.situar(inteiro, item, vozes) }] };
  });
  return [
    ...juntarNarracoes(clipes, lugares, planos),
    ...soltas.flatMap((trilha) => titulosDe(trilha, lugares)),
  ];
}

function titulosDe(trilha: Trilha, { situar }: Lugares): Coisa[] {
  const titulos = trilha.textos.filter((cartela) => !ehLegenda(cartela));
  return titulos.map((item) => {
    const titulo = { trilha, clipes: [], inicio: item.inicio, fim: item.fim, legendada: false };
    return { ...titulo, donos: [{ item, lugar: situar(titulo, item) }] };
  });
}

/**
 * Voices that lie end to end are a narration, unless most of them have a shot of their own. Whoever has two over one shot,
 * though there are shots for all, is still laying them out. Only the first one has a place in the film: the others go along with
 * it, and belong to no shot before they are laid to one.
 */
function juntarNarracoes(coisas: readonly Coisa[], lugares: Lugares, planos: readonly Plano[]): Coisa[] {
  const todas = coisas.filter(({ som }) => som === 'voz');
  const porDecidir = todas.filter(({ donos: [{ item }] }) => !lugares.lembrado(item)?.seu);
  const comVoz = porDecidir.flatMap(({ donos: [{ lugar }] }) => (lugar?.seu ? nomeDe(lugar.plano) : []));
  const porDispor = todas.length <= new Set(planos.map(nomeDe)).size && new Set(comVoz).size < comVoz.length;
  const narracoes = emPassagens(porDecidir).flatMap((vozes) => {
    if (vozes.length === 1) return [];
    const semPlano = vozes.filter((voz, i) => !temPlano(voz, vozes[i - 1]));
    return porDispor || semPlano.length >= vozes.length * SEM_PLANO ? [vozes] : emPassagens(semPlano);
  });
  const nelas = new Set(narracoes.flat());
  return [
    ...coisas.filter((coisa) => !nelas.has(coisa)),
    ...narracoes.map((vozes): Coisa => {
      const [primeira, ...outras] = vozes.map(
        ({ donos: [{ item }] }, i): Dono => ({
          item,
          lugar: i ? undefined : (lugares.lembrado(item) ?? lugares.sob(item)),
        }),
      );
      return {
        ...vozes[0],
        fim: vozes.at(-1)!.fim,
        legendada: vozes.some(({ legendada }) => legendada),
        clipes: vozes.flatMap(({ clipes }) => clipes),
        donos: [primeira!, ...outras],
      };
    }),
  ];
}

function emPassagens(vozes: readonly Coisa[]): [Coisa, ...Coisa[]][] {
  const passagens: [Coisa, ...Coisa[]][] = [];
  for (const voz of vozes.toSorted(porInicio)) {
    const passagem = passagens.findLast(([{ trilha }]) => trilha === voz.trilha);
    if (passagem && Math.abs(voz.inicio - passagem.at(-1)!.fim) < MESMO_FOLEGO) passagem.push(voz);
    else passagens.push([voz]);
  }
  return passagens;
}

/** Notes that were dropped in a row lie over any moment of the shots. One that was laid to a shot begins with it, or goes on there. */
function temPlano({ inicio, donos: [{ lugar }] }: Coisa, antes: Coisa | undefined): boolean {
  const anterior = antes?.donos[0].lugar;
  const continua = lugar && anterior && nomeDe(anterior.plano) === nomeDe(lugar.plano);
  const solta = inicio > (antes?.fim ?? 0) + FRESTA;
  return Boolean(lugar?.seu && (continua || solta || !lugar.segundo));
}

/** The pieces of a divided shot are one. */
function nomeDe({ clipe, era }: Plano): unknown {
  return era._plano ?? clipe;
}
