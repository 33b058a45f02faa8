// What goes along when clips move, are trimmed or change their speed: the clips that are linked to them, all that lies over
// the film that they are, and the cards. What a cut takes along is told in no-filme.ts.

import { acompanharFilme } from '../cartelas.ts';
import {
  dividirClipeEm,
  emSincronia,
  levarVinculado,
  podeDividir,
  repartirSom,
  segundoDoArquivo,
  tempoNaTimeline,
  vinculadosA,
} from '../clipes.ts';
import { arredondar, limitar } from '../numeros.ts';
import { ultimoAte } from '../por-segundo.ts';
import {
  type Clipe,
  emComum,
  fimDoClipe,
  fimNoArquivo,
  MENOR_CORTE,
  type Projeto,
  porInicio,
  type Trilha,
  trechoDoClipe,
} from '../projeto.ts';
import type { Lugar } from './ceder.ts';
import { porNoLugar } from './no-lugar.ts';
import { papelNoFilme } from './papel.ts';
import { passosDosOutros } from './passos.ts';

/** The fields that say which moment of its file a clip plays, from its start on. */
const TOCAM = ['entrada', 'saida', 'velocidade', 'envelopeVelocidade', 'congelar'] as const;

/** Seconds. Rounding puts clips that touch no further apart. */
const QUASE = 0.002;

/** The clips of a project, and each as it was. */
type Antes = ReadonlyMap<Clipe, Readonly<Clipe>>;
/** The sounds that change their speed in part only, in parts. */
type Partes = ReadonlyMap<Clipe, readonly Clipe[]>;

/**
 *     film      | A       | B |          | A at 2x | B |
 *     sound     | A       | B |    ->    | A at 2x | B |
 *     captions  [ UM ][DOIS ][B ]        [UM ][DOIS][B ]
 *     pictures       | mar |                | mar |
 *
 * `edicao` changes the times of this track's clips, and neither adds nor removs any. What it changes itself stays as it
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
  levarOsOutros(projeto, { trilha, antes, partes, seguem: seguemOutros });
  for (const uma of projeto.trilhas) uma.clipes.sort(porInicio);
  levarCartelas(partes);
}

/** Answers the parts of the sounds that only in part change their speed with a film. */
function levarVinculados(projeto: Pick<Projeto, 'trilhas'>, antes: Antes): Map<Clipe, Clipe[]> {
  const partes = new Map<Clipe, Clipe[]>();
  const editados = new Set([...antes.keys()].filter((clipe) => mudou(clipe, antes)));
  const filmes = new Set(projeto.trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : [])));
  const porGrupo = new Map<string, Clipe[]>();
  for (const clipe of antes.keys())
    if (clipe.grupo) porGrupo.set(clipe.grupo, [...(porGrupo.get(clipe.grupo) ?? []), clipe]);
  for (const { trilha, clipe } of vinculadosA(projeto, [...editados])) {
    const outros = porGrupo.get(clipe.grupo!)!.filter((outro) => outro !== clipe);
    // Of several films that share a group, a sound goes along with the one that it is heard with.
    const juntos = outros.filter((outro) => emSincronia(antes.get(outro)!, clipe));
    // What plays beside them goes along with the nearest one.
    const longe = (outro: Clipe): number =>
      Math.max(0, -emComum(trechoDoClipe(antes.get(outro)!), trechoDoClipe(clipe)));
    const guias = juntos.length ? juntos : outros.filter((outro) => editados.has(outro) || filmes.has(outro));
    const perto = Math.min(...guias.map(longe)) + QUASE;
    const par = guias.find((outro) => editados.has(outro) && longe(outro) < perto);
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
): void {
  const postos = postosAgora(projeto, antes, partes);
  const editado = trilha.clipes.find((clipe) => postos.has(clipe));
  if (!editado) return;
  // A film that is edited by way of its separated sound closes up, too.
  const fecham = new Set(
    projeto.trilhas.filter(
      (uma) => uma === trilha || (uma.tipo === 'video' && uma.clipes.some((um) => postos.has(um))),
    ),
  );
  for (const clipe of trilha.clipes) if (!postos.has(clipe)) postos.set(clipe, trechoDoClipe(clipe));
  const filme = [...fecham].flatMap(({ clipes }) => clipes.filter((um) => postos.has(um)));
  const ehFilme = seguem && papelAntes(projeto, editado, antes) === 'filme';
  const seguir: ReturnType<typeof seguirFilme> = ehFilme ? seguirFilme(filme, antes) : () => ({ passo: 0 });
  const passoEm = (t: number, clipe: Clipe): number => seguir(t, clipe).passo;
  const passos = passosDosOutros(projeto, { fecham, passoEm }, postos);
  if (ehFilme)
    for (const clipe of passos.keys()) {
      const { sobre } = seguir(clipe.inicio, clipe);
      if (sobre) clipe._sobre = sobre;
      else delete clipe._sobre;
    }
  // Where clips only move, those that come to lie over each other are a transition.
  const cedem = [...postos.values()].some(({ cortado }) => cortado);
  porNoLugar(projeto, { passos, postos, fecham: cedem ? fecham : new Set(projeto.trilhas) });
}

/** Where the material of each clip stood that has moved by now, or plays something else. */
function postosAgora({ trilhas }: Pick<Projeto, 'trilhas'>, antes: Antes, partes: Partes): Map<Clipe, Lugar> {
  const inteiros = new Map([...partes].flatMap(([clipe, suas]) => suas.map((uma) => [uma, clipe])));
  return new Map(
    trilhas
      .flatMap(({ clipes }) => clipes)
      .flatMap((clipe): [Clipe, Lugar][] => {
        const era = antes.get(inteiros.get(clipe) ?? clipe)!;
        const { inicio, fim } = trechoDoClipe(era);
        if (tocaIgual(clipe, era)) return clipe.inicio === inicio ? [] : [[clipe, { inicio, fim }]];
        const comeco = Math.max(inicio, tempoNaTimeline(era, clipe.entrada));
        return [[clipe, { inicio: comeco, fim, cortado: era }]];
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

/** How far something goes that begins over the film, and the moment over which it began, where that was trimmed away. */
type NoFilme = { passo: number; sobre?: Clipe['_sobre'] };

/**
 * What begins over a moment that is trimmed away begins at the edge. What stood over black keeps its distance to the next
 * clip, as far as there is room, or else to the last one.
 */
function seguirFilme(filme: readonly Clipe[], antes: Antes): (t: number, quem: Clipe) => NoFilme {
  const eram = filme
    .map((clipe) => ({ clipe, era: antes.get(clipe)!, ...trechoDoClipe(antes.get(clipe)!) }))
    .sort(porInicio);
  return (t, { _sobre }) => {
    const volta = _sobre && eram.find(({ era }) => naBeira(era, _sobre, t));
    const i = ultimoAte(eram, t + QUASE, ({ inicio }) => inicio);
    const toca = volta ?? eram.slice(0, i + 1).findLast(({ fim }) => t < fim - QUASE);
    if (toca) {
      const { clipe, era } = toca;
      const segundo = volta ? _sobre.segundo : segundoDoArquivo(era, t);
      const tocado = limitar(segundo, clipe.entrada, fimNoArquivo(clipe));
      const passo = tocaIgual(clipe, era) ? clipe.inicio - era.inicio : tempoNaTimeline(clipe, tocado) - t;
      const saiu = Math.abs(tocado - segundo) > QUASE;
      return { passo, ...(saiu && { sobre: { caminho: era.caminho, segundo: arredondar(segundo, 3) } }) };
    }
    const [ultimo, seguinte] = [eram[i], eram[i + 1]];
    if (!ultimo) return { passo: 0 };
    const fim = fimDoClipe(ultimo.clipe);
    if (!seguinte) return { passo: fim - ultimo.fim };
    const { inicio } = seguinte.clipe;
    return { passo: Math.max(inicio - seguinte.inicio, Math.min(0, fim - t, inicio - t)) };
  };
}

/** Whether that second was trimmed off this clip, at the edge that stands here. */
function naBeira(clipe: Clipe, { caminho, segundo }: NonNullable<Clipe['_sobre']>, t: number): boolean {
  if (clipe.caminho !== caminho) return false;
  const { inicio, fim } = trechoDoClipe(clipe);
  const la = tempoNaTimeline(clipe, segundo);
  return (la <= inicio || la >= fim) && Math.abs(limitar(la, inicio, fim) - t) < MENOR_CORTE;
}

function mudou(clipe: Clipe, antes: Antes): boolean {
  const era = antes.get(clipe)!;
  return clipe.inicio !== era.inicio || !tocaIgual(clipe, era);
}

function tocaIgual(clipe: Clipe, era: Readonly<Clipe>): boolean {
  return TOCAM.every((campo) => clipe[campo] === era[campo]);
}
