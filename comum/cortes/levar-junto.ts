// What goes along when clips move, are trimmed or change their speed: the clips that are linked to them, and the cards
// that stand over them. What a cut takes along is told in no-filme.ts.

import { acompanharFilme } from '../cartelas.ts';
import {
  dividirClipeEm,
  emSincronia,
  falasSemFilme,
  levarVinculado,
  podeDividir,
  repartirSom,
  vinculadosA,
} from '../clipes.ts';
import { arredondar } from '../numeros.ts';
import {
  type Clipe,
  emComum,
  fimDoClipe,
  type Projeto,
  porInicio,
  type Trilha,
  trechoDoClipe,
} from '../projeto.ts';

/** The fields that say when a clip plays which moment of its file. */
const TEMPOS = ['inicio', 'entrada', 'saida', 'velocidade', 'envelopeVelocidade', 'congelar'] as const;

/** Seconds. Rounding puts clips that touch no further apart. */
const QUASE = 0.002;

/** The clips of a project, and each as it was. */
type Antes = ReadonlyMap<Clipe, Readonly<Clipe>>;

/**
 *     film      | A       | B |          | A at 2x | B |
 *     sound     | A       | B |    ->    | A at 2x | B |
 *     captions  [ UM ][DOIS ][B ]        [UM ][DOIS][B ]
 *
 * `edicao` changes the times of this track's clips, and perhaps of others, and neither adds nor removes any. What it
 * changes itself stays as it leaves it. With `seguemOutros`, films that are linked to nothing follow their neighbours.
 */
export function levandoJunto(
  projeto: Pick<Projeto, 'trilhas'>,
  trilha: Trilha,
  edicao: () => void,
  seguemOutros = true,
): void {
  repartirSom(projeto, trilha);
  const levarCartelas = acompanharFilme(projeto, { falada: trilha });
  const clipes = projeto.trilhas.flatMap((uma) => uma.clipes);
  const antes: Antes = new Map(clipes.map((clipe) => [clipe, { ...clipe }]));
  const falas = falasSemFilme(projeto);
  edicao();
  const partes = levarVinculados(projeto, antes);
  if (seguemOutros && trilha.tipo === 'audio')
    for (const uma of projeto.trilhas.filter(({ tipo, trancada }) => tipo === 'video' && !trancada))
      levarOsDoMeio(uma, antes);
  else if (seguemOutros) levarFalasSemFilme(falas, trilha, antes);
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

/** Where films follow their sounds, what lies between them keeps its place before the next, or behind the last. */
function levarOsDoMeio({ clipes }: Trilha, antes: Antes): void {
  const emOrdem = clipes.toSorted((a, b) => antes.get(a)!.inicio - antes.get(b)!.inicio);
  const seguintes = emOrdem.slice(emOrdem.findIndex((clipe) => mudou(clipe, antes)) + 1);
  const guia = (clipe: Clipe): boolean => Boolean(clipe.grupo) || mudou(clipe, antes);
  const passoDe = (clipe: Clipe | undefined): number => (clipe ? clipe.inicio - antes.get(clipe)!.inicio : 0);
  let passo = passoDe(seguintes.findLast(guia));
  for (const clipe of seguintes.reverse())
    if (guia(clipe)) passo = passoDe(clipe);
    else clipe.inicio = arredondar(Math.max(0, clipe.inicio + passo), 3);
}

/** What is said over black stays right before the next film, or right behind the last. */
function levarFalasSemFilme(falas: readonly Clipe[], { clipes }: Trilha, antes: Antes): void {
  const filmes = clipes.toSorted((a, b) => antes.get(a)!.inicio - antes.get(b)!.inicio);
  const ultimo = filmes.at(-1);
  for (const fala of falas.filter((uma) => !mudou(uma, antes))) {
    const seguinte = filmes.find((filme) => antes.get(filme)!.inicio > fala.inicio - QUASE);
    if (seguinte) fala.inicio += seguinte.inicio - antes.get(seguinte)!.inicio;
    else if (ultimo) fala.inicio += fimDoClipe(ultimo) - fimDoClipe(antes.get(ultimo)!);
    fala.inicio = arredondar(Math.max(0, fala.inicio), 3);
  }
}

function mudou(clipe: Clipe, antes: Antes): boolean {
  return TEMPOS.some((campo) => clipe[campo] !== antes.get(clipe)![campo]);
}
