// Clips that are linked, as a film and its separated sound are: where one goes, the others go along.

import { dividirClipeEm, movimentoAparado, novosGrupos, podeDividir, rampaDoPedaco } from './divisao.ts';
import { arredondar } from './numeros.ts';
import { tempoParado } from './projeto/duracao.ts';
import { porInicio } from './projeto/normalizar.ts';
import { fimDoClipe, fimNoArquivo, MENOR_TRECHO, tempoNoArquivoComReverso } from './projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from './projeto/tipos.ts';
import { trechoNaTimeline } from './trechos.ts';

export type ClipeNaTrilha = { trilha: Trilha; clipe: Clipe };

/** Seconds by which picture and sound may be apart and still run together. */
const EM_SINCRONIA = 0.01;

/** The clips that share a `grupo` with one of these, except these. A locked track keeps its clips as they are. */
export function vinculadosA(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  clipes: readonly Clipe[],
): ClipeNaTrilha[] {
  const proprios = new Set(clipes);
  const grupos = new Set(clipes.flatMap(({ grupo }) => grupo || []));
  return trilhas
    .filter(({ trancada }) => !trancada)
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .filter(({ clipe }) => clipe.grupo && grupos.has(clipe.grupo) && !proprios.has(clipe));
}

/**
 * Gives each film its own part of the sound. The editor's blade divides a picture or a sound alone, and the second half
 * is linked to nothing: a tool that takes one half would take the voice of both, or leave half of it behind. The sounds
 * of the track that is about to be edited stay whole, and all the films over them are linked to them.
 */
export function repartirSom(projeto: Pick<Projeto, 'trilhas'>, editada?: Trilha): void {
  const filmes = projeto.trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []));
  const mudos = filmes.filter(({ mudo }) => mudo).sort(porInicio);
  ligarSonsSoltos(projeto, mudos);
  const comSom = new Set<string>();
  let sons = vinculadosA(projeto, filmes);
  for (const filme of mudos) {
    const repartir = !filme.grupo || comSom.has(filme.grupo);
    const som =
      repartir && sons.find(({ clipe }) => emSincronia(clipe, filme) && podeDividir(clipe, filme.inicio));
    if (som && som.trilha === editada) filme.grupo = som.clipe.grupo!;
    else if (som) {
      filme.grupo = dividirComVinculados(projeto, som, filme.inicio).grupo!;
      sons = vinculadosA(projeto, filmes);
    }
    if (filme.grupo) comSom.add(filme.grupo);
  }
}

/** Divides a clip at this second of the timeline, and the clips linked to it. Answers its second half. */
export function dividirComVinculados(
  projeto: Pick<Projeto, 'trilhas'>,
  alvo: ClipeNaTrilha,
  em: number,
): Clipe {
  const grupos = novosGrupos(projeto);
  const [segundo] = [alvo, ...vinculadosA(projeto, [alvo.clipe])].map(({ trilha, clipe }) => {
    if (podeDividir(clipe, em) || clipe === alvo.clipe) {
      const metade = dividirClipeEm(clipe, em, grupos);
      trilha.clipes.splice(trilha.clipes.indexOf(clipe) + 1, 0, metade);
      return metade;
    }
    if (clipe.inicio >= em - MENOR_TRECHO) clipe.grupo = grupos(clipe.grupo);
    return clipe;
  });
  return segundo!;
}

/**
 * Moves and trims a clip as the one that it is linked to, which was as in `antes`. Its speed goes along, too. False when
 * the trim leaves nothing of it.
 */
export function levarVinculado(vinculado: Clipe, clipe: Clipe, antes: Clipe): boolean {
  let resta = true;
  if (emSincronia(antes, vinculado) && !tempoParado(clipe)) resta = aparar(vinculado, clipe, antes);
  else {
    const ritmo = clipe.velocidade / antes.velocidade;
    if (ritmo !== 1) vinculado.velocidade = clipe.velocidade;
    vinculado.inicio = clipe.inicio + (vinculado.inicio - antes.inicio) / ritmo;
  }
  // What would lie before the start is lost, or the rest would run late.
  if (podeDividir(vinculado, 0)) Object.assign(vinculado, dividirClipeEm({ ...vinculado }, 0, String));
  vinculado.inicio = arredondar(Math.max(0, vinculado.inicio), 3);
  return resta;
}

/** A sound that is linked to nothing is the voice of the silent film that it runs with. */
function ligarSonsSoltos(projeto: Pick<Projeto, 'trilhas'>, filmes: readonly Clipe[]): void {
  const grupos = novosGrupos(projeto);
  for (const { tipo, trancada, clipes } of projeto.trilhas)
    for (const som of tipo === 'audio' && !trancada ? clipes : []) {
      const filme = !som.grupo && filmes.find((um) => emSincronia(um, som));
      if (filme) som.grupo = filme.grupo ??= grupos(filme);
    }
}

/** Whether two clips play the same seconds of one file wherever both play. */
export function emSincronia(um: Clipe, outro: Clipe): boolean {
  if (outro.caminho !== um.caminho || outro.reverso !== um.reverso) return false;
  if (tempoParado(um) || tempoParado(outro)) return false;
  const [de, ate] = [Math.max(um.inicio, outro.inicio), Math.min(fimDoClipe(um), fimDoClipe(outro))];
  const desvio = (t: number): number =>
    tempoNoArquivoComReverso(um, t - um.inicio) - tempoNoArquivoComReverso(outro, t - outro.inicio);
  return de < ate && [de, ate].every((t) => Math.abs(desvio(t)) < EM_SINCRONIA);
}

/**
 * A sound may begin before its film or end after it, and goes on doing so by as much. One that plays under a part of the
 * film only is trimmed where the trim reaches it, and false when it reaches past it.
 */
function aparar(som: Clipe, filme: Clipe, antes: Clipe): boolean {
  const [fim, fimAgora, fimAntes] = [som, filme, antes].map(fimNoArquivo) as [number, number, number];
  const noComeco = som.entrada <= antes.entrada + EM_SINCRONIA;
  const noFim = fim >= fimAntes - EM_SINCRONIA;
  const entrada = noComeco
    ? Math.max(0, som.entrada + filme.entrada - antes.entrada)
    : Math.max(som.entrada, filme.entrada);
  const ate = Math.max(entrada, noFim ? fim + (fimAgora - fimAntes) : Math.min(fim, fimAgora));
  const saida = ate === fim ? som.saida : ate;
  const movimento = movimentoAparado(som, { entrada, saida });
  Object.assign(som, movimento, { entrada, saida }, rampaDoPedaco(filme, entrada, saida));
  som.inicio = trechoNaTimeline(filme, { inicio: entrada, fim: ate }).inicio;
  return ate - entrada >= MENOR_TRECHO;
}
