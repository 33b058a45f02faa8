// What is one sound, and what it is to the film, as far as its length tells. Whether a long one is a song, `vozOuCancao` knows.

import { agrupar } from '../../agrupar.ts';
import { legendadosEm } from '../../cartelas/legendados.ts';
import { FRESTA, MENOR_MUSICA } from '../../limites.ts';
import { tempoParado } from '../../projeto/duracao.ts';
import { porInicio } from '../../projeto/normalizar.ts';
import { emComum, fimDoClipe, type Trecho } from '../../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../../projeto/tipos.ts';
import { vozOuCancao } from '../../voz-ou-cancao.ts';
import { PONTA, QUASE } from '../folgas.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/** What a sound is, if no shot plays its file. A 'longo' is a song, or a narration without captions; a 'fundo' is music under who speaks. */
export type Som = 'voz' | 'efeito' | 'longo' | 'fundo';

/** A picture or a sound with all its pieces, and with what is linked to it. */
export type Inteiro = Trecho & {
  trilha: Trilha;
  clipes: readonly [Clipe, ...Clipe[]];
  som?: Som | undefined;
  /** Somebody is known to speak in it. */
  legendada: boolean;
};

/** Seconds. What is shorter is an effect. */
const MENOR_VOZ = 1.5;

/** How many times as long as a voice a sound is over which that was dropped. */
const BEM_MAIS_LONGO = 2;

/** What the program has made knows what it is. Edits of the film go by the length of any other sound, and by its captions. */
export function especiePorDuracao(
  clipe: Pick<Clipe, '_feito' | '_simplesMusica'>,
  segundos: number,
  legendado = false,
): Som {
  const certo = vozOuCancao(clipe);
  if (certo) return certo === 'voz' ? 'voz' : 'fundo';
  if (!legendado && segundos < MENOR_VOZ - QUASE) return 'efeito';
  return legendado || segundos < MENOR_MUSICA ? 'voz' : 'longo';
}

/** The files of which the film shows something: what is heard of them belongs to it, also without a picture. */
export function filmados({ trilhas }: Filme): ReadonlySet<string> {
  return new Set(
    trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes.map(({ caminho }) => caminho) : [])),
  );
}

/** `soltos` are the clips of each track that are asked for, and `temLugar` those that only touch the one before since an edit. */
export function inteirosDe(
  projeto: Filme,
  soltos: readonly (readonly [Trilha, readonly Clipe[]])[],
  temLugar: (clipe: Clipe) => unknown,
): Inteiro[] {
  const doFilme = filmados(projeto);
  const inteiros = soltos.flatMap(([trilha, clipes]) => {
    const unico = (clipe: Clipe): boolean =>
      trilha.tipo === 'audio' ? doFilme.has(clipe.caminho) : !tempoParado(clipe);
    return juntarPedacos(clipes, (clipe) => unico(clipe) || Boolean(temLugar(clipe))).map(
      (partes): Inteiro => ({
        trilha,
        clipes: partes,
        legendada: false,
        inicio: partes[0].inicio,
        fim: fimDoClipe(partes.at(-1)!),
      }),
    );
  });
  return comEspecies(projeto, doFilme, juntarLigados(inteiros));
}

/** The songs under the sentences of this track: they go along with the film as on a track of their own. */
export function fundosDe(projeto: Filme, trilha: Trilha): ReadonlySet<Clipe> {
  const inteiros = trilha.tipo === 'audio' ? inteirosDe(projeto, [[trilha, trilha.clipes]], () => false) : [];
  return new Set(inteiros.flatMap(({ som, clipes }) => (som === 'fundo' ? clipes : [])));
}

/** The sounds that lie under more than a sentence: songs, and long narrations without captions. */
export function sonsLongosDe(projeto: Filme): ReadonlySet<Clipe> {
  const longos = sonsDe(projeto).filter(
    (um) =>
      um.som === 'longo' ||
      um.som === 'fundo' ||
      // Of one that was cut to a short film, its file tells.
      (um.som === 'voz' && um.fim - um.inicio < MENOR_MUSICA && vemDeUmLongo(um)),
  );
  return new Set(longos.flatMap(({ clipes }) => clipes));
}

/** What lies on the sound tracks. */
export function sonsDe(projeto: Filme): Inteiro[] {
  const deSom = projeto.trilhas.filter(({ tipo }) => tipo === 'audio');
  return inteirosDe(
    projeto,
    deSom.map((trilha) => [trilha, trilha.clipes]),
    () => false,
  );
}

/** In order of start. What somebody's blade or a cut has left of one sound, or of one photo, touches. */
function juntarPedacos(clipes: readonly Clipe[], comeca: (clipe: Clipe) => boolean): [Clipe, ...Clipe[]][] {
  const todos: [Clipe, ...Clipe[]][] = [];
  for (const clipe of clipes.toSorted(porInicio)) {
    const inteiro = comeca(clipe) ? undefined : todos.findLast((pedacos) => segue(pedacos.at(-1)!, clipe));
    if (inteiro) inteiro.push(clipe);
    else todos.push([clipe]);
  }
  return todos;
}

function segue(antes: Clipe, { caminho, inicio }: Clipe): boolean {
  return antes.caminho === caminho && antes.inicio < inicio && inicio < fimDoClipe(antes) + FRESTA;
}

/** A picture over the film and its separated sound are one thing. */
function juntarLigados(coisas: readonly Inteiro[]): Inteiro[] {
  const porGrupo = agrupar(coisas, ({ clipes: [{ grupo }] }) => grupo);
  return coisas.flatMap((coisa) => {
    const { grupo } = coisa.clipes[0];
    if (!grupo) return [coisa];
    const juntas = porGrupo.get(grupo)!;
    const principal = juntas.find(({ trilha }) => trilha.tipo === 'video') ?? juntas[0]!;
    if (coisa !== principal) return [];
    const [primeiro, ...partes] = [principal, ...juntas.filter((uma) => uma !== principal)].flatMap(
      (uma) => uma.clipes,
    );
    return [{ ...principal, clipes: [primeiro!, ...partes] }];
  });
}

/** Beside a voice, without a pause, somebody speaks on, however long or short. */
function comEspecies(
  { trilhas }: Filme,
  doFilme: ReadonlySet<string>,
  coisas: readonly Inteiro[],
): Inteiro[] {
  const ouvidas = legendadosEm({ trilhas });
  const conhecidas = coisas.map((coisa): Inteiro => {
    const { trilha, clipes, inicio, fim } = coisa;
    const [primeiro] = clipes;
    const { caminho, grupo } = primeiro;
    if (trilha.tipo !== 'audio' || grupo || doFilme.has(caminho)) return coisa;
    const legendada = ouvidas.has(caminho);
    return { ...coisa, som: especiePorDuracao(primeiro, fim - inicio, legendada), legendada };
  });
  const porTrilha = agrupar(conhecidas, ({ trilha }) => trilha);
  const fundos = new Set([...porTrilha.values()].flatMap(sobVozes));
  return conhecidas.map((coisa) => {
    if (fundos.has(coisa)) return { ...coisa, som: 'fundo' };
    if (!coisa.som || coisa.som === 'voz' || coisa.som === 'fundo') return coisa;
    const sons = porTrilha.get(coisa.trilha)!;
    const i = sons.indexOf(coisa);
    const vozes = [sons[i - 1], sons[i + 1]].filter((uma) => uma?.som === 'voz');
    const entreDuas = vozes.length === 2 && vozes[0]!.clipes[0].caminho !== vozes[1]!.clipes[0].caminho;
    const encosta = vozes.some((uma) => emComum(uma!, coisa) > -FRESTA);
    return (coisa.som === 'longo' ? encosta : entreDuas) ? { ...coisa, som: 'voz' } : coisa;
  });
}

/**
 * Sentences that are dropped on their photos share a track with the song that lay there before, which may end with the film:
 *
 *     photos    | a   | b   | c   |
 *     sounds    |      song          |
 *               | um  | dois| tres|
 */
function sobVozes(sons: readonly Inteiro[]): Inteiro[] {
  const dura = ({ inicio, fim }: Trecho): number => fim - inicio;
  let ultimo: Inteiro | undefined;
  const emOrdem = sons.filter(({ som }) => som).sort((a, b) => porInicio(a, b) || dura(b) - dura(a));
  return emOrdem.flatMap((um) => {
    const sob = ultimo;
    if (!sob || um.fim > sob.fim) ultimo = um;
    const porCima =
      um.som === 'voz' && sob && um.fim < sob.fim + PONTA && dura(sob) > BEM_MAIS_LONGO * dura(um);
    return porCima && vemDeUmLongo(sob) ? sob : [];
  });
}

/** The film may play a part of it alone. */
function vemDeUmLongo({ clipes: [primeiro], inicio, fim, legendada }: Inteiro): boolean {
  return especiePorDuracao(primeiro, primeiro._duracaoArquivo ?? fim - inicio, legendada) === 'longo';
}
