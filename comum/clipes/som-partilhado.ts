// The separated sound of a film that was cut alone: both halves of the picture share it until one of them is moved.

import { fimDoClipe, MENOR_TRECHO } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { copiaDoClipe, dividirClipeEm, podeDividir } from './dividir.ts';
import { emSincronia } from './vinculados.ts';

/** A track's clips with the shared sound in one piece, and with it divided. */
export type SomPartilhado = { trilha: Trilha; inteiro: Clipe[]; dividido: Clipe[] };

/** The edges of the films at which their sound is divided, and the films that may go on with it there. */
type Partilha = { lados: readonly ('esq' | 'dir')[]; outros: readonly Clipe[] };

/**
 * Changes nothing yet. A sound that is linked to one of the films is divided where the other half of the picture begins, and
 * each part is linked as the picture over it is:
 *
 *     | film | other |        | film | other |
 *     |    sound     |   ->   | own  | rest  |
 */
export function somPartilhado(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  filmes: readonly Clipe[],
  partilha: Partilha,
): SomPartilhado[] {
  const ligados = filmes.filter(({ grupo }) => grupo);
  return trilhas
    .filter(({ tipo, trancada }) => tipo === 'audio' && !trancada)
    .map((trilha) => {
      const repartidos = (sons: Clipe[], filme: Clipe): Clipe[] =>
        sons.flatMap((um) =>
          um.grupo === filme.grupo && emSincronia(um, filme) ? repartir(um, filme, partilha) : um,
        );
      return { trilha, inteiro: trilha.clipes, dividido: ligados.reduce(repartidos, trilha.clipes) };
    })
    .filter(({ inteiro, dividido }) => dividido.length > inteiro.length);
}

function repartir(som: Clipe, filme: Clipe, { lados, outros }: Partilha): Clipe | Clipe[] {
  const { inicio } = filme;
  const fim = fimDoClipe(filme);
  const juntos = outros.filter((outro) => emSincronia(som, outro));
  const divide = (lado: 'esq' | 'dir', em: number): boolean => lados.includes(lado) && podeDividir(som, em);
  const antes = divide('esq', inicio) && juntos.find((um) => um.inicio < inicio - MENOR_TRECHO);
  const depois = divide('dir', fim) && juntos.find((um) => fimDoClipe(um) > fim + MENOR_TRECHO);
  if (!antes && !depois) return som;

  const primeira = { ...som };
  const sua = antes ? dividirClipeEm(primeira, inicio) : primeira;
  const resto = depois && dividirClipeEm(sua, fim);
  return [
    ...(antes ? [ligadoComo(antes, copiaDoClipe(primeira))] : []),
    // The film's own part is still the clip that was selected.
    ligadoComo(filme, { ...sua, ...(som._id && { _id: som._id }) }),
    ...(resto ? [ligadoComo(depois, resto)] : []),
  ];
}

function ligadoComo({ grupo }: Clipe, som: Clipe): Clipe {
  const { grupo: _, ...solto } = som;
  return grupo ? { ...solto, grupo } : solto;
}
