// The captions of all that the film says.

import type { CartelaDeFala } from '../../comum/api.ts';
import {
  aoMesmoTempo,
  cartelasComEscritas,
  cartelasNosPedacos,
  criarDizem,
  criarOndeSeFala,
  ditasNoTempo,
  type Escritas,
  ehLegenda,
  emBloco,
  falasDe,
  formatoDasLegendas,
  legendasDaFala,
  lembradas,
  lidasCom,
  porPalavra,
  type Saem,
  segundosDe,
  soEscrita,
} from '../../comum/cartelas.ts';
import {
  arquivosOuvidos,
  clipesOuvidos,
  type Dita,
  ditasDe,
  emFrases,
  type Falas,
  falasDoFilme,
  quemRepete,
} from '../../comum/falas.ts';
import { quemSoa } from '../../comum/ouvidos.ts';
import { porSegundo } from '../../comum/por-segundo.ts';
import {
  type Cartela,
  type Clipe,
  contem,
  emComum,
  emVolta,
  fimDoClipe,
  fimNoArquivo,
  MENOR_TRECHO,
  meioDe,
  type Projeto,
  porInicio,
  type Trecho,
} from '../../comum/projeto.ts';

import { legendasPerdidas, linhasDeTraducao } from './perdidas.ts';

type Filme = Pick<Projeto, 'trilhas' | '_escritas'>;

/** Captions to be made, those in whose place they go, and the project's list of what is written, by which they are made. */
type Feitas = { novas: CartelaDeFala[]; saem: Saem; escritas: Escritas };

/**
 * For what is said without any, once those that the film has left behind are back over their words. What was heard in a sound that is
 * silent now makes room for them, too.
 */
export function legendasQueFaltam(filme: Filme, falas: Falas): Feitas {
  const perdidas = legendasPerdidas(filme, falas);
  const traducoes = perdidas.size ? linhasDeTraducao(filme, falas) : new Set<Cartela>();
  const noLugar = semEstas(filme, (cartela) => perdidas.has(cartela) || traducoes.has(cartela));
  const escritas = lembradas(filme);
  const novas = legendasDoFilme({ ...filme, _escritas: escritas }, falas, {
    legendada: criarLegendada(noLugar),
    lidas: legendasQueSeOuvem(noLugar, falas),
  });
  const caladas = legendasCaladas(noLugar, falas).filter((calada) =>
    novas.some((nova) => aoMesmoTempo(nova, calada)),
  );
  return { novas, saem: new Map([...perdidas, ...caladas].map((cartela) => [cartela, []])), escritas };
}

/**
 * What is `legendada` has captions and gets no second set, nor does a voice that speaks while others are `lidas`: nobody can read both
 * in turn. Those may have been heard in a camera that is muted now.
 */
export function legendasDoFilme(
  filme: Filme,
  falas: Falas,
  {
    legendada = () => false,
    lidas = [],
  }: { legendada?: (dita: Dita) => boolean; lidas?: readonly Cartela[] } = {},
): CartelaDeFala[] {
  const leSeOutra = lidasCom(lidas);
  const { modo, palavras: quantas } = formatoDasLegendas(legendasDaFala(filme)) ?? {};
  const montar = modo === 'bloco' ? emBloco : porPalavra;
  return falasDoFilme(filme, falas).flatMap(({ caminho, pedacos, ditas }) => {
    const semLegenda = emFrases(ditas.filter((dita) => !legendada(dita)));
    const palavras = semLegenda
      .filter((frase) => !leSeOutra(frase.ditas))
      .flatMap((frase) => frase.ditas.map(({ palavra }) => palavra));
    const fimDoArquivo = pedacos[0]?._duracaoArquivo ?? Number.POSITIVE_INFINITY;
    const ouvidas = montar(palavras, { palavras: quantas }, fimDoArquivo);
    const cartelas = cartelasNosPedacos(cartelasComEscritas(ouvidas, filme._escritas?.[caminho]), pedacos);
    return cartelas.map((cartela) => ({ ...cartela, _ouvidaEm: caminho }));
  });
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
  const ouvidos = new Set(arquivosOuvidos(filme));
  // A camera that is silent as a whole has its microphone beside it, which says the same.
  const calados = trilhas.flatMap(({ tipo, clipes }) =>
    clipes.filter((clipe) => !soa(clipe) && (tipo === 'audio' || ouvidos.has(clipe.caminho))),
  );
  const ondeSeFala = criarOndeSeFala(calados);
  const eDita = quemRepete(ditasDe(filme, falas));
  return trilhas
    .flatMap(({ textos, trancada }) => (trancada ? [] : textos))
    .filter((cartela) => cartela._ouvidaEm && ondeSeFala(cartela) && !eDita(ditasNoTempo(cartela)));
}

/**
 * Whether there are captions for what a word's clip says. Before the first one and behind the last, the studio may have drawn the clip
 * out over words that it didn't play when it got them.
 */
function criarLegendada(filme: Filme): (dita: Dita) => boolean {
  const ateOnde = ateOndeVao(filme);
  const legendados = clipesSobLegendas(filme);
  return ({ clipe, palavra }) => {
    const trecho = ateOnde.get(clipe);
    const dita = { inicio: palavra.de, fim: palavra.ate };
    const inteira = clipe.entrada <= dita.inicio && dita.fim <= fimNoArquivo(clipe);
    return trecho ? !inteira || contem(trecho, meioDe(dita)) : legendados.has(clipe);
  };
}

/** From the first to the last word of each clip that captions of its file write, in seconds of that. */
function ateOndeVao(filme: Filme): Map<Clipe, Trecho> {
  const vao = new Map<Clipe, Trecho>();
  const dizem = criarDizem(clipesOuvidos(filme).map(({ clipe }) => clipe));
  for (const { textos } of filme.trilhas)
    for (const legenda of textos)
      for (const dita of segundosDe(legenda)) {
        const [fala] = dizem(legenda._ouvidaEm, dita);
        if (!fala) continue;
        const { clipe } = fala;
        const noArquivo = { inicio: dita.aos, fim: dita.aos + (dita.fim - dita.inicio) * clipe.velocidade };
        vao.set(clipe, emVolta([vao.get(clipe) ?? noArquivo, noArquivo]));
      }
  return vao;
}

/**
 * Those under a caption that doesn't know when it was heard, as with an SRT. A text that nobody says is none. What stands under a
 * transition may be the neighbour's.
 */
function clipesSobLegendas({ trilhas }: Filme): Set<Clipe> {
  const legendas = trilhas.flatMap(({ textos }) => textos.filter(ehLegenda));
  const em = porSegundo(
    legendas
      .filter((legenda) => !segundosDe(legenda).length && !soEscrita(legenda))
      .flatMap((legenda) =>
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
