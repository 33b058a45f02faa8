// Which track a card goes along with when the film under it changes: the one whose words it shows.

import { ehLegenda, inteira } from '../legendas.ts';
import { ENCOSTADO } from '../numeros.ts';
import { quemSoa } from '../ouvidos.ts';
import { porSegundo } from '../por-segundo.ts';
import { emComum, fimDoClipe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { legendadosEm } from './legendados.ts';
import { criarDizem, criarQuandoDiz, criarQuemDiz, sabeQuando } from './onde-se-fala.ts';
import type { NaHora } from './tempo.ts';
import { criarOndeTraduz } from './traduzidas.ts';

export { ehLegenda };

type Posto = Trecho & { trilha: Trilha; clipe: Clipe };

/** Seconds. A film and its separated sound, which say the same, are no further apart. */
const MESMO_MOMENTO = 0.1;

/** Over black, no clip. */
export type Dono = { trilha: Trilha; clipe?: Clipe } & NaHora;

/**
 * Answers for the project as it stands now. A caption belongs to the clip that says it, wherever either stands, and to none
 * if the film has its file and doesn't say it any more. One that doesn't know its second belongs to its file, if that
 * plays at that moment; a line of a translation, which tells of none, to one in which others were heard. Where it stands over
 * other words than it translates, it belongs to the clip that says these. Any other card belongs to the first film that is heard
 * there, or else to the first one that is seen. `falada` is the track that is being edited: for captions, a sound track comes
 * before silent pictures, and so does it where two pieces of a file say the same. A voice that `levaTitulos` comes before silent
 * pictures for all cards.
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

  const legendados = legendadosEm(projeto);
  const clipes = todos.map(({ clipe }) => clipe);
  const dizem = criarDizem(clipes);
  const [quemDiz, quandoDiz] = [criarQuemDiz(clipes, dizem), criarQuandoDiz(dizem)];
  const postoDe = new Map(todos.map((posto) => [posto.clipe, posto]));
  const tocados = new Set<unknown>(clipes.map(({ caminho }) => caminho));
  const ondeTraduz = criarOndeTraduz(clipes);

  return (cartela) => {
    const traduzida = ondeTraduz(cartela);
    if (traduzida === null) return undefined;
    if (traduzida) return { trilha: postoDe.get(traduzida.clipe)!.trilha, ...traduzida };
    if (tocados.has(cartela._ouvidaEm) && sabeQuando(cartela)) {
      const falas = quemDiz(cartela);
      const ouvidas = falas.filter(({ clipe }) => soa(clipe));
      const [primeira, ...outras] = ouvidas.length ? ouvidas : falas;
      if (!primeira) return undefined;
      const { atraso } = primeira;
      const perto = outras.filter((um) => Math.abs(um.atraso) - Math.abs(atraso) < MESMO_MOMENTO);
      const postos = [primeira, ...perto].map(({ clipe }) => postoDe.get(clipe)!);
      const { trilha, clipe } = perto.length ? maisProvavel(cartela, postos, falada)! : postos[0]!;
      return { trilha, clipe, atraso, ditas: quandoDiz(cartela, atraso) };
    }
    const meio = (cartela.inicio + cartela.fim) / 2;
    const toca = ({ inicio, fim }: Posto): boolean => inicio - ENCOSTADO <= meio && meio < fim;
    const ali = emTorno(meio, meio + ENCOSTADO).filter(toca);
    const sob = (posto: Posto): boolean => emComum(posto, cartela) > ENCOSTADO;
    const queSoam = ali.filter(({ clipe }) => soa(clipe));
    const ehFilme = ({ trilha }: Posto): boolean => trilha.tipo === 'video';
    const arquivo = cartela._ouvidaEm ?? arquivos.get(cartela.clipe);
    const traduz = !arquivo && ehLegenda(cartela);
    const doArquivo = ({ clipe: { caminho } }: Posto): boolean =>
      traduz ? legendados.has(caminho) : caminho === arquivo;
    const daFala =
      maisProvavel(cartela, queSoam.filter(doArquivo), falada) ??
      maisProvavel(cartela, ali.filter(doArquivo), falada) ??
      // Its middle may stand over a gap that a cut has left.
      maisProvavel(cartela, emTorno(cartela.inicio, cartela.fim).filter(sob).filter(doArquivo), falada);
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

/** Of several clips that may say a caption, such as a film and its separated sound. */
function maisProvavel(
  cartela: Cartela,
  postos: readonly Posto[],
  falada: Trilha | undefined,
): Posto | undefined {
  const { clipe: id } = cartela;
  const { inicio } = inteira(cartela);
  const sinais: ((posto: Posto) => boolean)[] = [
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
