// Captions that say something else than what is heard where they stand, and that nothing tells where to go.

import { agrupar } from '../../comum/agrupar.ts';
import {
  criarOndeSeFala,
  ditasNoTempo,
  linhasTraduzidas,
  noutraLingua,
  traducoesDe,
} from '../../comum/cartelas.ts';
import { clipesDoArquivo } from '../../comum/clipes.ts';
import { ditasDe, type Falas, quemRepete } from '../../comum/falas.ts';
import { quemSoa } from '../../comum/ouvidos.ts';
import { palavrasDe } from '../../comum/palavras.ts';
import { type Cartela, type Clipe, emComum, emVolta, type Projeto } from '../../comum/projeto.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/**
 * Those of a take that has left the film, and those that earlier versions have taken along with other words, since the studio had moved
 * the film under them. Not translations, nor the captions of a talk that is silent now: nobody could make them anew.
 */
export function legendasPerdidas(filme: Filme, falas: Falas): Set<Cartela> {
  const { trilhas } = filme;
  const ouvidas = trilhas
    .flatMap(({ textos, trancada }) => (trancada ? [] : textos))
    .filter(({ _ouvidaEm }) => _ouvidaEm);
  const [saoDitas, soa] = [criarSaoDitas(filme, falas), quemSoa(trilhas)];
  const perdidas = [...agrupar(ouvidas, ({ _ouvidaEm }) => _ouvidaEm!)].flatMap(([arquivo, legendas]) => {
    const [clipes, palavras] = [clipesDoArquivo(filme, arquivo), falas.get(arquivo) ?? []];
    const traducoes = traducoesDe(trilhas, arquivo);
    const originais = trilhas.filter((trilha) => !traducoes.has(trilha));
    if (clipes.length && (!palavras.length || noutraLingua(originais, arquivo, palavras))) return [];
    const suas = new Set(originais.flatMap(({ textos }) => textos));
    return perdidasDe(
      clipes,
      legendas.filter((legenda) => suas.has(legenda)),
      (clipe, escritas) => !soa(clipe) || saoDitas(escritas),
    );
  });
  return new Set(perdidas);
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

/** All captions that a clip says are judged together: short words are also said by chance where a caption has come to stand. */
function perdidasDe(
  clipes: readonly Clipe[],
  legendas: readonly Cartela[],
  ficam: (clipe: Clipe, legendas: readonly Cartela[]) => boolean,
): Cartela[] {
  const ondeSeFala = criarOndeSeFala(clipes);
  const falas = legendas.map((cartela) => ({ cartela, fala: ondeSeFala(cartela) }));
  return [...agrupar(falas, ({ fala }) => fala?.clipe)].flatMap(([clipe, suas]) => {
    // One that a hand has moved stands over other words.
    const noLugar = suas.flatMap(({ cartela, fala }) => (fala?.atraso === 0 ? cartela : []));
    return clipe && ficam(clipe, noLugar) ? [] : suas.map(({ cartela }) => cartela);
  });
}

/** Whether captions write what is heard meanwhile. Where nothing is, or they don't tell, they may. */
function criarSaoDitas(filme: Filme, falas: Falas): (legendas: readonly Cartela[]) => boolean {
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
