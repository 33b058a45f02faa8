// A transition between two pieces of one recording is made of what was cut out between them, so that no word is heard over
// another:
//
//     file        | um dois |  pause  | três quatro |
//     cut         | um dois |três quatro |
//     transition  | um dois ><três quatro |        both play on into the pause, and no word moves
//
// Two takes do the same, each into its own file, where the transition would else lie over the words beside the cut.
//
// Each clip notes the edge that it had before, which a plain cut gives back. Where words follow too closely, or a microphone
// beside the camera would be left behind, the clips share less than the transition lasts, and the second one's first picture
// stands for the rest.

import {
  type ClipeNaTrilha,
  type ComSom,
  criarGravadosJuntos,
  emSincronia,
  movimentoAparado,
  segundoDoArquivo,
  tempoNaTimeline,
  trechosNoAparo,
  vinculadosA,
} from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { arredondar, numero } from '../numeros.ts';
import { quemSoaSemSolo } from '../ouvidos.ts';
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
import type { SilencioPorArquivo } from '../silencio.ts';
import { duracaoQueCabe, espacoDaTransicao, sobreposicao, temTransicao } from '../transicoes.ts';
import { type Beira, type Borda, beiraDe, segundoDaBorda } from './beiras.ts';
import { durarComoAntes } from './durar-mais.ts';
import { puxarDesde } from './puxar.ts';

/** Two neighbours of a track, the earlier one first. */
type Emenda = { a: Clipe; b: Clipe };

/** An edge that a transition has moved to `agora`. Once the clip's own is another one, somebody has trimmed it since. */
export type BordaNaPausa = { agora: number; antes: number };

/** Seconds of the file that neither piece plays: pieces that meet in their file count as one that was only divided. */
const ENTRE_PEDACOS = 0.01;
/** Seconds of the file by which the edges of a film and of its sound may differ. */
const MESMA_BORDA = 0.01;
/** Seconds that stay between two words, which would otherwise run into each other. */
const ENTRE_PALAVRAS = 0.08;

/**
 * Whether a transition between them may be made of what was cut out there, as far as that is quiet: out of one recording, or out
 * of two takes that are both heard.
 */
export function passaPelaPausa(projeto: Pick<Projeto, 'trilhas'>, { a, b }: Emenda): boolean {
  if (daMesmaGravacao({ a, b })) return true;
  const cortadas = propria(a, 'saida') < numero(a._duracaoArquivo) - FRESTA || propria(b, 'entrada') > FRESTA;
  return cortadas && saoTomadas(projeto, { a, b });
}

/**
 * Lays the two over each other for so many seconds, which they play of what was cut out beside them, as far as their files are
 * quiet there. For what is missing, `puxar` moves `b` and all that follows earlier by so many seconds: no further than their
 * words leave room, and not at all where voice and picture would come apart. False where there is no such pause, and then nothing
 * is changed.
 */
export function sobreporNaPausa(
  projeto: Pick<Projeto, 'trilhas'>,
  { a, b }: Emenda,
  { segundos, silencioDe }: { segundos: number; silencioDe: SilencioPorArquivo },
  puxar: (segundos: number) => void,
): boolean {
  const beiras = passaPelaPausa(projeto, { a, b }) && beirasDe({ a, b }, silencioDe);
  const partes = beiras && (daMesmaGravacao({ a, b }) ? emMetades : entreTomadas)(beiras, segundos);
  if (!partes) return false;
  const [depois, antes] = partes;
  const folga = Math.max(0, beiras[0].dentro + beiras[1].dentro - ENTRE_PALAVRAS);
  const falta = Math.min(segundos - depois - antes, folga);
  const puxa = falta <= 0 || !deixaMicrofones(projeto, b, silencioDe(b.caminho)?.comSom);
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
  ].filter(({ clipe, borda }) => propria(clipe, borda) !== segundoDaBorda(clipe, borda));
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
  for (const { agora } of passagensCortadas({ trilha, clipe }, trechos))
    if (agora.a._naPausa?.saida ?? agora.b._naPausa?.entrada) devolverBordas(projeto, agora);
}

/**
 * Before a cut, too: takes that were pulled over each other for a transition meet again where this would come to lie over words.
 * `assentarTransicoes` then lays it in the pause that was cut out:
 *
 *     before  | um dois    ><    três |
 *     apart   | um dois      |      três |
 *     cut     | um dois ><três |
 */
export function separarAntesDoCorte(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipe }: ClipeNaTrilha,
  { trechos, silencioDe }: { trechos: readonly Trecho[]; silencioDe: SilencioPorArquivo },
): void {
  devolverAntesDoCorte(projeto, { trilha, clipe }, trechos);
  for (const { agora, cortada } of passagensCortadas({ trilha, clipe }, trechos)) {
    const { a, b } = agora;
    // Who has drawn one over the other wants them so.
    if (a._crossfadeAuto || daMesmaGravacao(agora) || !saoTomadas(projeto, agora)) continue;
    const comum = sobreposicao(a, b);
    const beiras = beirasDe(cortada, silencioDe);
    if (beiras && entreTomadas(beiras, comum)) puxarDesde(projeto, { trilha, clipe: b }, -comum);
  }
}

/**
 * The same before the clip leaves whole, unless a photo or a silent shot takes its place: those beside it then meet as after a
 * plain cut.
 */
export function devolverAntesDeSair(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipe }: ClipeNaTrilha,
): void {
  const emOrdem = trilha.clipes.toSorted(porInicio);
  const i = emOrdem.indexOf(clipe);
  const [antes, depois] = [emOrdem[i - 1], emOrdem[i + 1]];
  if (antes && depois && !passaPelaPausa(projeto, { a: antes, b: depois })) return;
  const emendar = (a: Clipe, b: Clipe): void => {
    if (devolverBordas(projeto, { a, b })) puxarDesde(projeto, { trilha, clipe: b }, -sobreposicao(a, b));
  };
  if (antes && (depois || antes._naPausa?.saida)) emendar(antes, clipe);
  if (depois && (antes || depois._naPausa?.entrada)) emendar(clipe, depois);
}

/**
 * Behind a cut: a transition whose clips only meet since then lies in the pause between them again, as far as `silencioDe`
 * tells of one in their files. Nothing else moves for it.
 */
export function assentarTransicoes(
  projeto: Pick<Projeto, 'trilhas'>,
  trilha: Trilha,
  silencioDe: SilencioPorArquivo,
): void {
  const emOrdem = trilha.clipes.toSorted(porInicio);
  const emendas = emOrdem
    .slice(1)
    .map((b, i) => ({ a: emOrdem[i]!, b }))
    .filter(({ a, b }) => temTransicao(a) && Math.abs(sobreposicao(a, b)) <= FRESTA)
    .filter((emenda) => passaPelaPausa(projeto, emenda));
  const caminhos = new Set(emendas.flatMap(({ a, b }) => [a.caminho, b.caminho]));
  const silencios = new Map([...caminhos].map((caminho) => [caminho, silencioDe(caminho)]));
  for (const { a, b } of emendas) {
    const cabe = Math.min(a.transicaoDuracao, espacoDaTransicao(trilha, a, b));
    const segundos = duracaoQueCabe(cabe, duracaoNaTimeline(a), duracaoNaTimeline(b));
    sobreporNaPausa(
      projeto,
      { a, b },
      { segundos, silencioDe: (caminho) => silencios.get(caminho) },
      () => {},
    );
  }
}

/** Whether both play one recording, and `b` something later of it. */
function daMesmaGravacao({ a, b }: Emenda): boolean {
  return a.caminho === b.caminho && andam({ a, b }) && propria(b, 'entrada') >= propria(a, 'saida');
}

/** Whether both are heard, where they don't play one recording. */
function saoTomadas({ trilhas }: Pick<Projeto, 'trilhas'>, { a, b }: Emenda): boolean {
  return andam({ a, b }) && [a, b].every(quemSoaSemSolo(trilhas));
}

function andam({ a, b }: Emenda): boolean {
  return ![a, b].some((clipe) => clipe.reverso || tempoParado(clipe));
}

/** The passages into a clip and out of it that a cut trims, as they are now and as it leaves them. */
function passagensCortadas(
  { trilha, clipe }: ClipeNaTrilha,
  trechos: readonly Trecho[],
): { agora: Emenda; cortada: Emenda }[] {
  const ficam = trechosNoAparo(clipe, trechos);
  const [primeiro, ultimo] = [ficam[0], ficam.at(-1)];
  if (!primeiro || !ultimo) return [];
  const emOrdem = trilha.clipes.toSorted(porInicio);
  const i = emOrdem.indexOf(clipe);
  const [antes, depois] = [emOrdem[i - 1], emOrdem[i + 1]];
  const [noComeco, noFim] = [primeiro.inicio > clipe.entrada, ultimo.fim < fimNoArquivo(clipe)];
  const resto = { ...clipe, entrada: primeiro.inicio, saida: ultimo.fim };
  return [
    ...(antes && noComeco ? [{ agora: { a: antes, b: clipe }, cortada: { a: antes, b: resto } }] : []),
    ...(depois && noFim ? [{ agora: { a: clipe, b: depois }, cortada: { a: resto, b: depois } }] : []),
    // Clips that don't pass into each other would come apart.
  ].filter(({ agora }) => sobreposicao(agora.a, agora.b) > FRESTA);
}

/** Null where it can't be told of both. */
function beirasDe({ a, b }: Emenda, silencioDe: SilencioPorArquivo): Beiras | null {
  const [deA, deB] = [silencioDe(a.caminho), silencioDe(b.caminho)];
  if (!deA || !deB) return null;
  const [fim, comeco] = [fimNoArquivo(a), b.entrada];
  const metade = Math.max(0, comeco - fim - ENTRE_PEDACOS) / 2;
  const [ate, de] = daMesmaGravacao({ a, b })
    ? [fim + metade, comeco - metade]
    : [numero(a._duracaoArquivo), 0];
  return [beiraDe(a, 'saida', { silencio: deA, ate }), beiraDe(b, 'entrada', { silencio: deB, ate: de })];
}

/** At the end of the first clip, and at the start of the second. */
type Beiras = readonly [Beira, Beira];

/** For how long the first clip plays on, and by how much earlier the second one begins. */
type Partes = [depois: number, antes: number];

function emMetades([a, b]: Beiras, segundos: number): Partes {
  return [Math.min(segundos / 2, a.fora), Math.min(segundos / 2, b.fora)];
}

/**
 * One gives more where the other can't. Null where the transition lies over no word anyway, and where both takes are played
 * up to the sound or to the end of their files.
 */
function entreTomadas([a, b]: Beiras, segundos: number): Partes | null {
  if (Math.min(a.dentro, b.dentro) >= segundos || a.fora + b.fora < TOLERANCIA) return null;
  const depois = Math.min(a.fora, Math.max(segundos / 2, segundos - b.fora));
  return [depois, Math.min(b.fora, segundos - depois)];
}

/** The clip, and what is linked to it and begins or ends with it, as the separated sound of a film does. */
function comGemeos(projeto: Pick<Projeto, 'trilhas'>, clipe: Clipe, borda: Borda): Clipe[] {
  const ligados = vinculadosA(projeto, [clipe]).map((ligado) => ligado.clipe);
  const gemeos = ligados.filter(
    (um) =>
      emSincronia(clipe, um) &&
      Math.abs(segundoDaBorda(um, borda) - segundoDaBorda(clipe, borda)) < MESMA_BORDA,
  );
  return [clipe, ...gemeos];
}

/** The edge without what a transition has added to the clip. A piece that was split off within that has no other edge. */
function propria(clipe: Clipe, borda: Borda): number {
  const { agora, antes = 0 } = clipe._naPausa?.[borda] ?? {};
  const resta = borda === 'saida' ? antes - clipe.entrada : fimNoArquivo(clipe) - antes;
  return agora === clipe[borda] && resta >= MENOR_CORTE ? antes : segundoDaBorda(clipe, borda);
}

function emprestar(clipe: Clipe, borda: Borda, segundo: number): void {
  const [agora, antes] = [arredondar(segundo, 6), segundoDaBorda(clipe, borda)];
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
function deixaMicrofones(projeto: Pick<Projeto, 'trilhas'>, clipe: Clipe, comSom?: ComSom): boolean {
  const trilha = projeto.trilhas.find(({ clipes }) => clipes.includes(clipe));
  if (!trilha || !comSom) return false;
  const juntos = criarGravadosJuntos(projeto, comSom)({ trilha, clipe });
  return juntos.some((um) => !clipe.grupo || um.clipe.grupo !== clipe.grupo);
}
