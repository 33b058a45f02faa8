// Clips that are linked, as a film and its separated sound are: where one goes, the others go along.

import { arredondar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { fimDoClipe, fimNoArquivo, MENOR_TRECHO, tempoNoArquivoComReverso } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { dividirClipeEm, type Grupos, novosGrupos, podeDividir } from './dividir.ts';
import { segundoDoArquivo, trechoNaTimeline } from './momentos.ts';
import { movimentoAparado } from './movimento.ts';
import { rampaDoPedaco } from './rampa.ts';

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

/** The separated sounds that play without their film, which was cut out or moved away. */
export function falasSemFilme({ trilhas }: Pick<Projeto, 'trilhas'>): Clipe[] {
  const filmes = trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []));
  const sons = trilhas
    .filter(({ tipo, trancada }) => tipo === 'audio' && !trancada)
    .flatMap(({ clipes }) => clipes);
  const separados = new Set([...filmes, ...sons].flatMap(({ grupo, caminho }) => (grupo ? caminho : [])));
  const grupos = new Set(filmes.flatMap(({ grupo }) => grupo || []));
  return sons.filter(({ caminho, grupo }) => separados.has(caminho) && !(grupo && grupos.has(grupo)));
}

/** Divides a clip at this second of the timeline, and the clips linked to it. Answers its second half. */
export function dividirComVinculados(
  projeto: Pick<Projeto, 'trilhas'>,
  alvo: ClipeNaTrilha,
  em: number,
): Clipe {
  const [segundo] = dividirJuntos([alvo, ...vinculadosA(projeto, [alvo.clipe])], em, novosGrupos(projeto));
  return segundo!.clipe;
}

/**
 * Divides one clip of each track at this second of the timeline. False where none plays then. Music that was laid under the
 * film stays whole, unless it is one of the `escolhidos`: it goes on when a take beside it is removed.
 */
export function dividirTodas(
  projeto: Pick<Projeto, 'trilhas'>,
  em: number,
  escolhidos: readonly Clipe[] = [],
): boolean {
  const grupos = novosGrupos(projeto);
  const divide = (clipe: Clipe): boolean => !clipe._simplesMusica || escolhidos.includes(clipe);
  const alvos = projeto.trilhas
    .filter(({ tipo, trancada }) => tipo !== 'texto' && !trancada)
    .flatMap((trilha) => {
      const clipe = trilha.clipes.find((candidato) => podeDividir(candidato, em) && divide(candidato));
      return clipe ? [{ trilha, clipe }] : [];
    });
  for (const alvo of alvos) {
    const juntos = vinculadosA(projeto, [alvo.clipe]).filter(({ clipe }) => divide(clipe));
    if (podeDividir(alvo.clipe, em)) dividirJuntos([alvo, ...juntos], em, grupos);
  }
  return alvos.length > 0;
}

/** Divides the first clip, and each of the others where it plays then. Answers what stands behind that moment. */
function dividirJuntos(juntos: readonly ClipeNaTrilha[], em: number, grupos: Grupos): ClipeNaTrilha[] {
  return juntos.flatMap(({ trilha, clipe }, i) => {
    if (i === 0 || podeDividir(clipe, em)) {
      const metade = dividirClipeEm(clipe, em, grupos);
      trilha.clipes.splice(trilha.clipes.indexOf(clipe) + 1, 0, metade);
      return { trilha, clipe: metade };
    }
    if (clipe.inicio < em - MENOR_TRECHO) return [];
    clipe.grupo = grupos(clipe.grupo);
    return { trilha, clipe };
  });
}

/**
 * Moves and trims a clip as the one that it is linked to, which was as in `antes`. While both play, its speed goes along,
 * too. False when the trim leaves nothing of it.
 */
export function levarVinculado(vinculado: Clipe, clipe: Clipe, antes: Clipe): boolean {
  let resta = true;
  if (emSincronia(antes, vinculado) && !tempoParado(clipe)) resta = aparar(vinculado, clipe, antes);
  else if (vinculado.inicio > fimDoClipe(antes) - EM_SINCRONIA)
    vinculado.inicio += fimDoClipe(clipe) - fimDoClipe(antes);
  else if (fimDoClipe(vinculado) < antes.inicio + EM_SINCRONIA)
    vinculado.inicio += clipe.inicio - antes.inicio;
  else {
    const ritmo = clipe.velocidade / antes.velocidade;
    if (ritmo !== 1) vinculado.velocidade = clipe.velocidade;
    vinculado.inicio = clipe.inicio + (vinculado.inicio - antes.inicio) / ritmo;
  }
  moverPara(vinculado, vinculado.inicio);
  return resta;
}

/** Puts a clip there. What would lie before the film's start is lost, or the rest would run late. */
export function moverPara(clipe: Clipe, inicio: number): void {
  clipe.inicio = inicio;
  if (podeDividir(clipe, 0)) Object.assign(clipe, dividirClipeEm({ ...clipe }, 0, String));
  // No clip can be as short as what is lost here.
  else if (!clipe.reverso && inicio < 0 && inicio > -MENOR_TRECHO)
    clipe.entrada = arredondar(segundoDoArquivo(clipe, 0), 3);
  clipe.inicio = arredondar(Math.max(0, clipe.inicio), 3);
}

/** Whether two clips play the same seconds of one file wherever both play. */
export function emSincronia(um: Clipe, outro: Clipe): boolean {
  if (outro.caminho !== um.caminho || outro.reverso !== um.reverso) return false;
  if (tempoParado(um) || tempoParado(outro)) return false;
  const [de, ate] = [Math.max(um.inicio, outro.inicio), Math.min(fimDoClipe(um), fimDoClipe(outro))];
  const desvio = (t: number): number =>
    tempoNoArquivoComReverso(um, t - um.inicio) - tempoNoArquivoComReverso(outro, t - outro.inicio);
  return ate - de > EM_SINCRONIA && [de, ate].every((t) => Math.abs(desvio(t)) < EM_SINCRONIA);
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
