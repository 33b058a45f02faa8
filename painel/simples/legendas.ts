// The captions of all that the film says.

import type { CartelaDeFala } from '../../comum/api.ts';
import { cartelasNosPedacos, ehLegenda, porPalavra } from '../../comum/cartelas.ts';
import { ENCOSTADO } from '../../comum/numeros.ts';
import { porSegundo } from '../../comum/por-segundo.ts';
import {
  type Clipe,
  emComum,
  fimDoClipe,
  type Projeto,
  porInicio,
  type Trecho,
} from '../../comum/projeto.ts';
import { type Falas, falasDoFilme } from './ouvidas.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/** With `soNovas`, clips that have captions get no second set. */
export function legendasDoFilme(filme: Filme, falas: Falas, { soNovas = false } = {}): CartelaDeFala[] {
  const legendados = soNovas ? clipesLegendados(filme) : new Set<Clipe>();
  return falasDoFilme(filme, falas).flatMap(({ caminho, pedacos, ditas }) => {
    const palavras = ditas.filter(({ clipe }) => !legendados.has(clipe)).map(({ palavra }) => palavra);
    const fimDoArquivo = pedacos[0]?._duracaoArquivo ?? Number.POSITIVE_INFINITY;
    const cartelas = cartelasNosPedacos(porPalavra(palavras, {}, fimDoArquivo), pedacos);
    return cartelas.map((cartela) => ({ ...cartela, _ouvidaEm: caminho }));
  });
}

/**
 * Those over which a caption stands that was heard in their file, or that came from elsewhere, as with an SRT. What stands
 * under a transition may be the neighbour's.
 */
function clipesLegendados({ trilhas }: Filme): Set<Clipe> {
  const em = porSegundo(trilhas.flatMap(({ textos }) => textos.filter(ehLegenda)));
  const legendado = (clipe: Clipe, sozinho: Trecho): boolean =>
    em(sozinho.inicio, sozinho.fim).some(
      (legenda) =>
        (legenda._ouvidaEm ?? clipe.caminho) === clipe.caminho && emComum(legenda, sozinho) > ENCOSTADO,
    );
  return new Set(
    trilhas.flatMap(({ clipes }) => {
      const emOrdem = clipes.toSorted(porInicio);
      return emOrdem.filter((clipe, i) => {
        const [antes, depois] = [emOrdem[i - 1], emOrdem[i + 1]];
        return legendado(clipe, {
          inicio: Math.max(clipe.inicio, antes ? fimDoClipe(antes) : 0),
          fim: Math.min(fimDoClipe(clipe), depois?.inicio ?? Number.POSITIVE_INFINITY),
        });
      });
    }),
  );
}
