// Shortens a spoken phrase to a title. Words are only removed, never changed or added.

import { semAcento } from '../../../../comum/acentos.ts';
import { juntarPalavras, palavrasDe } from '../../../../comum/palavras.ts';

/** The tables of words are written as `norm` gives them. */
const ABERTURAS = new Set([
  ...'entao bom olha gente pessoal galera tipo ai assim ne fala oi ola bora certo beleza bem agora ta'.split(
    ' ',
  ),
  ...['e ai', 'vamos la', 'entao ta'],
]);

const FRACAS_NO_FIM = new Set([
  ...'nao de da do das dos que e a o as os em na no nas nos para pra por com um uma'.split(' '),
  ...'se mas ou como eu voce vai vou ja ainda so mais muito'.split(' '),
]);

const CONJUNCOES = new Set(['e', 'mas', 'porque', 'quando', 'pois']);

const MENOS_PALAVRAS = 3;

/** Lower case, without accents, and with one blank in place of all that is no letter or digit. */
export function norm(texto: string): string {
  return semAcento(texto)
    .replace(/[^a-z0-9\p{sc=Han}\p{sc=Hang}ぁ-ヿ]+/gu, ' ')
    .trim();
}

export function encurtar(frase: string, limite = 8): string {
  const oracao = primeiraOracao(semAberturas(palavrasDe(frase)));
  // A short question stays whole.
  const palavras = cortar(oracao, oracao.at(-1)?.match(/[?？]$/) ? limite + 3 : limite);
  while (palavras.length > MENOS_PALAVRAS && FRACAS_NO_FIM.has(norm(palavras.at(-1)!))) palavras.pop();
  return juntarPalavras(palavras)
    .trimEnd()
    .replace(/[,:;、，：；]+$/, '')
    .replace(/[.。]+$/, '')
    .trim();
}

/** Whether the phrase goes on right behind its title, which then promises what it doesn't say: "it costs about". */
export function paraNoMeio(titulo: string, frase: string): boolean {
  const resto = frase.slice(frase.indexOf(titulo) + titulo.length);
  const [, seguinte] = /^\s+(\S+)/.exec(resto) ?? [];
  return seguinte !== undefined && !CONJUNCOES.has(norm(seguinte));
}

function semAberturas(palavras: readonly string[]): readonly string[] {
  let resto = palavras;
  for (let vez = 0; vez < 3 && resto.length > MENOS_PALAVRAS; vez++) {
    const quantas = [2, 1].find((n) => ABERTURAS.has(resto.slice(0, n).map(norm).join(' ')));
    resto = resto.slice(quantas ?? 0);
  }
  return resto;
}

/** A question mark ends no clause: a question is a hook. */
function primeiraOracao(palavras: readonly string[]): readonly string[] {
  const fim = palavras.findIndex((palavra, i) => i >= 2 && /[.!;…。！；]$/.test(palavra));
  return fim < 0 ? palavras : palavras.slice(0, fim + 1);
}

/** After the last comma within the limit, else before the last conjunction, else at the limit. */
function cortar(palavras: readonly string[], limite: number): string[] {
  const cabem = palavras.slice(0, limite);
  if (palavras.length <= limite) return cabem;
  const virgula = cabem.findLastIndex((palavra) => /[,:、，：\s]$/.test(palavra));
  if (virgula >= 2) return cabem.slice(0, virgula + 1);
  const conjuncao = cabem.findLastIndex((palavra) => CONJUNCOES.has(norm(palavra)));
  return conjuncao >= 4 ? cabem.slice(0, conjuncao) : cabem;
}
