// Captions that the film has left behind: in the studio, what is deleted, trimmed or moved leaves them where they were, over other
// sentences.

import { agrupar } from '../../comum/agrupar.ts';
import {
  criarOndeSeFala,
  ditasNoTempo,
  EMPURRADA,
  linhasTraduzidas,
  noutraLingua,
  traducoesDe,
} from '../../comum/cartelas.ts';
import { clipesDoArquivo } from '../../comum/clipes.ts';
import { ditasDe, type Falas, quemRepete } from '../../comum/falas.ts';
import { palavrasDe } from '../../comum/palavras.ts';
import { type Cartela, type Clipe, emComum, emVolta, type Projeto } from '../../comum/projeto.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/** Each with the clip that says it now; undefined for one that the film says no more. */
export type Deixadas = ReadonlyMap<Cartela, Clipe | undefined>;

/** But for translations, and for the captions of a talk that is silent now: nobody could make them anew. */
export function legendasDeixadas(filme: Filme, falas: Falas): Deixadas {
  const { trilhas } = filme;
  const ouvidas = trilhas
    .flatMap(({ textos, trancada }) => (trancada ? [] : textos))
    .filter(({ _ouvidaEm }) => _ouvidaEm);
  const saoDitas = quemDiz(filme, falas);
  const deixadas = [...agrupar(ouvidas, ({ _ouvidaEm }) => _ouvidaEm!)].flatMap(([arquivo, legendas]) => {
    const [clipes, palavras] = [clipesDoArquivo(filme, arquivo), falas.get(arquivo) ?? []];
    const traducoes = traducoesDe(trilhas, arquivo);
    const originais = trilhas.filter((trilha) => !traducoes.has(trilha));
    if (clipes.length && (!palavras.length || noutraLingua(originais, arquivo, palavras))) return [];
    const suas = new Set(originais.flatMap(({ textos }) => textos));
    return deixadasPor(
      clipes,
      legendas.filter((legenda) => suas.has(legenda)),
      saoDitas,
    );
  });
  return new Map(deixadas);
}

/** The lines that translate what is said. They are read along with captions, and don't stand for them. */
export function linhasDeTraducao({ trilhas }: Filme, falas: Falas): Set<Cartela> {
  return new Set(
    [...falas].flatMap(([arquivo, palavras]) => [
      ...linhasTraduzidas(trilhas, arquivo, palavras ?? []),
      ...[...traducoesDe(trilhas, arquivo)].flatMap(({ textos }) =>
        textos.filter(({ _ouvidaEm }) => _ouvidaEm === arquivo),
      ),
    ]),
  );
}

/**
 * All captions that a clip says are judged together: somebody may have moved a single one, and short words are also said by chance
 * where a caption has come to stand.
 *
 *     film      | um dois | três | quatro |          | um dois | quatro |
 *     captions  [UM][DOIS][ TRÊS ][QUATRO ]    ->    [UM][DOIS][ TRÊS  ][QUATRO ]
 */
function deixadasPor(
  clipes: readonly Clipe[],
  legendas: readonly Cartela[],
  saoDitas: (legendas: readonly Cartela[]) => boolean,
): [Cartela, Clipe | undefined][] {
  const ondeSeFala = criarOndeSeFala(clipes);
  const falas = legendas.map((cartela) => ({ cartela, fala: ondeSeFala(cartela) }));
  return [...agrupar(falas, ({ fala }) => fala?.clipe)].flatMap(([clipe, suas]) => {
    const noLugar = suas.filter(({ fala }) => fala && Math.abs(fala.atraso) < EMPURRADA);
    const seguem = noLugar.length >= suas.length / 2;
    // A cut takes a caption along with the film under it, and notes that it is said there, whatever it writes.
    if (seguem && saoDitas(noLugar.map(({ cartela }) => cartela))) return [];
    return suas.map(({ cartela }): [Cartela, Clipe | undefined] => [cartela, seguem ? undefined : clipe]);
  });
}

/** Whether captions write what is heard meanwhile. Where nothing is, or they don't tell, they may. */
function quemDiz(filme: Filme, falas: Falas): (legendas: readonly Cartela[]) => boolean {
  const ditas = ditasDe(filme, falas);
  const repete = quemRepete(ditas);
  return (legendas) => {
    const escritas = legendas
      .flatMap(ditasNoTempo)
      .flatMap(({ posta, ouvida, texto, ...quando }) =>
        posta ? [] : palavrasDe(ouvida ?? texto).map((palavra) => ({ ...quando, texto: palavra })),
      );
    if (!escritas.length) return true;
    const juntas = emVolta(escritas);
    return repete(escritas) || !ditas.some((dita) => emComum(dita, juntas) > 0);
  };
}
