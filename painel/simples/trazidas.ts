// Finds the music that the person has laid under the film by hand, such as a song that was dropped on the window with the
// shots. "Fazer tudo" treats it as what "Música" lays, and there a new song takes its place.

import { agrupar } from '../../comum/agrupar.ts';
import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { especieDoSom, filmados } from '../../comum/cortes.ts';
import { clipesOuvidos, ditasDe, type Falas } from '../../comum/falas.ts';
import { MENOR_MUSICA } from '../../comum/limites.ts';
import { numero } from '../../comum/numeros.ts';
import { ehNeutra } from '../../comum/ouvidos.ts';
import {
  duracaoNaTimeline,
  emComum,
  fimDaImagem,
  fimNoArquivo,
  type Projeto,
  type Trecho,
  trechoDoClipe,
} from '../../comum/projeto.ts';
import { vozOuCancao } from '../../comum/voz-ou-cancao.ts';
import type { Sabido } from './perguntas.ts';
import { vozDoFilme } from './voz.ts';

type Filme = Pick<Projeto, 'trilhas'>;
/** All clips of one file. */
type Som = [ClipeNaTrilha, ...ClipeNaTrilha[]];
type Ouvidos = Pick<Sabido, 'falas'> & Partial<Pick<Sabido, 'ondas' | 'comSom'>>;
type Medidos = Ouvidos & Pick<Sabido, 'volumes'>;

/** A song that was cut to a film shorter than itself plays through at least this part of it. */
const PARTE_DO_FILME = 0.75;
/** dB. What is so much quieter than the voice is the sound of a room. */
const SALA = 20;
/** Seconds. Whoever speaks pauses more often than that, and hardly any song does. */
const FOLEGO = 15;

/** What "Fazer tudo" may set: somebody speaks over it, and nobody has set how loud it is. */
export function musicasTrazidas(filme: Filme, sabido: Medidos): ClipeNaTrilha[] {
  const musicas = cancoesTrazidas(filme, sabido).filter(comoVeio);
  const ditas = ditasDe(semEstes(filme, musicas), faladas(filme, sabido));
  const sobVoz = musicas.filter(({ clipe }) => {
    const trecho = trechoDoClipe(clipe);
    return ditas.some((dita) => emComum(dita, trecho) > 0);
  });
  // A divided song is music in all its pieces.
  const arquivos = new Set(sobVoz.map(({ clipe }) => clipe.caminho));
  return musicas.filter(({ clipe }) => arquivos.has(clipe.caminho));
}

/**
 * All of it that is known to be music, as loud as it may be, or only what may be some. One that nobody has measured yet counts as
 * loud.
 */
export function cancoesTrazidas(
  filme: Filme,
  sabido: Medidos,
  { talvez = false }: { talvez?: boolean } = {},
): ClipeNaTrilha[] {
  const { volumes } = sabido;
  const cancoes = longosPorBaixo(filme).flatMap((pedacos) =>
    oQueSao(filme, pedacos, sabido) === (talvez ? undefined : 'canção')
      ? pedacos.filter(({ trilha }) => !trilha.trancada)
      : [],
  );
  const voz = vozDoFilme(semEstes(filme, cancoes), faladas(filme, sabido));
  const daVoz = volumes.get(voz?.clipe.caminho ?? '');
  return cancoes.filter(({ clipe: { caminho } }) => {
    const seu = volumes.get(caminho);
    return typeof seu !== 'number' || typeof daVoz !== 'number' || seu >= daVoz - SALA;
  });
}

/** The files of long sounds of which nobody knows yet whether they are songs. */
export function arquivosEmDuvida(filme: Filme, sabido: Ouvidos): string[] {
  return longosPorBaixo(filme).flatMap((pedacos) =>
    oQueSao(filme, pedacos, sabido) ? [] : pedacos[0].clipe.caminho,
  );
}

/**
 * What was heard, without the words of songs. A sound that may be one speaks where nobody else does meanwhile: somebody may have
 * recorded it over music.
 */
export function faladas(filme: Filme, sabido: Ouvidos): Falas {
  const { falas } = sabido;
  const longos = longosPorBaixo(filme).filter(([{ clipe }]) => falas.get(clipe.caminho)?.length);
  const [cancoes, duvidosos] = ['canção', undefined].map((qual) =>
    longos.filter((pedacos) => oQueSao(filme, pedacos, sabido) === qual),
  ) as [Som[], Som[]];
  const sem = (sons: readonly Som[]): Falas =>
    new Map([...falas, ...sons.map(([{ clipe }]): [string, []] => [clipe.caminho, []])]);
  const ditas = ditasDe(filme, sem([...cancoes, ...duvidosos]));
  const sobVoz = duvidosos.filter((pedacos) =>
    pedacos.some(({ clipe }) => ditas.some((dita) => emComum(dita, trechoDoClipe(clipe)) > 0)),
  );
  return sem([...cancoes, ...sobVoz]);
}

/** The film without these clips. */
export function semEstes({ trilhas }: Filme, lugares: readonly ClipeNaTrilha[]): Filme {
  const saem = new Set(lugares.map(({ clipe }) => clipe));
  return {
    trilhas: trilhas.map((trilha) => ({ ...trilha, clipes: trilha.clipes.filter((um) => !saem.has(um)) })),
  };
}

/** Long sounds that belong to no picture, but for those that somebody treats as a voice. */
function longosPorBaixo(filme: Filme): Som[] {
  const doFilme = filmados(filme);
  const sons = clipesOuvidos(filme).filter(
    ({ trilha, clipe }) =>
      trilha.tipo === 'audio' && !doFilme.has(clipe.caminho) && !clipe.audio && !clipe.grupo,
  );
  const menor = Math.min(MENOR_MUSICA, PARTE_DO_FILME * fimDaImagem(filme));
  return [...agrupar(sons, ({ clipe }) => clipe.caminho).values()].filter((pedacos): pedacos is Som => {
    const dura = pedacos.reduce((soma, { clipe }) => soma + duracaoNaTimeline(clipe), 0);
    const doArquivo = Math.max(
      ...pedacos.map(({ clipe }) => numero(clipe._duracaoArquivo, fimNoArquivo(clipe))),
    );
    const som = especieDoSom(pedacos[0]!.clipe, doArquivo);
    return dura >= menor && (som === 'canção' || som === 'fundo');
  });
}

/** Where its waveform tells nothing, captions do: somebody wanted its words to be read. Without one, its pauses do. */
function oQueSao(
  { trilhas }: Filme,
  [{ clipe }]: Som,
  { falas, ondas, comSom }: Ouvidos,
): ReturnType<typeof vozOuCancao> {
  const { caminho } = clipe;
  const onda = ondas?.get(caminho);
  const ehVoz = (): boolean =>
    trilhas.some(({ textos }) => textos.some(({ _ouvidaEm }) => _ouvidaEm === caminho)) ||
    (!onda && temPausas(comSom?.get(caminho)));
  return vozOuCancao(clipe, { palavras: falas.get(caminho), onda }) ?? (ehVoz() ? 'voz' : undefined);
}

function temPausas(comSom: readonly Trecho[] = []): boolean {
  const dura = (comSom.at(-1)?.fim ?? 0) - (comSom[0]?.inicio ?? 0);
  return (comSom.length - 1) * FOLEGO > dura;
}

/** Whether nobody has set how loud it is. */
function comoVeio({ trilha, clipe }: ClipeNaTrilha): boolean {
  return clipe.volume === 1 && ehNeutra(trilha);
}
