// A transition between two pieces of one recording is made of what was cut out between them, so that no word is heard over
// another:
//
//     file        | um dois |  pause  | três quatro |
//     cut         | um dois |três quatro |
//     transition  | um dois ><três quatro |        both play on into the pause, and no word moves
//
// Each clip notes the edge that it had before, which a plain cut gives back. Where words follow too closely, or a microphone
// beside the camera would be left behind, the clips share less than the transition lasts, and the second one's first picture
// stands for the rest.

import {
  type ClipeNaTrilha,
  criarGravadosJuntos,
  emSincronia,
  movimentoAparado,
  segundoDoArquivo,
  tempoNaTimeline,
  trechosNoAparo,
  vinculadosA,
} from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { arredondar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import {
  duracaoNaTimeline,
  fimDoClipe,
  fimNoArquivo,
  MENOR_CORTE,
  TOLERANCIA,
  type Trecho,
} from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import type { Silencio } from '../silencio.ts';
import { duracaoQueCabe, espacoDaTransicao, sobreposicao, temTransicao } from '../transicoes.ts';
import { durarComoAntes } from './durar-mais.ts';

/** Two neighbours of a track, the earlier one first. */
type Emenda = { a: Clipe; b: Clipe };

type Borda = 'entrada' | 'saida';

/** An edge that a transition has moved to `agora`. Once the clip's own is another one, somebody has trimmed it since. */
export type BordaNaPausa = { agora: number; antes: number };

/** Seconds of the file that neither piece plays: pieces that meet in their file count as one that was only divided. */
const ENTRE_PEDACOS = 0.01;
/** Seconds of the file by which the edges of a film and of its sound may differ. */
const MESMA_BORDA = 0.01;
/** Seconds that stay between two words, which would otherwise run into each other. */
const ENTRE_PALAVRAS = 0.08;

/** Whether both play one recording, and `b` something later of it. */
export function daMesmaGravacao({ a, b }: Emenda): boolean {
  return (
    a.caminho === b.caminho &&
    ![a, b].some((clipe) => clipe.reverso || tempoParado(clipe)) &&
    propria(b, 'entrada') >= propria(a, 'saida')
  );
}

/**
 * Lays the two over each other for so many seconds, half of them from either side of what was cut out, as far as the file
 * is quiet there. For what is missing, `puxar` moves `b` and all that follows earlier by so many seconds: no further than
 * their words leave room, and not at all where voice and picture would come apart. False where they aren't of one
 * recording, and then nothing is changed.
 */
export function sobreporNaPausa(
  projeto: Pick<Projeto, 'trilhas'>,
  { a, b }: Emenda,
  { segundos, silencio }: { segundos: number; silencio: Silencio },
  puxar: (segundos: number) => void,
): boolean {
  if (!daMesmaGravacao({ a, b })) return false;
  const [fim, comeco] = [fimNoArquivo(a), b.entrada];
  const metade = Math.max(0, comeco - fim - ENTRE_PEDACOS) / 2;
  const ate = Math.min(fim + metade, caladoEm(silencio, fim).fim);
  const de = Math.max(comeco - metade, caladoEm(silencio, comeco).inicio);
  const depois = Math.min(segundos / 2, tempoNaTimeline(a, ate) - fimDoClipe(a));
  const antes = Math.min(segundos / 2, b.inicio - tempoNaTimeline(b, de));
  const falta = Math.min(segundos - depois - antes, folgaEntre({ a, b }, silencio));
  const puxa = falta <= 0 || !deixaMicrofones(projeto, b, silencio);
  puxar(arredondar(b.inicio - fimDoClipe(a) + (puxa ? falta : 0), 3));

  for (const um of comGemeos(projeto, a, 'saida'))
    emprestar(um, 'saida', segundoDoArquivo(um, fimDoClipe(um) + depois));
  for (const um of comGemeos(projeto, b, 'entrada'))
    emprestar(um, 'entrada', segundoDoArquivo(um, um.inicio - arredondar(antes, 3)));
  return true;
}

/**
 * Gives both clips the edges back that a transition has moved, unless somebody has trimmed them since. True where the clips
 * met: they have to be joined again.
 */
export function devolverBordas(projeto: Pick<Projeto, 'trilhas'>, { a, b }: Emenda): boolean {
  durarComoAntes(a, b);
  const emendados = b.inicio <= fimDoClipe(a) + FRESTA;
  const emprestadas = [
    ...comGemeos(projeto, a, 'saida').map((clipe) => ({ clipe, borda: 'saida' as const })),
    ...comGemeos(projeto, b, 'entrada').map((clipe) => ({ clipe, borda: 'entrada' as const })),
  ].filter(({ clipe, borda }) => propria(clipe, borda) !== atual(clipe, borda));
  for (const { clipe, borda } of emprestadas) {
    porBorda(clipe, borda, propria(clipe, borda));
    const { [borda]: _, ...outra } = clipe._naPausa ?? {};
    if (Object.keys(outra).length) clipe._naPausa = outra;
    else delete clipe._naPausa;
  }
  return emendados && emprestadas.length > 0;
}

/**
 * The same before a cut, for the edges of the clip that it moves: on those that stay, words would be heard over each other.
 */
export function devolverAntesDoCorte(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipe }: ClipeNaTrilha,
  trechos: readonly Trecho[],
): void {
  const ficam = clipe._naPausa ? trechosNoAparo(clipe, trechos) : [];
  const [primeiro, ultimo] = [ficam[0], ficam.at(-1)];
  if (!primeiro || !ultimo) return;
  const emOrdem = trilha.clipes.toSorted(porInicio);
  const i = emOrdem.indexOf(clipe);
  const [antes, depois] = [emOrdem[i - 1], emOrdem[i + 1]];
  const [noComeco, noFim] = [primeiro.inicio > clipe.entrada, ultimo.fim < fimNoArquivo(clipe)];
  // Clips that don't pass into each other would come apart.
  const passam = (a: Clipe, b: Clipe): boolean => sobreposicao(a, b) > FRESTA;
  if (antes && noComeco && passam(antes, clipe)) devolverBordas(projeto, { a: antes, b: clipe });
  if (depois && noFim && passam(clipe, depois)) devolverBordas(projeto, { a: clipe, b: depois });
}

/** The same before the clip leaves whole, where those beside it are of one recording: they then meet as after a plain cut. */
export function devolverAntesDeSair(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipe }: ClipeNaTrilha,
): void {
  const emOrdem = trilha.clipes.toSorted(porInicio);
  const i = emOrdem.indexOf(clipe);
  const [antes, depois] = [emOrdem[i - 1], emOrdem[i + 1]];
  if (!antes || !depois || !daMesmaGravacao({ a: antes, b: depois })) return;
  devolverBordas(projeto, { a: antes, b: clipe });
  devolverBordas(projeto, { a: clipe, b: depois });
}

/**
 * Behind a cut: a transition whose clips only meet since then lies in the pause between them again, as far as `silencioDe`
 * tells of one in their file. Nothing else moves for it.
 */
export function assentarTransicoes(
  projeto: Pick<Projeto, 'trilhas'>,
  trilha: Trilha,
  silencioDe: (caminho: string) => Silencio | null,
): void {
  const emOrdem = trilha.clipes.toSorted(porInicio);
  const emendas = emOrdem
    .slice(1)
    .map((b, i) => ({ a: emOrdem[i]!, b }))
    .filter(
      ({ a, b }) => temTransicao(a) && Math.abs(sobreposicao(a, b)) <= FRESTA && daMesmaGravacao({ a, b }),
    );
  const caminhos = new Set(emendas.map(({ a }) => a.caminho));
  const silencios = new Map([...caminhos].map((caminho) => [caminho, silencioDe(caminho)]));
  for (const { a, b } of emendas) {
    const silencio = silencios.get(a.caminho);
    const cabe = Math.min(a.transicaoDuracao, espacoDaTransicao(trilha, a, b));
    const segundos = duracaoQueCabe(cabe, duracaoNaTimeline(a), duracaoNaTimeline(b));
    if (silencio) sobreporNaPausa(projeto, { a, b }, { segundos, silencio }, () => {});
  }
}

/** The clip, and what is linked to it and begins or ends with it, as the separated sound of a film does. */
function comGemeos(projeto: Pick<Projeto, 'trilhas'>, clipe: Clipe, borda: Borda): Clipe[] {
  const ligados = vinculadosA(projeto, [clipe]).map((ligado) => ligado.clipe);
  const gemeos = ligados.filter(
    (um) => emSincronia(clipe, um) && Math.abs(atual(um, borda) - atual(clipe, borda)) < MESMA_BORDA,
  );
  return [clipe, ...gemeos];
}

function atual(clipe: Clipe, borda: Borda): number {
  return borda === 'saida' ? fimNoArquivo(clipe) : clipe.entrada;
}

/** The edge without what a transition has added to the clip. A piece that was split off within that has no other edge. */
function propria(clipe: Clipe, borda: Borda): number {
  const { agora, antes = 0 } = clipe._naPausa?.[borda] ?? {};
  const resta = borda === 'saida' ? antes - clipe.entrada : fimNoArquivo(clipe) - antes;
  return agora === clipe[borda] && resta >= MENOR_CORTE ? antes : atual(clipe, borda);
}

function emprestar(clipe: Clipe, borda: Borda, segundo: number): void {
  const [agora, antes] = [arredondar(segundo, 6), atual(clipe, borda)];
  if (Math.abs(agora - antes) < TOLERANCIA) return;
  porBorda(clipe, borda, agora);
  clipe._naPausa = { ...clipe._naPausa, [borda]: { agora, antes } };
}

/** What the clip has played until now stays where it is. */
export function porBorda(clipe: Clipe, borda: Borda, segundo: number): void {
  const corte = { entrada: clipe.entrada, saida: clipe.saida, [borda]: segundo };
  const inicio = arredondar(tempoNaTimeline(clipe, corte.entrada), 6);
  Object.assign(clipe, movimentoAparado(clipe, corte), corte, { inicio });
}

/** Whether another file has recorded what the clip shows, and wouldn't go along with it: it is linked to nothing here. */
function deixaMicrofones(projeto: Pick<Projeto, 'trilhas'>, clipe: Clipe, { comSom }: Silencio): boolean {
  const trilha = projeto.trilhas.find(({ clipes }) => clipes.includes(clipe));
  if (!trilha || !comSom) return false;
  const juntos = criarGravadosJuntos(projeto, comSom)({ trilha, clipe });
  return juntos.some((um) => !clipe.grupo || um.clipe.grupo !== clipe.grupo);
}

/** Timeline seconds by which the clips may come closer before one speaks over the other. */
function folgaEntre({ a, b }: Emenda, silencio: Silencio): number {
  const [fim, comeco] = [fimNoArquivo(a), b.entrada];
  const [antes, depois] = [fim, comeco].map((t) =>
    silencio.ditas ? semDitas(silencio.ditas, t) : caladoEm(silencio, t),
  ) as [Trecho, Trecho];
  // Amid a sound of which nobody knows whether it speaks.
  if (!silencio.ditas && (antes.inicio === fim || depois.fim === comeco)) return Number.POSITIVE_INFINITY;
  const ultimo = tempoNaTimeline(a, Math.max(a.entrada, antes.inicio));
  const primeiro = tempoNaTimeline(b, Math.min(fimNoArquivo(b), depois.fim));
  return Math.max(0, fimDoClipe(a) - ultimo + primeiro - b.inicio - ENTRE_PALAVRAS);
}

/** The stretch around a second of the file in which nothing is heard, and nothing said. */
function caladoEm({ quieto, ditas }: Silencio, t: number): Trecho {
  const trecho = quieto.find(({ inicio, fim }) => inicio <= t && t <= fim) ?? { inicio: t, fim: t };
  const livre = semDitas(ditas ?? [], t);
  return { inicio: Math.max(trecho.inicio, livre.inicio), fim: Math.min(trecho.fim, livre.fim) };
}

/** Up to the words beside it; empty within a word. */
function semDitas(ditas: readonly Trecho[], t: number): Trecho {
  let [desde, ate] = [0, Number.POSITIVE_INFINITY];
  for (const { inicio, fim } of ditas) {
    if (inicio < t) desde = Math.max(desde, fim);
    if (fim > t) ate = Math.min(ate, inicio);
  }
  return { inicio: Math.min(t, desde), fim: Math.max(t, ate) };
}
