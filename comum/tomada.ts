// What goes along when clips move, are trimmed or change their speed: the clips that are linked to them, and the cards
// that stand over them. What a cut takes along is told in corte-do-filme.ts.

import { acompanharFilme } from './cartelas.ts';
import { arredondar } from './numeros.ts';
import { type Clipe, type Projeto, porInicio, type Trilha } from './projeto.ts';
import { emSincronia, levarVinculado, repartirSom, vinculadosA } from './vinculos.ts';

/** The fields that say when a clip plays which moment of its file. */
const TEMPOS = ['inicio', 'entrada', 'saida', 'velocidade', 'envelopeVelocidade', 'congelar'] as const;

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
export function comTomadaInteira(
  projeto: Pick<Projeto, 'trilhas'>,
  trilha: Trilha,
  edicao: () => void,
  seguemOutros = true,
): void {
  repartirSom(projeto, trilha);
  const levarCartelas = acompanharFilme(projeto, { falada: trilha });
  const clipes = projeto.trilhas.flatMap((uma) => uma.clipes);
  const antes: Antes = new Map(clipes.map((clipe) => [clipe, { ...clipe }]));
  edicao();
  levarVinculados(projeto, antes);
  if (seguemOutros && trilha.tipo === 'audio')
    for (const uma of projeto.trilhas.filter(({ tipo, trancada }) => tipo === 'video' && !trancada))
      levarOsDoMeio(uma, antes);
  for (const uma of projeto.trilhas) uma.clipes.sort(porInicio);
  levarCartelas();
}

function levarVinculados(projeto: Pick<Projeto, 'trilhas'>, antes: Antes): void {
  const editados = new Set([...antes.keys()].filter((clipe) => mudou(clipe, antes)));
  const porGrupo = new Map<string, Clipe[]>();
  for (const clipe of antes.keys())
    if (clipe.grupo) porGrupo.set(clipe.grupo, [...(porGrupo.get(clipe.grupo) ?? []), clipe]);
  for (const { trilha, clipe } of vinculadosA(projeto, [...editados])) {
    const outros = porGrupo.get(clipe.grupo!)!.filter((outro) => outro !== clipe);
    // Of several films that share a group, a sound goes along with the one that it is heard with.
    const juntos = outros.filter((outro) => emSincronia(antes.get(outro)!, clipe));
    const par = (juntos.length ? juntos : outros).find((outro) => editados.has(outro));
    if (par && !levarVinculado(clipe, par, antes.get(par)!))
      trilha.clipes = trilha.clipes.filter((outro) => outro !== clipe);
  }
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

function mudou(clipe: Clipe, antes: Antes): boolean {
  return TEMPOS.some((campo) => clipe[campo] !== antes.get(clipe)![campo]);
}
