// People who speak into microphones of their own, each of which also hears the others: whose captions write a line.

import { agrupar } from './agrupar.ts';
import type { PalavraFalada } from './api.ts';
import { comPostas, comSegundo, ditasNoTempo, emPartes, quemDizEm, type Saem } from './cartelas.ts';
import { trechoNaTimeline } from './clipes.ts';
import { arquivosOuvidos, clipesOuvidos, ditasPorForca, emFrases, type Falas, quemRepete } from './falas.ts';
import { porSegundo } from './por-segundo.ts';
import { type Clipe, contem, meioDe, type Projeto, porInicio, type Trecho } from './projeto.ts';

/** Seconds by which two recordings place the same word apart. */
const AO_LADO = 0.2;

type Filme = Pick<Projeto, 'trilhas'>;

/** Clips that play one file on one track. */
type Clipes = readonly Clipe[];

/**
 * The files of the other microphones that are linked to these clips' own; none for a camera, which hears everybody alike. Before
 * the first cut nothing is linked, and any other sound may be one.
 */
export function outrosMicrofones(filme: Filme, clipes: Clipes): string[] {
  const deSom = clipesOuvidos(filme).flatMap(({ trilha, clipe }) => (trilha.tipo === 'audio' ? clipe : []));
  const soam = new Set(deSom);
  const seus = clipes.filter((clipe) => soam.has(clipe));
  if (!seus.length) return [];
  const outros = seus.some(({ grupo }) => grupo)
    ? arquivosLigados(seus, deSom)
    : deSom.map(({ caminho }) => caminho);
  return [...new Set(outros)].filter((caminho) => caminho !== clipes[0]?.caminho);
}

/** What others say of the words that these clips' file has heard, and their captions that write what it says. */
type Linhas = { deOutros: ReadonlySet<PalavraFalada>; repetidas: Saem };

/** Such captions were made before this file was heard, or in a camera that is muted now. */
export function linhasDosOutros(filme: Filme, clipes: Clipes, falas: Falas): Linhas {
  const caminho = clipes[0]?.caminho ?? '';
  const palavras = falas.get(caminho) ?? [];
  const { deOutros, repetidas } = entreMicrofones(filme, clipes, falas);
  const fora = new Set([...deOutros, ...jaLegendadas(filme, clipes, palavras)]);
  const daCamera = camerasMudas(filme, clipes).flatMap((camera) => {
    const { todas } = ditasPorForca(filme, new Map([[caminho, palavras]]));
    const frases = emFrases(todas.filter(({ palavra }) => !fora.has(palavra)).sort(porInicio));
    return [...legendasDe(filme, camera, frases)];
  });
  return { deOutros: fora, repetidas: new Map([...repetidas, ...daCamera]) };
}

/** The louder one says each line, as far as the others were heard by now. */
function entreMicrofones(filme: Filme, clipes: Clipes, falas: Falas): Linhas {
  const { caminho = '' } = clipes[0] ?? {};
  const microfones = outrosMicrofones(filme, clipes);
  const ligados = clipes.some(({ grupo }) => grupo);
  const outros = ligados ? microfones : queOuvemOMesmo(filme, [caminho, ...microfones], falas);
  if (!outros.length) return { deOutros: new Set(), repetidas: new Map() };
  // All at once: what only two of three have heard, the third would take for background.
  const ouvidas = new Map([caminho, ...outros].map((arquivo) => [arquivo, falas.get(arquivo) ?? null]));
  const { todas, contam } = ditasPorForca(filme, ouvidas);
  const suas = [...contam].filter(({ clipe }) => clipe.caminho === caminho).sort(porInicio);
  const contadas = new Set(suas.map(({ palavra }) => palavra));
  const diz = porSegundo(emFrases(suas));
  const abafadas = todas.filter(
    (dita) => !contam.has(dita) && diz(dita.inicio, dita.fim).some((frase) => contem(frase, meioDe(dita))),
  );
  const repetidas = [...agrupar(abafadas, ({ clipe }) => clipe.caminho)].flatMap(([arquivo, ditas]) =>
    arquivo === caminho ? [] : [...legendasDe(filme, arquivo, ditas)],
  );
  const deOutros = (falas.get(caminho) ?? []).filter((palavra) => !contadas.has(palavra));
  return { deOutros: new Set(deOutros), repetidas: new Map(repetidas) };
}

/** Without the other files that are known to say words of their own, as a song does. */
function queOuvemOMesmo(filme: Filme, [caminho = '', ...outros]: readonly string[], falas: Falas): string[] {
  const ouvidas = new Map([caminho, ...outros].map((arquivo) => [arquivo, falas.get(arquivo) ?? null]));
  const porArquivo = agrupar(ditasPorForca(filme, ouvidas).todas, ({ clipe }) => clipe.caminho);
  const repetem = quemRepete(porArquivo.get(caminho) ?? []);
  return outros.filter((arquivo) => {
    const ditas = porArquivo.get(arquivo);
    return !ditas || repetem(ditas.map(({ palavra, inicio }) => ({ texto: palavra.texto, inicio })));
  });
}

/** What a muted camera has heard where its microphones have captions: more would stand over these. */
function jaLegendadas(filme: Filme, clipes: Clipes, palavras: readonly PalavraFalada[]): PalavraFalada[] {
  const ouvidos = clipesOuvidos(filme).map(({ clipe }) => clipe);
  if (ouvidos.some(({ caminho }) => caminho === clipes[0]?.caminho)) return [];
  const microfones = arquivosLigados(clipes, ouvidos);
  const legendas = filme.trilhas.flatMap(({ textos }) => textos);
  const em = porSegundo(
    legendas
      .filter(({ _ouvidaEm = '' }) => microfones.includes(_ouvidaEm))
      .flatMap(ditasNoTempo)
      .map(({ inicio, fim }) => ({ inicio: inicio - AO_LADO, fim: fim + AO_LADO })),
  );
  const quemDiz = quemDizEm(clipes);
  return palavras.filter(({ de, ate }) => {
    const clipe = quemDiz({ inicio: de, fim: ate });
    const t = clipe && meioDe(trechoNaTimeline(clipe, { inicio: de, fim: ate }));
    return t !== undefined && em(t).some((dita) => contem(dita, t));
  });
}

/** The films that are linked to these clips and not heard. */
function camerasMudas(filme: Filme, clipes: Clipes): string[] {
  const ouvidos = arquivosOuvidos(filme);
  const deVideo = filme.trilhas.flatMap((trilha) => (trilha.tipo === 'video' ? trilha.clipes : []));
  return arquivosLigados(clipes, deVideo).filter((caminho) => !ouvidos.includes(caminho));
}

/** The files of those of `outros` that are linked to these clips. */
function arquivosLigados(clipes: Clipes, outros: Clipes): string[] {
  const grupos = new Set(clipes.flatMap(({ grupo }) => grupo || []));
  const ligados = outros.filter(({ grupo }) => grupo && grupos.has(grupo));
  return [...new Set(ligados.map(({ caminho }) => caminho))];
}

/** The captions of a file that write what is said then, each with what it writes beside that. */
function legendasDe(filme: Filme, arquivo: string, ditas: readonly Trecho[]): Saem {
  const em = porSegundo(ditas);
  const legendas = filme.trilhas.flatMap(({ textos, trancada }) => (trancada ? [] : textos));
  return new Map(
    legendas.flatMap((legenda) => {
      const suas = legenda._ouvidaEm === arquivo ? ditasNoTempo(legenda) : [];
      const repete = comPostas(
        suas,
        suas.map((sua) => em(sua.inicio, sua.fim).some((dita) => contem(dita, meioDe(sua)))),
      );
      if (!repete.includes(true)) return [];
      const ficam = emPartes(legenda, repete).filter(({ de }) => !de);
      return [[legenda, ficam.map(({ cartela }) => comSegundo(filme, cartela, legenda))]];
    }),
  );
}
