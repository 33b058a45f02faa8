// The captions of all that the film says.

import type { CartelaDeFala } from '../../comum/api.ts';
import {
  cartelasComEscritas,
  cartelasNosPedacos,
  ditasNoTempo,
  ehLegenda,
  emBloco,
  falasDe,
  formatoDasLegendas,
  legendasDaFala,
  lidasCom,
  ondeSeFala,
  porPalavra,
} from '../../comum/cartelas.ts';
import { ditasDe, emFrases, type Falas, falasDoFilme, quemRepete } from '../../comum/falas.ts';
import { quemSoa } from '../../comum/ouvidos.ts';
import { porSegundo } from '../../comum/por-segundo.ts';
import {
  type Cartela,
  type Clipe,
  emComum,
  fimDoClipe,
  MENOR_TRECHO,
  type Projeto,
  porInicio,
  type Trecho,
} from '../../comum/projeto.ts';

type Filme = Pick<Projeto, 'trilhas' | '_escritas'>;

/**
 * With `soNovas`, clips that have captions get no second set, nor does a voice that speaks while another one's are read: nobody
 * can read both in turn. Those may have been heard in a camera that is muted now.
 */
export function legendasDoFilme(filme: Filme, falas: Falas, { soNovas = false } = {}): CartelaDeFala[] {
  const legendados = soNovas ? clipesLegendados(filme) : new Set<Clipe>();
  const leSeOutra = lidasCom(soNovas ? legendasQueSeOuvem(filme, falas) : []);
  const { modo, palavras: quantas } = formatoDasLegendas(legendasDaFala(filme)) ?? {};
  const montar = modo === 'bloco' ? emBloco : porPalavra;
  return falasDoFilme(filme, falas).flatMap(({ caminho, pedacos, ditas }) => {
    const semLegenda = emFrases(ditas.filter(({ clipe }) => !legendados.has(clipe)));
    const palavras = semLegenda
      .filter((frase) => !leSeOutra(frase.ditas))
      .flatMap((frase) => frase.ditas.map(({ palavra }) => palavra));
    const fimDoArquivo = pedacos[0]?._duracaoArquivo ?? Number.POSITIVE_INFINITY;
    const ouvidas = montar(palavras, { palavras: quantas }, fimDoArquivo);
    const cartelas = cartelasNosPedacos(cartelasComEscritas(ouvidas, filme._escritas?.[caminho]), pedacos);
    return cartelas.map((cartela) => ({ ...cartela, _ouvidaEm: caminho }));
  });
}

function legendasQueSeOuvem(filme: Filme, falas: Falas): Cartela[] {
  const tocados = new Set(filme.trilhas.flatMap(({ clipes }) => clipes.map(({ caminho }) => caminho)));
  const caladas = new Set(legendasCaladas(filme, falas));
  return filme.trilhas
    .flatMap(({ textos }) => textos)
    .filter((cartela) => tocados.has(cartela._ouvidaEm ?? '') && !caladas.has(cartela));
}

/**
 * What was heard in a sound that is silent now, as a voice note with an old price, and that no other one says. New captions
 * may take their place.
 */
export function legendasCaladas(filme: Filme, falas: Falas): Cartela[] {
  const { trilhas } = filme;
  const soa = quemSoa(trilhas);
  const calados = trilhas.flatMap(({ tipo, clipes }) =>
    tipo === 'audio' ? clipes.filter((clipe) => !soa(clipe)) : [],
  );
  const eDita = quemRepete(ditasDe(filme, falas));
  return trilhas
    .flatMap(({ textos, trancada }) => (trancada ? [] : textos))
    .filter((cartela) => {
      const seus = calados.filter(({ caminho }) => caminho === cartela._ouvidaEm);
      return ondeSeFala(cartela, seus) && !eDita(ditasNoTempo(cartela));
    });
}

/**
 * Those over which a caption says something that was heard in their file, or that came from elsewhere, as with an SRT. What
 * stands under a transition may be the neighbour's.
 */
function clipesLegendados({ trilhas }: Filme): Set<Clipe> {
  const legendas = trilhas.flatMap(({ textos }) => textos.filter(ehLegenda));
  const em = porSegundo(
    legendas.flatMap((legenda) =>
      falasDe(legenda).map(({ inicio, fim }) => ({ inicio, fim, arquivo: legenda._ouvidaEm })),
    ),
  );
  const legendado = ({ caminho }: Clipe, sozinho: Trecho): boolean =>
    em(sozinho.inicio, sozinho.fim).some(
      (fala) => (fala.arquivo ?? caminho) === caminho && emComum(fala, sozinho) > MENOR_TRECHO,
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
