// Which track a card goes along with when the film under it changes: the one whose words it shows.

import { clipesDoArquivo, segundoDoArquivo, tempoNaTimeline } from '../clipes.ts';
import { ehLegenda, inteira } from '../legendas.ts';
import { arredondar, ENCOSTADO } from '../numeros.ts';
import { quemSoa } from '../ouvidos.ts';
import { porSegundo } from '../por-segundo.ts';
import { emComum, fimDoClipe, meioDe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { ditasNoTempo } from './ditas.ts';

export { ehLegenda };

type Posto = Trecho & { trilha: Trilha; clipe: Clipe };

/** Over black, no clip. */
export type Dono = { trilha: Trilha; clipe?: Clipe };

/** Seconds. A film and its separated sound, which say the same, are no further apart, nor is a caption from its words. */
const MESMO_MOMENTO = 0.1;

/**
 * Answers for the project as it stands now. A caption belongs to the file that it was heard in, wherever a piece
 * of it plays at that moment. Any other card belongs to the first film that is heard there, or else to the first
 * one that is seen. `falada` is the track that is being edited: for captions, a sound track comes before silent
 * pictures, and where two pieces of a file are heard at once, an old one that doesn't tell its second belongs to it.
 * A voice that `levaTitulos` comes before silent pictures for all cards.
 */
export function criarDonoDeCartela(
  projeto: Pick<Projeto, 'trilhas'>,
  falada?: Trilha,
  levaTitulos: (voz: Clipe) => boolean = () => false,
): (cartela: Cartela) => Dono | undefined {
  const { trilhas } = projeto;
  const postos = (tipo: Trilha['tipo']): Posto[] =>
    trilhas
      .filter((trilha) => trilha.tipo === tipo)
      .flatMap((trilha) =>
        trilha.clipes.map((clipe) => ({ trilha, clipe, inicio: clipe.inicio, fim: fimDoClipe(clipe) })),
      );
  const filmes = postos('video');
  const todos = [...filmes, ...postos('audio')];
  const soa = quemSoa(trilhas);
  const emTorno = porSegundo(todos);
  const arquivos = new Map<unknown, string>(
    todos.flatMap(({ clipe: { id, caminho } }) => (id ? [[id, caminho] as const] : [])),
  );

  return (cartela) => {
    const meio = (cartela.inicio + cartela.fim) / 2;
    const toca = ({ inicio, fim }: Posto): boolean => inicio - ENCOSTADO <= meio && meio < fim;
    const ali = emTorno(meio, meio + ENCOSTADO).filter(toca);
    const sob = (posto: Posto): boolean => emComum(posto, cartela) > ENCOSTADO;
    const queSoam = ali.filter(({ clipe }) => soa(clipe));
    const ehFilme = ({ trilha }: Posto): boolean => trilha.tipo === 'video';
    const arquivo = cartela._ouvidaEm ?? arquivos.get(cartela.clipe);
    const doArquivo = ({ clipe }: Posto): boolean => clipe.caminho === arquivo;
    const daFala =
      ondeFoiOuvida(cartela, queSoam.filter(doArquivo), falada) ??
      ondeFoiOuvida(cartela, ali.filter(doArquivo), falada) ??
      // Its middle may stand over a gap that a cut has left.
      ondeFoiOuvida(cartela, emTorno(cartela.inicio, cartela.fim).filter(sob).filter(doArquivo), falada);
    if (daFala) return daFala;

    const voz = queSoam.find(({ trilha, clipe }) => trilha === falada || clipe.grupo);
    const vemAntes = voz && (ehLegenda(cartela) || levaTitulos(voz.clipe));
    const dono = queSoam.find(ehFilme) ?? (vemAntes ? voz : undefined) ?? ali.find(ehFilme) ?? voz;
    // Over black, a card keeps its distance to the film around it.
    const trilha = dono?.trilha ?? filmes[0]?.trilha ?? falada;
    // Under a transition, it counts as the next clip's.
    return trilha && (ali.findLast((posto) => posto.trilha === trilha) ?? { trilha });
  };
}

/**
 * Which of these clips says the caption now, and by how many seconds that stands behind it: in the studio, a trim moves the
 * film under its captions. Of several that say some of its words, the nearest counts. Undefined when none does.
 */
export function ondeSeFala(
  cartela: Cartela,
  clipes: readonly Clipe[],
): { clipe: Clipe; atraso: number } | undefined {
  const { _ouvidaAos, _aparada } = cartela;
  const { inicio } = inteira(cartela);
  const ditas = ditasNoTempo(cartela);
  const meios = ditas.length ? ditas.map(meioDe) : [meioDe(cartela)];
  const desvioEm = (clipe: Clipe): number => {
    const sabe = _ouvidaAos !== undefined && !_aparada && !clipe.reverso;
    const desvio = sabe ? inicio - tempoNaTimeline(clipe, _ouvidaAos) : 0;
    return Math.abs(desvio) < MESMO_MOMENTO ? 0 : desvio;
  };
  // A cut may have left its beginning with another clip than its words.
  const comeca = clipes.some(
    (clipe) => clipe.inicio <= inicio && inicio < fimDoClipe(clipe) && !desvioEm(clipe),
  );
  const falas = clipes.flatMap((clipe) => {
    const atraso = comeca ? 0 : desvioEm(clipe);
    const toca = meios.some((t) => clipe.inicio <= t - atraso && t - atraso < fimDoClipe(clipe));
    return toca ? { clipe, atraso } : [];
  });
  return falas.sort((a, b) => Math.abs(a.atraso) - Math.abs(b.atraso))[0];
}

/** The same for many captions. Most stand over the clip that says them. */
export function criarOndeSeFala(
  clipes: readonly Clipe[],
): (cartela: Cartela) => ReturnType<typeof ondeSeFala> {
  const em = porSegundo(clipes.map((clipe) => ({ ...trechoDoClipe(clipe), clipe })));
  return (cartela) => {
    const sob = ondeSeFala(
      cartela,
      em(cartela.inicio, cartela.fim).map(({ clipe }) => clipe),
    );
    return sob?.atraso === 0 ? sob : ondeSeFala(cartela, clipes);
  };
}

/** The second of its file that a caption says at this moment of the timeline, if it was heard in any clip. */
export function segundoDitoEm(
  projeto: Pick<Projeto, 'trilhas'>,
  cartela: Cartela,
  t: number,
): number | undefined {
  const fala = ondeSeFala(cartela, clipesDoArquivo(projeto, cartela._ouvidaEm));
  return fala && arredondar(segundoDoArquivo(fala.clipe, t - fala.atraso), 2);
}

/** The second part of a caption that was divided doesn't know its second any more. `toda` is the whole caption. */
export function comSegundo(projeto: Pick<Projeto, 'trilhas'>, parte: Cartela, toda = parte): Cartela {
  const _ouvidaAos = parte._ouvidaAos ?? segundoDitoEm(projeto, toda, parte.inicio);
  return _ouvidaAos === undefined ? parte : { ...parte, _ouvidaAos };
}

/** Of several clips of its file under a caption, the one that plays what it says; if nothing tells, the likeliest. */
function ondeFoiOuvida(
  cartela: Cartela,
  postos: readonly Posto[],
  falada: Trilha | undefined,
): Posto | undefined {
  const { clipe: id, _ouvidaAos } = cartela;
  const { inicio } = inteira(cartela);
  const desvio = ({ clipe }: Posto): number =>
    _ouvidaAos === undefined ? 0 : Math.abs(tempoNaTimeline(clipe, _ouvidaAos) - inicio);
  const menor = Math.min(...postos.map(desvio));
  const sinais: ((posto: Posto) => boolean)[] = [
    (posto) => desvio(posto) - menor < MESMO_MOMENTO,
    ({ clipe }) => Boolean(id) && clipe.id === id,
    ({ trilha }) => trilha.tipo === 'video',
    ({ trilha }) => trilha === falada,
    ({ clipe }) => clipe.inicio <= inicio,
  ];
  const restam = sinais.reduce((candidatos, sinal) => {
    const bons = candidatos.filter(sinal);
    return bons.length ? bons : candidatos;
  }, postos);
  return restam.at(-1);
}
