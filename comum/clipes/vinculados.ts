// Clips that are linked, as a film and its separated sound are: where one goes, the others go along.

import { arredondar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { fimDoClipe, fimNoArquivo, MENOR_TRECHO, tempoNoArquivoComReverso } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { dividirClipeEm, type Grupos, novosGrupos, podeDividir } from './dividir.ts';
import { segundoDoArquivo, tempoNaTimeline, trechoNaTimeline } from './momentos.ts';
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
  if (!grupos.size) return [];
  return trilhas
    .filter(({ trancada }) => !trancada)
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .filter(({ clipe }) => clipe.grupo && grupos.has(clipe.grupo) && !proprios.has(clipe));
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
  const adiante = tempoParado(clipe) ? undefined : adianteDe(vinculado, antes);
  if (adiante !== undefined) resta = aparar(vinculado, { filme: clipe, antes, adiante });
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

/**
 * Puts a clip there. What would lie before the film's start is left out until there is room for it, or the rest would run
 * late.
 */
export function moverPara(clipe: Clipe, inicio: number): void {
  clipe.inicio = inicio;
  const comecava = clipe._comecava?.agora === clipe.entrada ? clipe._comecava.antes : clipe.entrada;
  delete clipe._comecava;
  if (comecava !== clipe.entrada) {
    const corte = { entrada: comecava, saida: clipe.saida };
    const antes = tempoNaTimeline(clipe, comecava);
    Object.assign(clipe, movimentoAparado(clipe, corte), corte, { inicio: antes });
  }
  if (podeDividir(clipe, 0)) Object.assign(clipe, dividirClipeEm({ ...clipe }, 0, String));
  // No clip can be as short as what is left out here.
  else if (!clipe.reverso && clipe.inicio < 0 && clipe.inicio > -MENOR_TRECHO)
    clipe.entrada = arredondar(segundoDoArquivo(clipe, 0), 3);
  if (!clipe.reverso && clipe.entrada !== comecava)
    clipe._comecava = { agora: clipe.entrada, antes: comecava };
  clipe.inicio = arredondar(Math.max(0, clipe.inicio), 3);
}

/** Whether two clips play the same seconds of one file wherever both play. */
export function emSincronia(um: Clipe, outro: Clipe): boolean {
  return outro.caminho === um.caminho && Math.abs(adianteDe(um, outro) ?? EM_SINCRONIA) < EM_SINCRONIA;
}

/** Whether two clips run on together, as a film and a microphone do that was recorded beside it. */
export function andamJuntos(um: Clipe, outro: Clipe): boolean {
  return adianteDe(um, outro) !== undefined;
}

/** By how many seconds the clip is further on in its file, wherever both play, than the other one in its own. */
function adianteDe(um: Clipe, outro: Clipe): number | undefined {
  if (um.reverso !== outro.reverso || tempoParado(um) || tempoParado(outro)) return undefined;
  const [de, ate] = [Math.max(um.inicio, outro.inicio), Math.min(fimDoClipe(um), fimDoClipe(outro))];
  if (ate - de <= EM_SINCRONIA) return undefined;
  const adiante = (t: number): number =>
    tempoNoArquivoComReverso(um, t - um.inicio) - tempoNoArquivoComReverso(outro, t - outro.inicio);
  return Math.abs(adiante(ate) - adiante(de)) < EM_SINCRONIA ? adiante(de) : undefined;
}

/**
 * A sound may begin before its film or end after it, and goes on doing so by as much. One that plays under a part of the
 * film only is trimmed where the trim reaches it, and false when it reaches past it.
 */
function aparar(
  som: Clipe,
  { filme, antes, adiante }: { filme: Clipe; antes: Clipe; adiante: number },
): boolean {
  // In seconds of the film's file.
  const comeco = som.entrada - adiante;
  const [fim, fimAgora, fimAntes] = [fimNoArquivo(som) - adiante, fimNoArquivo(filme), fimNoArquivo(antes)];
  const noComeco = comeco <= antes.entrada + EM_SINCRONIA;
  const noFim = fim >= fimAntes - EM_SINCRONIA;
  const de = noComeco
    ? Math.max(-adiante, comeco + filme.entrada - antes.entrada)
    : Math.max(comeco, filme.entrada);
  const ate = Math.max(de, noFim ? fim + (fimAgora - fimAntes) : Math.min(fim, fimAgora));
  const entrada = arredondar(de + adiante, 6);
  const saida = ate === fim ? som.saida : arredondar(ate + adiante, 6);
  const movimento = movimentoAparado(som, { entrada, saida });
  Object.assign(som, movimento, { entrada, saida }, rampaDoPedaco(filme, de, ate === fim ? null : ate));
  som.inicio = trechoNaTimeline(filme, { inicio: de, fim: ate }).inicio;
  return ate - de >= MENOR_TRECHO;
}
