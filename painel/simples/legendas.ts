// The captions of all that the film says.

import type { CartelaDeFala } from '../../comum/api.ts';
import {
  aoMesmoTempo,
  cartelasComEscritas,
  cartelasNosPedacos,
  ditasNoTempo,
  type Escritas,
  ehLegenda,
  emBloco,
  falasDe,
  formatoDasLegendas,
  legendasDaFala,
  lembradas,
  lidasCom,
  ondeSeFala,
  porPalavra,
  quaisSaem,
  type Saem,
} from '../../comum/cartelas.ts';
import { clipesDoArquivo, emSincronia } from '../../comum/clipes.ts';
import { ditasDe, emFrases, type Falas, falasDoFilme, quemRepete } from '../../comum/falas.ts';
import { quemSoa } from '../../comum/ouvidos.ts';
import { porSegundo } from '../../comum/por-segundo.ts';
import {
  type Cartela,
  type Clipe,
  contem,
  emComum,
  fimDoClipe,
  MENOR_TRECHO,
  meioDe,
  type Projeto,
  porInicio,
  type Trecho,
  trechoDoClipe,
} from '../../comum/projeto.ts';

import { type Deixadas, legendasDeixadas, linhasDeTraducao } from './deixadas.ts';

type Filme = Pick<Projeto, 'trilhas' | '_escritas'>;

/** Captions to be made, those in whose place they go, and the project's list of what is written, by which they are made. */
type Feitas = { novas: CartelaDeFala[]; saem: Saem; escritas: Escritas };

/**
 * For the clips that have none, and for those that the film has moved away from under theirs. What was heard in a sound that is
 * silent now makes room for them, too.
 */
export function legendasQueFaltam(filme: Filme, falas: Falas): Feitas {
  const deixadas = legendasDeixadas(filme, falas);
  const traducoes = deixadas.size ? linhasDeTraducao(filme, falas) : new Set<Cartela>();
  const noLugar = semEstas(filme, (cartela) => deixadas.has(cartela) || traducoes.has(cartela));
  const sozinhos = [...new Set([...deixadas.values()].flatMap((clipe) => clipe ?? []))];
  // What is left of other captions may reach over such a clip.
  const legendados = [...clipesLegendados(noLugar)].filter(
    (clipe) => !sozinhos.some((um) => um === clipe || emSincronia(um, clipe)),
  );
  const escritas = comAsDe(deixadas, filme, falas);
  const novas = legendasDoFilme({ ...filme, _escritas: escritas }, falas, {
    legendados: new Set(legendados),
    lidas: legendasQueSeOuvem(noLugar, falas),
  });
  const refeitos = new Set(
    sozinhos.filter((clipe) => novas.some((nova) => contem(trechoDoClipe(clipe), meioDe(nova)))),
  );
  const saem = [
    ...[...deixadas].flatMap(([cartela, clipe]) => (!clipe || refeitos.has(clipe) ? cartela : [])),
    ...legendasCaladas(noLugar, falas).filter((calada) => novas.some((nova) => aoMesmoTempo(nova, calada))),
  ];
  return { novas, saem: new Map(saem.map((cartela) => [cartela, []])), escritas };
}

/**
 * The `legendados` have captions and get no second set, nor does a voice that speaks while others are `lidas`: nobody can read both
 * in turn. Those may have been heard in a camera that is muted now.
 */
export function legendasDoFilme(
  filme: Filme,
  falas: Falas,
  {
    legendados = new Set(),
    lidas = [],
  }: { legendados?: ReadonlySet<Clipe>; lidas?: readonly Cartela[] } = {},
): CartelaDeFala[] {
  const leSeOutra = lidasCom(lidas);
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

/** The project's list, with what captions read that are about to go. What the film says no more tells nothing of its words. */
function comAsDe(deixadas: Deixadas, filme: Filme, falas: Falas): Escritas {
  const ditas = semEstas(filme, (cartela) => deixadas.has(cartela) && !deixadas.get(cartela));
  const arquivos = new Set([...deixadas.values()].flatMap((clipe) => clipe?.caminho ?? []));
  return [...arquivos].reduce((_escritas, arquivo) => {
    const fala = { clipes: clipesDoArquivo(filme, arquivo), palavras: falas.get(arquivo) ?? [] };
    return quaisSaem({ ...ditas, _escritas }, fala).escritas;
  }, lembradas(filme));
}

function semEstas(filme: Filme, saem: (cartela: Cartela) => boolean): Filme {
  const trilhas = filme.trilhas.map((trilha) => ({
    ...trilha,
    textos: trilha.textos.filter((cartela) => !saem(cartela)),
  }));
  return { ...filme, trilhas };
}

function legendasQueSeOuvem(filme: Filme, falas: Falas): Cartela[] {
  const tocados = new Set(filme.trilhas.flatMap(({ clipes }) => clipes.map(({ caminho }) => caminho)));
  const caladas = new Set(legendasCaladas(filme, falas));
  return filme.trilhas
    .flatMap(({ textos }) => textos)
    .filter((cartela) => tocados.has(cartela._ouvidaEm ?? '') && !caladas.has(cartela));
}

/** What was heard in a sound that is silent now, as a voice note with an old price, and that no other one says. */
function legendasCaladas(filme: Filme, falas: Falas): Cartela[] {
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
