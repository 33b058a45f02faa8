// Which captions the film and its clips have, whoever made them.

import { criarDonoDeCartela, ehLegenda, falasDe, semTraducao } from '../../../comum/cartelas.ts';
import { type ClipeNaTrilha, vinculadosA } from '../../../comum/clipes.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { type Cartela, type Clipe, emComum, type Projeto, trechoDoClipe } from '../../../comum/projeto.ts';
import { trilhasDeTexto } from '../../projeto.ts';

/** Tells whether any caption writes what a clip says. The last one of the clip before may stay on over it. */
export function quemTemLegenda(projeto: Projeto): (clipe: Clipe) => boolean {
  const falas = todasAsLegendas(projeto).flatMap(falasDe);
  return (clipe) => falas.some((fala) => arredondar(emComum(fala, trechoDoClipe(clipe)), 3) > 0);
}

export function legendasDoFilme(projeto: Projeto): readonly Cartela[] {
  return semTraducao(todasAsLegendas(projeto));
}

/** What was heard in their own files, or else in those linked to them. */
export function legendasDosClipes(projeto: Projeto, alvos: readonly ClipeNaTrilha[]): Cartela[] {
  const donoDe = criarDonoDeCartela(projeto, alvos[0]?.trilha);
  const legendas = todasAsLegendas(projeto);
  const donos = new Map(legendas.map((legenda) => [legenda, donoDe(legenda)?.clipe]));
  const todas = alvos.flatMap(({ clipe }) => {
    const seus = new Set([clipe, ...vinculadosA(projeto, [clipe]).map((junto) => junto.clipe)]);
    return semTraducao(legendas.filter((legenda) => seus.has(donos.get(legenda)!)));
  });
  const arquivos = new Set(alvos.map(({ clipe }) => clipe.caminho));
  const temProprias = todas.some(({ _ouvidaEm = '' }) => arquivos.has(_ouvidaEm));
  return temProprias ? todas.filter(({ _ouvidaEm }) => !_ouvidaEm || arquivos.has(_ouvidaEm)) : todas;
}

function todasAsLegendas(projeto: Projeto): Cartela[] {
  return trilhasDeTexto(projeto).flatMap(({ textos }) => textos.filter(ehLegenda));
}
