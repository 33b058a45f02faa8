// Teaching and forgetting. What can't be learned from is passed over without a word: the person was
// editing, not teaching.

import { chaveFrase, normalizar } from '../fonetica.ts';
import { type Aprendizado, type Correcao, contar, interpretar, type Termo } from './estado.ts';

export const MENOR_TERMO = 2;
export const MAIOR_FORMA = 60;
const LINHAS_DO_HISTORICO = 200;

/** `ouvido` is what recognition wrote in its place. */
export function ensinarTermo(estado: Aprendizado, termo: string, ouvido = '', quando = Date.now()): void {
  const item = contarTermo(estado, termo, ouvido, quando);
  if (item) item.aMao = true;
}

/** Null for what is too short to be a term. */
export function contarTermo(
  estado: Aprendizado,
  termo: string,
  ouvido = '',
  quando = Date.now(),
): Termo | null {
  const correto = semPontuacao(termo);
  const variante = semPontuacao(ouvido);
  if (correto.length < MENOR_TERMO) return null;
  const item = estado.lexico.get(correto) ?? { contagem: 0, variantes: new Map(), quando: 0 };
  estado.lexico.set(correto, item);
  item.contagem++;
  item.quando = quando;
  if (variante && normalizar(variante) !== normalizar(correto)) contar(item.variantes, variante);
  return item;
}

/**
 * Says whether there was something to learn. With a context the correction is kept for that context alone:
 * a general one beside it would win everywhere, having no context to lose by.
 */
export function ensinarCorrecao(
  estado: Aprendizado,
  ouvido: string,
  correto: string,
  contexto: string | null = null,
): boolean {
  const de = semPontuacao(ouvido);
  const para = semPontuacao(correto);
  if (!chaveFrase(de) || !para || normalizar(de) === normalizar(para)) return false;
  if (!curta(de) || !curta(para)) return false;
  const quando = Date.now();
  guardarCorrecao(estado, { ouvido: de, correto: para, contexto, quando }).aMao = true;
  ensinarTermo(estado, para, de, quando);
  return true;
}

/** Both forms without punctuation. */
export function guardarCorrecao(
  estado: Aprendizado,
  { ouvido, correto, contexto, quando }: Pick<Correcao, 'ouvido' | 'correto' | 'contexto' | 'quando'>,
): Correcao {
  const lugar = contexto && normalizar(contexto) ? contexto : null;
  const chave = chaveDaCorrecao(ouvido, lugar);
  const antiga = estado.correcoes.get(chave);
  const correcao = {
    ...antiga,
    ouvido,
    correto,
    contexto: lugar,
    contagem: (antiga?.contagem ?? 0) + 1,
    quando,
  };
  estado.correcoes.set(chave, correcao);
  estado.historico.unshift({ tipo: 'correcao', de: ouvido, para: correto, contexto: lugar, quando });
  estado.historico.splice(LINHAS_DO_HISTORICO);
  return correcao;
}

export function chaveDaCorrecao(ouvido: string, contexto: string | null): string {
  const som = chaveFrase(ouvido);
  return contexto ? `${som}|${chaveFrase(contexto).slice(0, 12)}` : som;
}

/** Anything longer is a sentence, not a term. */
export function curta(forma: string): boolean {
  return semPontuacao(forma).length <= MAIOR_FORMA;
}

/** With the corrections that lead to it: their number, or null for a term that wasn't known. */
export function esquecerTermo(estado: Aprendizado, termo: string): number | null {
  if (!estado.lexico.delete(termo)) return null;
  const dele = [...estado.correcoes].filter(([, { correto }]) => correto === termo);
  for (const [chave] of dele) estado.correcoes.delete(chave);
  estado.historico = estado.historico.filter(({ para }) => para !== termo);
  return dele.length;
}

/** How well the person's recordings are understood stays: it says nothing about their words. */
export function esquecerTudo(estado: Aprendizado): void {
  const { lexico, correcoes, historico, estilo } = interpretar({});
  Object.assign(estado, { lexico, correcoes, historico, estilo });
}

const ABRE = /[\s"'“”‘’«»([{¿¡]/;
const FECHA = /[\s"'“”‘’«».,;:!?…)\]}]/;

/** Punctuation belongs to the sentence, not to the term. */
export function semPontuacao(texto: string): string {
  let inicio = 0;
  let fim = texto.length;
  // Letter by letter: as one pattern, the end takes minutes on a long row of dots.
  while (inicio < fim && ABRE.test(texto[inicio]!)) inicio++;
  while (fim > inicio && FECHA.test(texto[fim - 1]!)) fim--;
  return texto.slice(inicio, fim);
}
