// What goes along when clips move, are trimmed or change their speed: the clips that are linked to them, all that lies over
// the film that they are, and the cards. What a cut takes along is told in no-filme.ts.

import { agrupar } from '../agrupar.ts';
import { acompanharFilme, type Partes, porEm, porTempos } from '../cartelas.ts';
import {
  andamJuntos,
  dividirClipeEm,
  levarVinculado,
  moverPara,
  podeDividir,
  repartirSom,
  vinculadosA,
} from '../clipes.ts';
import { inteira } from '../legendas.ts';
import { A_OLHO, TEMPO_DE_LER } from '../limites.ts';
import { arredondar, ENCOSTADO } from '../numeros.ts';
import {
  type Cartela,
  type Clipe,
  duracaoNaTimeline,
  fimDoClipe,
  type Projeto,
  porInicio,
  type Trecho,
  type Trilha,
  tempoParado,
  trechoDoClipe,
} from '../projeto.ts';
import { assentar, seguindo } from './assentar.ts';
import type { Posto } from './ceder.ts';
import { type Coisa, coisasDoFilme, comoEstao, filmados, notarLacos, type Plano } from './lacos.ts';
import { postoDe } from './linhas-de-volume.ts';
import { porNoLugar } from './no-lugar.ts';
import { papelNoFilme, planosDoFilme } from './papel.ts';

/** The clips of a project, and each as it was. */
type Antes = ReadonlyMap<Clipe, Readonly<Clipe>>;

/** The fields that say which moment of its file a clip plays, from its start on. */
const TOCAM = ['entrada', 'saida', 'velocidade', 'envelopeVelocidade', 'congelar'] as const;

/**
 *     film      | A       | B |          | A at 2x | B |
 *     sound     | A       | B |    ->    | A at 2x | B |
 *     captions  [ UM  ][DOIS ][B ]        [UM ][DOIS][B ]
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
  if (temVozes(projeto, trilha)) notarVozes(projeto);
  const levarCartelas = acompanharFilme(projeto, { falada: trilha });
  const antes: Antes = new Map(
    projeto.trilhas.flatMap(({ clipes }) => clipes.map((clipe) => [clipe, { ...clipe }])),
  );
  edicao();
  const partes = levarVinculados(projeto, antes);
  const levado = levarOsOutros(projeto, { trilha, antes, partes, seguem: seguemOutros });
  for (const uma of projeto.trilhas) uma.clipes.sort(porInicio);
  if (!levado) {
    levarCartelas(partes);
    return;
  }
  const { planos, coisas, destino, fica } = levado;
  const titulos = new Map(coisas.map((coisa) => [coisa.donos[0].item, coisa]));
  levarCartelas(partes, undefined, (cartela) => {
    const titulo = titulos.get(cartela);
    if (titulo) porTitulo(titulo, destino(titulo), planos);
    return titulo !== undefined;
  });
  const agora = planos.map(({ clipe }) => ({ clipe, era: clipe }));
  const ficaram = comoEstao(projeto, agora, coisas.filter(fica));
  notarLacos(
    [...coisas.filter((coisa) => !fica(coisa)), ...ficaram],
    planos.map(({ clipe }) => clipe),
  );
}

/** Whether something is heard there that no shot plays. */
function temVozes(projeto: Pick<Projeto, 'trilhas'>, { tipo, clipes }: Trilha): boolean {
  const doFilme = filmados(projeto);
  return tipo === 'audio' && clipes.some(({ caminho }) => !doFilme.has(caminho));
}

/** To which shots sentences belong that have to wait: before the one for which they do gets shorter, or leaves. */
export function notarVozes(projeto: Pick<Projeto, 'trilhas'>, novas: ReadonlySet<Clipe> = new Set()): void {
  const planos = planosDoFilme(projeto);
  notarLacos(
    coisasDoFilme(projeto, planos, { fora: novas }),
    planos.map(({ clipe }) => clipe),
  );
}

/**
 * A title over one shot ends with it, and is as long again once that is: over the next one, it would tell something wrong.
 * A talk in pieces is one shot. One that is seen for as long as its photo stays so, also when that lasts longer.
 */
function porTitulo(coisa: Coisa, inicio: number, planos: readonly Plano[]): void {
  const [{ item, lugar }] = coisa.donos;
  const titulo = item as Cartela;
  porEm(titulo, inicio, inicio + coisa.fim - coisa.inicio);
  if (lugar?.seu) {
    const { clipe, era } = lugar.plano;
    const { dura } = lugar;
    delete lugar.dura;
    const emOrdem = planos.toSorted((a, b) => porInicio(a.era, b.era));
    const seguinte = emOrdem[emOrdem.findIndex((um) => um.clipe === clipe) + 1];
    const cresceu = duracaoNaTimeline(clipe) - duracaoNaTimeline(era);
    const agora = coisa.fim - coisa.inicio + cresceu;
    const vista = { inicio: era.inicio, fim: Math.min(fimDoClipe(era), seguinte?.era.inicio ?? Infinity) };
    if (!dura && cresceu && agora >= TEMPO_DE_LER && tempoParado(era) && cobre(coisa, vista)) {
      porTempos(titulo, { inicio, fim: inicio + agora });
      return;
    }
    // It may have reached a little over the next one.
    const passava = dura ? 0 : Math.max(0, coisa.fim - fimDoClipe(era));
    const ate = Math.max(fimDoClipe(clipe) + passava, inicio + TEMPO_DE_LER);
    const fim = inicio + (dura ?? inteira(titulo).fim - inicio);
    const cede = seguinte && seguinte.era.caminho !== era.caminho && ate < fim - ENCOSTADO;
    if (cede) lugar.dura = fim - inicio;
    if (cede || dura) porTempos(titulo, { inicio, fim: cede ? ate : fim });
  }
}

function cobre(titulo: Trecho, foto: Trecho): boolean {
  return titulo.inicio < foto.inicio + A_OLHO && titulo.fim > foto.fim - A_OLHO;
}

/** Answers the parts of the sounds that only in part change their speed with a film. */
function levarVinculados(projeto: Pick<Projeto, 'trilhas'>, antes: Antes): Map<Clipe, Clipe[]> {
  const partes = new Map<Clipe, Clipe[]>();
  const editados = new Set([...antes.keys()].filter((clipe) => mudou(clipe, antes)));
  const porGrupo = agrupar(antes.keys(), ({ grupo }) => grupo);
  for (const { trilha, clipe } of vinculadosA(projeto, [...editados])) {
    const outros = porGrupo.get(clipe.grupo)!.filter((outro) => outro !== clipe);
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

/** All else goes along with the shots. Answers what did, for a film. */
function levarOsOutros(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, antes, partes, seguem }: { trilha: Trilha; antes: Antes; partes: Partes; seguem: boolean },
): ({ planos: Plano[]; coisas: Coisa[] } & ReturnType<typeof seguindo>) | undefined {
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
  const comoEra = (clipe: Clipe): Plano => ({ clipe, era: antes.get(clipe)! });
  const movidos = [...fecham].flatMap(({ clipes }) => clipes.filter((um) => postos.has(um)));
  // The sound of a film that is edited may have moved some of its shots alone.
  const doFilme = [...fecham].flatMap((uma) =>
    uma.tipo === 'video' && (uma === trilha || trilha.tipo === 'audio') ? uma.clipes : [],
  );
  const { passoEm } = seguindo(movidos.map(comoEra));
  for (const clipe of doFilme.filter((um) => !postos.has(um))) {
    const passo = passoEm(clipe.inicio);
    for (const um of [clipe, ...vinculadosA(projeto, [clipe]).map((junto) => junto.clipe)]) {
      postos.set(um, trechoDoClipe(um));
      if (passo) moverPara(um, um.inicio + passo);
    }
  }
  const passos = new Map(
    projeto.trilhas.flatMap(({ clipes }) => clipes.filter((um) => !postos.has(um)).map((um) => [um, 0])),
  );
  const ehFilme = seguem && papelAntes(projeto, editado, antes) === 'filme';
  const filme = [...new Set([...movidos, ...doFilme])].map(comoEra);
  const imagens = new Set([...fecham].flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : [])));
  const planos = filme.filter(({ clipe }) => imagens.has(clipe));
  const seguir = seguindo(filme);
  const coisas = ehFilme ? coisasDoFilme(projeto, planos, { fora: postos }) : [];
  for (const [clipe, passo] of assentar(coisas, seguir.destino)) passos.set(clipe, passo);
  // Where clips only move, those that come to lie over each other are a transition.
  const aparou = [...postos.values()].some(({ cortado }) => cortado);
  porNoLugar(projeto, { passos, postos, fecham: aparou ? fecham : new Set(projeto.trilhas) });
  return ehFilme ? { planos, coisas, ...seguir } : undefined;
}

/** Where the material of each clip stood that has moved by now, or plays something else. */
function postosAgora({ trilhas }: Pick<Projeto, 'trilhas'>, antes: Antes, partes: Partes): Map<Clipe, Posto> {
  const inteiros = new Map([...partes].flatMap(([clipe, suas]) => suas.map((uma) => [uma, clipe])));
  return new Map(
    trilhas
      .flatMap(({ clipes }) => clipes)
      .flatMap((clipe): [Clipe, Posto][] => {
        const era = antes.get(inteiros.get(clipe) ?? clipe)!;
        const posto = postoDe(clipe, era);
        if (!tocaIgual(clipe, era)) return [[clipe, { ...posto, cortado: era }]];
        return clipe.inicio === era.inicio ? [] : [[clipe, posto]];
      }),
  );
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

/** Whether it plays the same, wherever it stands. */
function tocaIgual(clipe: Clipe, era: Readonly<Clipe>): boolean {
  return TOCAM.every((campo) => clipe[campo] === era[campo]);
}
