// The captions of all that the film says.

import type { CartelaDeFala } from '../../comum/api.ts';
import { cartelasNosPedacos, criarDonoDeCartela, ehLegenda, porPalavra } from '../../comum/cartelas.ts';
import type { Clipe, Projeto } from '../../comum/projeto.ts';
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

function clipesLegendados(filme: Filme): Set<Clipe> {
  const donoDe = criarDonoDeCartela(filme);
  const legendas = filme.trilhas.flatMap(({ textos }) => textos.filter(ehLegenda));
  return new Set(legendas.flatMap((legenda) => donoDe(legenda)?.clipe ?? []));
}
