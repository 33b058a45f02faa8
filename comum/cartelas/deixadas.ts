// Captions that the film has left behind. In the studio, whatever is deleted, trimmed, moved or sped up leaves them where they were,
// over other words.

import { agrupar } from '../agrupar.ts';
import { emPassagens, segundoDoArquivo, tempoNaTimeline } from '../clipes.ts';
import { inteira } from '../legendas.ts';
import { mediana } from '../numeros.ts';
import { clipeSoa, trilhaSoa } from '../ouvidos.ts';
import { semPontuacao } from '../palavras.ts';
import { porSegundo, ultimoAte } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { contem, fimDoClipe, fimNoArquivo, meioDe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada, Projeto } from '../projeto/tipos.ts';
import { ativa } from '../velocidade.ts';
import { levar } from './com-o-filme.ts';
import { ditasNoTempo, falasDe } from './ditas.ts';
import { fecharVaos } from './encadear.ts';
import { type Filme, filmeComoEra, ouveSe } from './filme.ts';
import { EMPURRADA } from './lidas.ts';
import { linhasTraduzidas } from './lingua.ts';
import { revezarLegendas } from './revezar.ts';
import { porTempos } from './tempo.ts';

/** The words of each file, in seconds of the file; null where nobody has heard it. */
type Falas = ReadonlyMap<string, readonly PalavraCronometrada[] | null>;

/** A second of a file, and the moment of the timeline at which captions have it said. */
type Ponto = { aos: number; t: number };

/** The captions that a clip says now. */
type Grupo = {
  clipe: Clipe;
  legendas: Cartela[];
  /** Seconds by which they are late. Undefined where the clip has another speed since they were made. */
  atraso: number | undefined;
  /** One of them still touches the caption beside it. */
  comoFeitas: boolean;
  /** What stood under a caption when it was made, and what plays that now. */
  filmeSob: (uma: Cartela) => Filme;
  pontosDe: (uma: Cartela) => Ponto[];
};

/** Where a caption stood, and what has become of it: nothing, if nobody says it any more. */
type Levada = Trecho & { agora: readonly Cartela[] };

/** Seconds. Nobody sees that a caption is so much beside its words. */
const NO_LUGAR = 0.1;
/** Seconds by which times that belong together differ, since they are rounded. */
const IGUAL = 0.03;
/** How many seconds of its file a clip may play in one. */
const MAIS_RAPIDO = 4;
/** Seconds of a file around a caption in which the next clip is looked for. */
const AO_REDOR = 5;
/** Seconds of a file, behind all that it holds. */
const LONGE = 1e5;
/** Words that somebody may have deleted between two that a caption writes. */
const APAGADAS = 8;

/**
 * Takes each to where its words are said now, with all that somebody has changed in it. Those that nobody says any more are gone. A
 * single caption that somebody has moved stays as far from its words: only where most of what a clip says is late by the same, the film
 * has moved. Lines of a subtitle file go along with the captions that they translate. Answers whether anything has changed.
 *
 *     film      | um dois | três | quatro |          | um dois | quatro |
 *     captions  [UM][DOIS][ TRÊS ][QUATRO ]    ->    [UM][DOIS][ QUATRO ]
 */
export function levarDeixadas(projeto: Pick<Projeto, 'trilhas'>, falas: Falas): boolean {
  const livres = projeto.trilhas.filter(({ trancada }) => !trancada);
  const porArquivo = agrupar(
    livres.flatMap(({ textos }) => textos),
    ({ _ouvidaEm }) => _ouvidaEm,
  );
  const sequencias = livres.flatMap(({ textos }) => emSequencia(textos));
  const juntas = new Set(sequencias.flat());
  const levadas = new Map<Cartela, Levada>();
  const linhas = new Set<Cartela>();
  const grupos = [...falas].flatMap(([arquivo, palavras]) => {
    const legendas = porArquivo.get(arquivo);
    const clipes = clipesQueDizem(projeto, arquivo);
    if (!legendas || !clipes.length || !palavras?.length) return [];
    for (const linha of linhasTraduzidas(livres, arquivo, palavras)) linhas.add(linha);
    const emOrdem = legendas.toSorted(porInicio);
    const ditas = porClipe(clipes, emOrdem);
    const caladas = new Set(ditas.get(undefined)?.filter(sabeQuando));
    for (const uma of legendas)
      levadas.set(uma, { inicio: uma.inicio, fim: uma.fim, agora: caladas.has(uma) ? [] : [uma] });
    return gruposDe({ clipes, palavras, ditas, juntas });
  });
  const deslocados = new Set(semMovidasAMao(grupos));
  const porLevar = grupos.flatMap((grupo) =>
    grupo.legendas
      .filter((uma) => deslocados.has(grupo) || foiPartida(uma, grupo))
      .map((uma) => ({ uma, filme: grupo.filmeSob(uma) })),
  );
  if (!porLevar.length && [...levadas.values()].every(({ agora }) => agora.length)) return false;

  for (const { uma, filme } of porLevar) levadas.get(uma)!.agora = levar(uma, filme);
  // A caption that ended a little behind its clip ends with it now: the screen would be empty for a moment at each cut.
  for (const sequencia of sequencias) fecharVaos(sequencia.flatMap((uma) => levadas.get(uma)?.agora ?? []));
  const lidasEm = porSegundo([...levadas.values()]);
  const destinos = new Map([...levadas].map(([uma, { agora }]) => [uma, agora]));
  for (const linha of linhas) destinos.set(linha, levarLinha(linha, lidasEm(linha.inicio, linha.fim)));
  for (const trilha of livres) trilha.textos = trilha.textos.flatMap((uma) => destinos.get(uma) ?? uma);
  revezarLegendas(projeto);
  return true;
}

/** Those that are heard: the picture of a separated sound may have been trimmed alone. */
function clipesQueDizem({ trilhas }: Pick<Projeto, 'trilhas'>, arquivo: string): Clipe[] {
  return trilhas
    .filter((trilha) => trilhaSoa(trilha, trilhas))
    .flatMap(({ clipes }) => clipes.filter((um) => um.caminho === arquivo && clipeSoa(um) && !um.reverso));
}

/**
 * What each clip says; undefined says what the film doesn't. One that doesn't tell its second, as after an edge of it was dragged, goes
 * with the one before it.
 */
function porClipe(clipes: readonly Clipe[], emOrdem: readonly Cartela[]): Map<Clipe | undefined, Cartela[]> {
  const tocam = porSegundo(
    clipes.map((clipe) => ({ inicio: clipe.entrada, fim: fimNoArquivo(clipe), clipe })),
  );
  const quemDiz = (uma: Cartela): Clipe | undefined => {
    const { inicio, fim } = inteira(uma);
    const aos = uma._ouvidaAos!;
    const falas = falasDe(uma);
    const dizem = tocam(aos, aos + MAIS_RAPIDO * (fim - inicio)).filter((tocado) =>
      // The clip may have its speed only since then.
      [1, tocado.clipe.velocidade].some((rapidez) => {
        const noArquivo = (t: number): number => aos + (t - inicio) * rapidez;
        return falas.some((fala) =>
          ouveSe({ inicio: noArquivo(fala.inicio), fim: noArquivo(fala.fim) }, tocado),
        );
      }),
    );
    // A sentence that was copied is said twice.
    const longe = ({ clipe }: { clipe: Clipe }): number => Math.abs(inicio - tempoNaTimeline(clipe, aos));
    return dizem.sort((a, b) => longe(a) - longe(b))[0]?.clipe;
  };
  let clipe: Clipe | undefined;
  return agrupar(emOrdem, (uma) => {
    if (sabeQuando(uma)) clipe = quemDiz(uma);
    return clipe;
  });
}

/** Captions of a file that follow one another without a gap, two or more at a time: nobody has moved or deleted one of them. */
function emSequencia(textos: readonly Cartela[]): Cartela[][] {
  const ouvidas = textos.filter(({ _ouvidaEm }) => _ouvidaEm).sort(porInicio);
  return [...agrupar(ouvidas, ({ _ouvidaEm }) => _ouvidaEm).values()].flatMap((emOrdem) => {
    const sequencias: Cartela[][] = [];
    for (const [i, uma] of emOrdem.entries()) {
      const antes = emOrdem[i - 1];
      if (antes && Math.abs(antes.fim - uma.inicio) < IGUAL) sequencias.at(-1)!.push(uma);
      else sequencias.push([uma]);
    }
    return sequencias.filter(({ length }) => length > 1);
  });
}

function sabeQuando({ _ouvidaAos, _aparada }: Cartela): boolean {
  return _ouvidaAos !== undefined && !_aparada;
}

function gruposDe({
  clipes,
  palavras,
  ditas,
  juntas,
}: {
  clipes: readonly Clipe[];
  palavras: readonly PalavraCronometrada[];
  ditas: ReadonlyMap<Clipe | undefined, Cartela[]>;
  juntas: ReadonlySet<Cartela>;
}): Grupo[] {
  const pontosDe = criarPontos(palavras);
  const pertoDe = criarPertoDe(clipes);
  const agrupadas = (clipe: Clipe, legendas: readonly Cartela[]): Grupo[] => {
    const sabem = legendas.filter(sabeQuando);
    const como = comoEra(clipe, sabem.flatMap(pontosDe));
    if (!como) return [];
    const { era, atraso } = como;
    const desvio = (uma: Cartela): number => inteira(uma).inicio - tempoNaTimeline(era, uma._ouvidaAos!);
    // A clip that was drawn out may say what another one has said until then.
    const fora = sabem.filter((uma) => Math.abs(desvio(uma)) >= NO_LUGAR);
    const outros = fora.length > 1 || fora.some((uma) => juntas.has(uma)) ? agrupadas(clipe, fora) : [];
    const deOutros = new Set(outros.flatMap((grupo) => grupo.legendas));
    const suas = legendas.filter((uma) => !deOutros.has(uma));
    const filmeSob = (uma: Cartela): Filme => {
      const movida = sabeQuando(uma) ? desvio(uma) : 0;
      const pontos = sabeQuando(uma) ? pontosDe(uma).map(({ aos, t }) => ({ aos, t: t - movida })) : [];
      return filmeComoEra(comSaltos(era, pontos), pertoDe(clipe, uma));
    };
    return [
      { clipe, legendas: suas, atraso, comoFeitas: suas.some((uma) => juntas.has(uma)), filmeSob, pontosDe },
      ...outros,
    ];
  };
  return [...ditas].flatMap(([clipe, legendas]) => (clipe ? agrupadas(clipe, legendas) : []));
}

/** When each of a caption's words is said in its file, as far as the same is heard there today. The first one is known. */
function criarPontos(palavras: readonly PalavraCronometrada[]): (uma: Cartela) => Ponto[] {
  const formas = palavras.map(({ texto }) => semPontuacao(texto));
  return (uma) => {
    const aos = uma._ouvidaAos!;
    const [, ...outras] = ditasNoTempo(uma).filter(({ posta, ouvida }) => !posta && ouvida !== '');
    let i = ultimoAte(palavras, aos + IGUAL, ({ de }) => de) + 1;
    const pontos = outras.flatMap(({ inicio, texto, ouvida = texto }) => {
      const forma = semPontuacao(ouvida);
      const j = formas.slice(i, i + APAGADAS).indexOf(forma);
      if (j < 0) return [];
      i += j + 1;
      return { aos: palavras[i - 1]!.de, t: inicio };
    });
    return [{ aos, t: inteira(uma).inicio }, ...pontos];
  };
}

/** The clips that play the file around a caption. Of a sentence that was copied, it goes on with what is said next to it. */
function criarPertoDe(clipes: readonly Clipe[]): (clipe: Clipe, uma: Cartela) => Clipe[] {
  const noArquivo = porSegundo(
    clipes.map((clipe) => ({ inicio: clipe.entrada, fim: fimNoArquivo(clipe), clipe })),
  );
  return (clipe, uma) => {
    const aos = uma._ouvidaAos ?? clipe.entrada;
    const longe = (um: Clipe): number =>
      um === clipe ? -1 : Math.max(0, um.inicio - fimDoClipe(clipe), clipe.inicio - fimDoClipe(um));
    const ali = noArquivo(aos - AO_REDOR, aos + AO_REDOR + MAIS_RAPIDO * (uma.fim - uma.inicio));
    const emOrdem = [clipe, ...ali.map((um) => um.clipe).filter((um) => um !== clipe)];
    return emPassagens(emOrdem.sort((a, b) => longe(a) - longe(b)))[0]!;
  };
}

/**
 * The clip in pieces, where a pause had been cut out between two words of one caption:
 *
 *     film      | um | dois |
 *     captions  [ UM  DOIS  ]
 */
function comSaltos(era: Clipe, pontos: readonly Ponto[]): Clipe[] {
  const pedacos = [era];
  for (const { aos, t } of pontos) {
    const ultimo = pedacos.at(-1)!;
    const salto = aos - segundoDoArquivo(ultimo, t);
    if (Math.abs(salto) >= NO_LUGAR) pedacos.push({ ...ultimo, inicio: t, entrada: aos });
  }
  return pedacos;
}

/** Whether the film was cut between the words of a caption, or inside them. Those that aren't heard today, as in a translation, don't tell. */
function foiPartida(uma: Cartela, { filmeSob, pontosDe }: Grupo): boolean {
  if (ditasNoTempo(uma).length < 2 || !sabeQuando(uma)) return false;
  const sabidas = new Set(pontosDe(uma).map(({ t }) => t));
  const ditas = ditasNoTempo(uma).filter(({ inicio }) => sabidas.has(inicio));
  const filme = filmeSob(uma);
  const passos = ditas.map((dita) => {
    const agora = filme.em(meioDe(dita), dita);
    return agora?.toca ? agora.t - meioDe(dita) : Number.NaN;
  });
  return !passos.every((passo) => Math.abs(passo - passos[0]!) < NO_LUGAR);
}

/**
 * The clip as it was when most captions were timed: elsewhere, or also at another speed, whichever is true of more of them. Undefined
 * where they don't agree.
 */
function comoEra(clipe: Clipe, pontos: readonly Ponto[]): { era: Clipe; atraso?: number } | undefined {
  const inteiro = { ...clipe, envelopeVelocidade: '', entrada: 0, saida: LONGE, _duracaoArquivo: LONGE };
  const atrasos = pontos.map(({ aos, t }) => t - tempoNaTimeline(clipe, aos));
  const emOrdem = pontos.toSorted((a, b) => a.aos - b.aos);
  // Over a long way, what is rounded and what was moved by hand count for little.
  const velocidade = mediana(
    emOrdem.slice(emOrdem.length >> 1).map(({ aos, t }, i) => (aos - emOrdem[i]!.aos) / (t - emOrdem[i]!.t)),
  );
  const comecos = velocidade > 0 ? pontos.map(({ aos, t }) => t - aos / velocidade) : [];
  if (iguais(comecos, IGUAL) > iguais(atrasos, IGUAL)) {
    const era = { ...inteiro, velocidade, inicio: mediana(comecos) };
    return iguais(comecos, NO_LUGAR) > pontos.length / 2 ? { era } : undefined;
  }
  const atraso = mediana(atrasos);
  if (iguais(atrasos, NO_LUGAR) <= pontos.length / 2) return undefined;
  const emRampa = ativa(clipe.envelopeVelocidade);
  const inicio = atraso + (emRampa ? clipe.inicio : tempoNaTimeline(clipe, 0));
  return { atraso, era: { ...(emRampa ? clipe : inteiro), inicio } };
}

/** How many are no further than this from the middle one. */
function iguais(valores: readonly number[], ate: number): number {
  const comum = mediana(valores);
  return valores.filter((valor) => Math.abs(valor - comum) < ate).length;
}

/** Where a clip says a single caption, a short way may be a hand's, unless what is said beside it is late by the same. */
function semMovidasAMao(grupos: readonly Grupo[]): Grupo[] {
  const emOrdem = grupos.toSorted((a, b) => porInicio(a.clipe, b.clipe));
  return emOrdem.filter(({ atraso, legendas, comoFeitas }, i) => {
    if (atraso === undefined) return true;
    if (Math.abs(atraso) < NO_LUGAR) return false;
    const comOutras = [i - 1, i + 1].some((j) => Math.abs((emOrdem[j]?.atraso ?? 0) - atraso) < NO_LUGAR);
    return legendas.length > 1 || Math.abs(atraso) >= EMPURRADA || comoFeitas || comOutras;
  });
}

function levarLinha(linha: Cartela, perto: readonly Levada[]): Cartela[] {
  const lidas = perto
    .filter((uma) => contem(linha, meioDe(uma)) || contem(uma, meioDe(linha)))
    .sort(porInicio);
  const ficam = lidas.filter(({ agora }) => agora.length);
  const [primeira, ultima] = [ficam[0], ficam.at(-1)];
  if (!primeira || !ultima) return lidas.length ? [] : [linha];
  const antes = primeira === lidas[0] ? linha.inicio - primeira.inicio : 0;
  const depois = ultima === lidas.at(-1) ? linha.fim - ultima.fim : 0;
  porTempos(linha, { inicio: primeira.agora[0]!.inicio + antes, fim: ultima.agora.at(-1)!.fim + depois });
  return [linha];
}
