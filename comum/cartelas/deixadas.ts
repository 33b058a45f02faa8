// Captions that the film has left behind. In the studio, whatever is deleted, trimmed, moved or sped up leaves them where they were,
// over other words.

import { agrupar } from '../agrupar.ts';
import { clipesDoArquivo, emPassagens, tempoNaTimeline } from '../clipes.ts';
import { clipeSoa, quemSoa, trilhaSoa } from '../ouvidos.ts';
import { porSegundo } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { contem, fimDaImagem, fimDoClipe, fimNoArquivo, meioDe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada, Projeto, Trilha } from '../projeto/tipos.ts';
import { levar } from './com-o-filme.ts';
import { saberSegundos } from './de-antes.ts';
import { filmeDoArquivo } from './filme.ts';
import { linhasTraduzidas } from './lingua.ts';
import {
  criarDizem,
  criarQuemDiz,
  type DitaNoArquivo,
  type Dito,
  NO_LUGAR,
  sabeQuando,
  segundosDe,
} from './onde-se-fala.ts';
import { revezarLegendas } from './revezar.ts';
import { afastar, caberNoFilme, dizerEm, porTempos } from './tempo.ts';
import { criarOndeTraduz, criarSobreAsQueTraduz } from './traduzidas.ts';

type Palavras = readonly PalavraCronometrada[];

/** The words of each file, in seconds of the file; null where nobody has heard it. */
type Falas = ReadonlyMap<string, Palavras | null>;

/** Where a caption stood, and what has become of it: nothing, if nobody says it any more. */
type Levada = Trecho & { agora: readonly Cartela[] };

/** Seconds by which times that belong together differ, since they are rounded. */
const IGUAL = 0.02;
/** Seconds that a cut may have taken out between two captions of which the first lasted until the second. */
const AO_LADO = 0.3;
/** Seconds of a file around a caption in which the next clip is looked for. */
const AO_REDOR = 5;

/**
 * Takes each to where its words are said now, with all that somebody has changed in it, and as far from them as a hand has put it. Those
 * that nobody says any more are gone. Lines of a subtitle file go along with the captions that they translate.
 *
 *     film      | um dois | três | quatro |          | um dois | quatro |
 *     captions  [UM][DOIS][ TRÊS ][QUATRO ]    ->    [UM][DOIS][ QUATRO ]
 */
export function levarDeixadas(projeto: Pick<Projeto, 'trilhas'>, falas: Falas): void {
  const livres = projeto.trilhas.filter(({ trancada }) => !trancada);
  const porArquivo = agrupar(
    livres.flatMap(({ textos }) => textos),
    ({ _ouvidaEm }) => _ouvidaEm,
  );
  const sequencias = livres.flatMap(({ textos }) => emSequencia(textos));
  const levadas = new Map<Cartela, Levada>();
  const linhas = new Set<Cartela>();
  const movidas = new Set<Cartela>();
  let mudou = false;
  const sozinhas = linhasSozinhas(projeto, livres);
  for (const [arquivo, legendas] of porArquivo) {
    if (!arquivo || !clipesDoArquivo(projeto, arquivo).length) continue;
    const palavras = falas.get(arquivo) ?? [];
    const emOrdem = legendas.toSorted(porInicio);
    saberSegundos(projeto, emOrdem, palavras);
    const levarUma = criarLevar(projeto, arquivo);
    for (const linha of linhasTraduzidas(livres, arquivo, palavras)) linhas.add(linha);
    for (const uma of emOrdem) {
      const { inicio, fim } = uma;
      const agora = levarUma(uma);
      for (const parte of agora ?? []) movidas.add(parte);
      mudou ||= agora !== undefined;
      levadas.set(uma, { inicio, fim, agora: agora ?? [uma] });
    }
  }
  if (!mudou && !sozinhas.size) return;
  for (const sequencia of sequencias) seguirSe(sequencia.flatMap((uma) => levadas.get(uma)?.agora ?? []));
  const lidasEm = porSegundo([...levadas.values()]);
  const destinos = new Map([...levadas].map(([uma, { agora }]) => [uma, agora]));
  for (const linha of linhas)
    if (!sozinhas.has(linha)) destinos.set(linha, levarLinha(linha, lidasEm(linha.inicio, linha.fim)));
  for (const [linha, onde] of sozinhas) {
    if (onde) afastar(linha, -onde.atraso);
    destinos.set(linha, onde ? [linha] : []);
  }
  for (const trilha of livres) {
    const textos = trilha.textos.flatMap((uma) => destinos.get(uma) ?? uma);
    trilha.textos = semRepetir(textos, (uma) => movidas.has(uma));
  }
  const acaba = fimDaImagem(projeto);
  for (const { textos } of livres) caberNoFilme(textos, ({ _afastada }) => _afastada, acaba);
  revezarLegendas(projeto);
}

/**
 * Answers what becomes of a caption of this file, if anything does. Those of a clip that is silent now go along with it, since nobody
 * could make them anew. Played backwards, a clip has them where they are.
 */
function criarLevar(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  arquivo: string,
): (uma: Cartela) => readonly Cartela[] | undefined {
  const soa = quemSoa(trilhas);
  const lugares = trilhas.flatMap((trilha) =>
    trilha.clipes.filter(({ caminho }) => caminho === arquivo).map((clipe) => ({ trilha, clipe })),
  );
  // The picture of a separated sound may have been trimmed alone.
  const ouvidos = lugares
    .filter(({ trilha, clipe }) => trilhaSoa(trilha, trilhas) && clipeSoa(clipe))
    .map(({ clipe }) => clipe);
  const calados = lugares.map(({ clipe }) => clipe).filter((clipe) => !soa(clipe));
  const todos = [...ouvidos, ...calados];
  const [quemDiz, quemCala] = [criarQuemDiz(ouvidos), criarQuemDiz(calados)];
  const [dizem, pertoDe] = [criarDizem(todos), criarPertoDe(todos)];
  return (uma) => {
    const { _afastada = 0 } = uma;
    const [fala] = [...quemDiz(uma), ...quemCala(uma)];
    if (!sabeQuando(uma) || fala?.clipe.reverso) return undefined;
    if (!fala) return [];
    const { velocidade } = fala.clipe;
    const ditas = segundosDe(uma);
    const estaEm =
      ({ fim, ateAos }: DitaNoArquivo) =>
      ({ clipe, atraso }: Dito): boolean => {
        const acaba =
          ateAos === undefined
            ? fim - _afastada
            : Math.min(tempoNaTimeline(clipe, ateAos), fimDoClipe(clipe));
        return Math.max(Math.abs(atraso - _afastada), Math.abs(fim - acaba - _afastada)) < NO_LUGAR;
      };
    if (ditas.every((dita) => dizem(arquivo, dita).some(estaEm(dita)))) return undefined;
    // As if all of its file was played from the start of the film.
    const noArquivoDela = ditas.map(
      ({ inicio, fim, aos, ateAos = aos + (fim - inicio) * velocidade }, i) => ({
        inicio: aos,
        fim: Math.min(ateAos, ditas[i + 1]?.aos ?? ateAos),
      }),
    );
    dizerEm(uma, noArquivoDela, velocidade);
    const noArquivo = { inicio: uma.inicio, fim: uma.fim };
    const partes = levar(uma, filmeDoArquivo(pertoDe(fala.clipe, noArquivo)));
    if (_afastada) for (const parte of partes) afastar(parte, _afastada);
    return partes;
  };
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

/** A sentence that was said twice may have left once: its captions have come to stand on those of the other copy. */
function semRepetir(textos: readonly Cartela[], movida: (uma: Cartela) => boolean): Cartela[] {
  const emOrdem = textos.toSorted(porInicio);
  const repete = (a: Cartela, b: Cartela | undefined): boolean =>
    b?.texto === a.texto && b._ouvidaEm === a._ouvidaEm && Math.abs(b.inicio - a.inicio) < NO_LUGAR;
  return emOrdem.filter((uma, i) => {
    const [antes, depois] = [emOrdem[i - 1], emOrdem[i + 1]];
    return !movida(uma) || !(repete(uma, antes) || (repete(uma, depois) && !movida(depois!)));
  });
}

/** Each lasts until the next one begins, as before, unless the film plays more between them now. */
function seguirSe(sequencia: readonly Cartela[]): void {
  const emOrdem = sequencia.toSorted(porInicio);
  for (const [i, uma] of emOrdem.entries()) {
    const seguinte = emOrdem.slice(i + 1).find(({ inicio }) => inicio - uma.inicio > NO_LUGAR);
    if (seguinte && seguinte.inicio - uma.fim < AO_LADO)
      porTempos(uma, { inicio: uma.inicio, fim: seguinte.inicio });
  }
}

/** This clip, and those that play its file around this stretch. A sentence that was copied goes on with what is said next to it. */
function criarPertoDe(clipes: readonly Clipe[]): (clipe: Clipe, noArquivo: Trecho) => readonly Clipe[] {
  const em = porSegundo(clipes.map((clipe) => ({ inicio: clipe.entrada, fim: fimNoArquivo(clipe), clipe })));
  return (clipe, { inicio, fim }) => {
    const longe = (um: Clipe): number =>
      um === clipe ? -1 : Math.max(0, um.inicio - fimDoClipe(clipe), clipe.inicio - fimDoClipe(um));
    const perto = new Set([clipe, ...em(inicio - AO_REDOR, fim + AO_REDOR).map((um) => um.clipe)]);
    return emPassagens([...perto].sort((a, b) => longe(a) - longe(b)))[0]!;
  };
}

/** Lines whose words nobody says any more, or that have parted from the captions of these: the others go along with them. */
function linhasSozinhas(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  livres: readonly Trilha[],
): Map<Cartela, Dito | null> {
  const ondeTraduz = criarOndeTraduz(trilhas.flatMap(({ clipes }) => clipes));
  const sobreAsQueTraduz = criarSobreAsQueTraduz(trilhas.flatMap(({ textos }) => textos));
  return new Map(
    livres
      .flatMap(({ textos }) => textos)
      .flatMap((linha) => {
        const onde = ondeTraduz(linha);
        return onde === undefined || (onde && sobreAsQueTraduz(linha)) ? [] : [[linha, onde]];
      }),
  );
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
