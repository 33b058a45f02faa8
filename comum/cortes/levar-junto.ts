// What goes along when clips move, are trimmed or change their speed: the clips that are linked to them, all that lies over
// the film that they are, and the cards. What a cut takes along is told in no-filme.ts.

import { acabarCom, acompanharFilme, devolver, ehLegenda, type Partes, porEm } from '../cartelas.ts';
import {
  andamJuntos,
  dividirClipeEm,
  levarVinculado,
  podeDividir,
  repartirSom,
  tempoNaTimeline,
  vinculadosA,
} from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { arredondar } from '../numeros.ts';
import {
  type Cartela,
  type Clipe,
  fimDaImagem,
  fimDoClipe,
  type Projeto,
  porInicio,
  type Trecho,
  type Trilha,
  tempoParado,
  trechoDoClipe,
} from '../projeto.ts';
import type { Posto } from './ceder.ts';
import { QUASE } from './folgas.ts';
import { porNoLugar } from './no-lugar.ts';
import { papelNoFilme } from './papel.ts';
import { passosDosOutros } from './passos.ts';
import { type Antes, type SobreOFilme, seguirFilme, tocaIgual, trocaramDeLugar } from './seguir-filme.ts';

type Seguir = ReturnType<typeof seguirFilme>;

/**
 *     film      | A       | B |          | A at 2x | B |
 *     sound     | A       | B |    ->    | A at 2x | B |
 *     captions  [ UM ][DOIS ][B ]        [UM ][DOIS][B ]
 *     pictures       | mar |                | mar |
 *
 * `edicao` changes the times of this track's clips, and neither adds nor removes any. What it changes itself stays as it
 * leaves it. Without `seguemOutros`, only what is linked to those clips goes along, and their cards.
 */
export function levandoJunto(
  projeto: Pick<Projeto, 'trilhas'>,
  trilha: Trilha,
  edicao: () => void,
  seguemOutros = true,
): void {
  repartirSom(projeto, trilha);
  const levarCartelas = acompanharFilme(projeto, { falada: trilha });
  const antes: Antes = new Map(
    projeto.trilhas.flatMap(({ clipes }) => clipes.map((clipe) => [clipe, { ...clipe }])),
  );
  edicao();
  const partes = levarVinculados(projeto, antes);
  const seguir = levarOsOutros(projeto, { trilha, antes, partes, seguem: seguemOutros });
  for (const uma of projeto.trilhas) uma.clipes.sort(porInicio);
  const cartelas = projeto.trilhas.flatMap(({ textos, trancada }) => (trancada ? [] : textos));
  const eram = new Map(cartelas.map((cartela) => [cartela, { inicio: cartela.inicio, fim: cartela.fim }]));
  levarCartelas(partes);
  if (!seguir) return;
  const acaba = fimDaImagem(projeto);
  for (const [cartela, era] of eram) if (!ehLegenda(cartela)) trazerDeVolta(cartela, { era, acaba }, seguir);
}

/** A title whose moment was trimmed away comes back with that, as pictures do, and as long as it was. */
function trazerDeVolta(
  titulo: Cartela,
  { era, acaba }: { era: Trecho; acaba: number },
  seguir: Seguir,
): void {
  const { passo, momento, sobre } = seguir(era.inicio, titulo, era.fim);
  const inicio = era.inicio + passo;
  // Where the film still ends before that moment, the title ends with it.
  if (titulo._sobre && inicio < acaba) {
    porEm(titulo, inicio, inicio + titulo.fim - titulo.inicio);
    devolver(titulo, acaba);
    if (titulo.fim > acaba) acabarCom(titulo, acaba);
  }
  // The end of the film may have moved it away from a moment that is still played.
  notar(titulo, titulo.inicio < inicio - QUASE ? momento : sobre);
}

/** Answers the parts of the sounds that only in part change their speed with a film. */
function levarVinculados(projeto: Pick<Projeto, 'trilhas'>, antes: Antes): Map<Clipe, Clipe[]> {
  const partes = new Map<Clipe, Clipe[]>();
  const editados = new Set([...antes.keys()].filter((clipe) => mudou(clipe, antes)));
  const porGrupo = new Map<string, Clipe[]>();
  for (const clipe of antes.keys())
    if (clipe.grupo) porGrupo.set(clipe.grupo, [...(porGrupo.get(clipe.grupo) ?? []), clipe]);
  for (const { trilha, clipe } of vinculadosA(projeto, [...editados])) {
    const outros = porGrupo.get(clipe.grupo!)!.filter((outro) => outro !== clipe);
    // Of several films that share a group, a sound goes along with the one that it is heard with.
    const juntos = outros.filter((outro) => andamJuntos(antes.get(outro)!, clipe));
    const par = (juntos.length ? juntos : outros).find((outro) => editados.has(outro));
    if (!par) continue;
    const como = antes.get(par)!;
    if (trilha.tipo === 'audio' && juntos.includes(par) && mudouSoARapidez(par, como)) {
      const suas = levarSobOFilme(clipe, par, como);
      partes.set(clipe, suas);
      trilha.clipes.splice(trilha.clipes.indexOf(clipe), 1, ...suas);
    } else if (!levarVinculado(clipe, par, como))
      trilha.clipes = trilha.clipes.filter((outro) => outro !== clipe);
  }
  return partes;
}

/**
 * What a sound says before its film begins and after it has ended keeps its speed, or it would talk over the next film:
 *
 *     film    | A |       | B |        | A at 0.5x |       | B |
 *     sound   |     A     | B |   ->   | A at 0.5x |   A   | B |
 */
function levarSobOFilme(som: Clipe, filme: Clipe, antes: Clipe): Clipe[] {
  const [inicio, fim] = [antes.inicio, fimDoClipe(antes)];
  const seu = podeDividir(som, inicio) ? dividirClipeEm(som, inicio, String) : som;
  const resto = podeDividir(seu, fim) ? dividirClipeEm(seu, fim, String) : undefined;
  levarVinculado(seu, filme, antes);
  if (seu !== som) som.inicio = arredondar(Math.max(0, som.inicio + filme.inicio - inicio), 3);
  if (resto) resto.inicio = arredondar(fimDoClipe(filme), 3);
  return [...(seu === som ? [] : [som]), seu, ...(resto ? [resto] : [])];
}

function mudouSoARapidez(clipe: Clipe, antes: Readonly<Clipe>): boolean {
  const { entrada, saida, velocidade, envelopeVelocidade } = antes;
  return (
    (clipe.velocidade !== velocidade || clipe.envelopeVelocidade !== envelopeVelocidade) &&
    clipe.entrada === entrada &&
    clipe.saida === saida
  );
}

/** All else keeps to the moment of the film over which it begins. */
function levarOsOutros(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, antes, partes, seguem }: { trilha: Trilha; antes: Antes; partes: Partes; seguem: boolean },
): Seguir | undefined {
  const postos = postosAgora(projeto, antes, partes);
  const editado = trilha.clipes.find((clipe) => postos.has(clipe));
  if (!editado) return undefined;
  // A film that is edited by way of its separated sound closes up, too.
  const fecham = new Set(
    projeto.trilhas.filter(
      (uma) => uma === trilha || (uma.tipo === 'video' && uma.clipes.some((um) => postos.has(um))),
    ),
  );
  for (const clipe of trilha.clipes) if (!postos.has(clipe)) postos.set(clipe, trechoDoClipe(clipe));
  const filme = [...fecham].flatMap(({ clipes }) => clipes.filter((um) => postos.has(um)));
  const ehFilme = seguem && papelAntes(projeto, editado, antes) === 'filme';
  const seguir: Seguir = ehFilme ? seguirFilme(filme, antes) : () => ({ passo: 0 });
  const fica = ehFilme ? trocaramDeLugar(filme, antes) : () => false;
  const sons = new Set(projeto.trilhas.flatMap(({ tipo, clipes }) => (tipo === 'audio' ? clipes : [])));
  const lembrados = new Map<Clipe, SobreOFilme['_sobre']>();
  const passoEm = (t: number, clipe: Clipe, minimo?: number): number => {
    if ((sons.has(clipe) || tempoParado(clipe) > 0) && fica(clipe, sons.has(clipe))) return 0;
    const { passo, momento, sobre } = seguir(t, clipe, minimo === undefined ? t : 0);
    lembrados.set(clipe, minimo !== undefined && passo < minimo + FRESTA ? momento : sobre);
    return passo;
  };
  const planos = filme.map((clipe) => antes.get(clipe)!);
  const aparou = [...postos.values()].some(({ cortado }) => cortado);
  const passos = passosDosOutros(projeto, { fecham, passoEm, planos, agora: aparou ? filme : [] }, postos);
  if (ehFilme) for (const clipe of passos.keys()) notar(clipe, lembrados.get(clipe));
  // Where clips only move, those that come to lie over each other are a transition.
  porNoLugar(projeto, { passos, postos, fecham: aparou ? fecham : new Set(projeto.trilhas) });
  return ehFilme ? seguir : undefined;
}

/** Where the material of each clip stood that has moved by now, or plays something else. */
function postosAgora({ trilhas }: Pick<Projeto, 'trilhas'>, antes: Antes, partes: Partes): Map<Clipe, Posto> {
  const inteiros = new Map([...partes].flatMap(([clipe, suas]) => suas.map((uma) => [uma, clipe])));
  return new Map(
    trilhas
      .flatMap(({ clipes }) => clipes)
      .flatMap((clipe): [Clipe, Posto][] => {
        const era = antes.get(inteiros.get(clipe) ?? clipe)!;
        const { inicio, fim } = trechoDoClipe(era);
        if (tocaIgual(clipe, era)) return clipe.inicio === inicio ? [] : [[clipe, { inicio, fim }]];
        const comeco = Math.max(inicio, tempoNaTimeline(era, clipe.entrada));
        return [[clipe, { inicio: comeco, fim, cortado: era }]];
      }),
  );
}

function notar(quem: SobreOFilme, sobre: SobreOFilme['_sobre']): void {
  if (sobre) quem._sobre = sobre;
  else delete quem._sobre;
}

function papelAntes({ trilhas }: Pick<Projeto, 'trilhas'>, clipe: Clipe, antes: Antes) {
  const eram = trilhas.map((trilha) => ({
    ...trilha,
    clipes: trilha.clipes.flatMap((um) => antes.get(um) ?? []),
  }));
  const era = antes.get(clipe)!;
  const trilha = eram.find(({ clipes }) => clipes.includes(era))!;
  return papelNoFilme({ trilhas: eram }, { trilha, clipe: era });
}

function mudou(clipe: Clipe, antes: Antes): boolean {
  const era = antes.get(clipe)!;
  return clipe.inicio !== era.inicio || !tocaIgual(clipe, era);
}
