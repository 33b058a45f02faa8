// Makes timed words of whisper's tokens, and holds them to the sound.

import { arredondar, limitar } from '../../../../comum/numeros.ts';
import { escritaSemBrancos, fimDeFrase, palavrasDe } from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { comVozDe, sobreposicao, type Trecho } from './fala.ts';
import type { Segmento, Token } from './whisper.ts';

/** `[MÚSICA]` and `(risos)`: what whisper notes about the sound. */
const ANOTACAO = /\[[^\]]*\]|\([^)]*\)/g;
const CONTROLE = /^\s*(?:\[_[A-Z]+_?\d*\]|<\|[^|]*\|>)\s*$/;
const LETRA = /[\p{L}\p{N}]/u;

export function limparTexto(texto: string): string {
  return texto.replace(ANOTACAO, ' ').replace(/\s+/g, ' ').trim();
}

/** While it is put together. */
type Montada = PalavraCronometrada & {
  /** The first and the last moment at which whisper's attention found it, in seconds. */
  primeiro?: { instante: number; texto: string };
  ultimo?: number;
  /** Said in one breath with the word before, as far as the text tells. */
  seguida?: boolean;
};

/** Seconds with three decimals. */
export function agruparPalavras(segmentos: readonly Segmento[]): PalavraCronometrada[] {
  const palavras: Montada[] = [];
  for (const segmento of segmentos) juntarTokens(palavras, segmento);
  cronometrar(palavras);
  return palavras
    .filter(({ texto }) => texto.trim())
    .map(({ texto, de, ate }) => ({
      texto,
      de,
      // After a long pause whisper may give all words of a segment one instant: they stay.
      ate: ate > de ? ate : arredondar(de + 0.08, 3),
    }));
}

function juntarTokens(palavras: Montada[], { tokens }: Segmento): void {
  const ditos = tokens.filter(({ text }) => !CONTROLE.test(text));
  const comDtw = dtwConfiavel(ditos);
  let novoSegmento = true;
  let branco = false;
  const limpos = semAnotacoes(ditos);
  const comecos = comecosSemBranco(limpos.map(({ text }) => text).join(''));
  let lugar = 0;
  for (const token of limpos) {
    const texto = token.text.trim();
    const comeca = comecos.has(lugar);
    lugar += token.text.length;
    if (!texto) {
      branco = true;
      continue;
    }
    const temLetra = LETRA.test(texto);
    const instante = comDtw && token.t_dtw >= 0 && temLetra ? token.t_dtw / 100 : null;
    const ate = arredondar(token.offsets.to / 1000, 3);
    const anterior = palavras.at(-1);
    const separada = /^\s/.test(token.text) || (branco && temLetra);
    const continua = anterior && !separada && !comecaSemBranco(anterior.texto, texto, novoSegmento || comeca);
    const palavra: Montada = continua
      ? anterior
      : { texto: '', de: arredondar(token.offsets.from / 1000, 3), ate };
    if (!continua) palavras.push(palavra);
    if (anterior && !continua) {
      if (separada || novoSegmento) anterior.texto = fimDeFrase(anterior.texto, texto);
      else palavra.seguida = LETRA.test(anterior.texto.at(-1)!);
    }
    palavra.texto += continua ? token.text : texto;
    if (instante === null) palavra.ate = ate;
    else {
      palavra.primeiro ??= { instante, texto };
      palavra.ultimo = instante;
    }
    novoSegmento = false;
    branco = false;
  }
}

/** The places in a segment's text at which words begin, if it may hold some that no blank announces. */
function comecosSemBranco(texto: string): Set<number> {
  const comecos = new Set<number>();
  if (!escritaSemBrancos(texto)) return comecos;
  let lugar = 0;
  for (const palavra of palavrasDe(texto)) {
    lugar = texto.indexOf(palavra.trimEnd(), lugar);
    comecos.add(lugar);
    lugar += palavra.trimEnd().length;
  }
  return comecos;
}

/** A closing mark belongs to the word before, also where whisper begins a segment with it. */
function comecaSemBranco(anterior: string, texto: string, comeca: boolean): boolean {
  return comeca && escritaSemBrancos(anterior + texto) && !/^[\p{Pe}\p{Pf}\p{Po}]/u.test(texto);
}

/** An annotation may be cut into several tokens: it is found in the joined text. */
function semAnotacoes(tokens: readonly Token[]): Token[] {
  const texto = tokens.map(({ text }) => text).join('');
  const anotacoes = [...texto.matchAll(ANOTACAO)].map(({ 0: dita, index }) => ({
    de: index,
    ate: index + dita.length,
  }));
  let de = 0;
  return tokens.filter(({ text }) => {
    const lugar = { de, ate: de + text.length };
    de = lugar.ate;
    return !anotacoes.some((anotacao) => sobreposicao(anotacao, lugar) > 0);
  });
}

/**
 * Whisper can say when its attention was at each token. Where text and sound don't belong together, as in
 * an invented sentence, it puts dozens of tokens on one instant.
 */
function dtwConfiavel(tokens: readonly Token[]): boolean {
  const instantes = tokens.filter(({ text, t_dtw }) => t_dtw >= 0 && LETRA.test(text)).map((t) => t.t_dtw);
  if (instantes.length < 3) return instantes.length > 0;
  return (
    new Set(instantes).size >= instantes.length * 0.75 &&
    instantes.every((instante, i) => instante >= (instantes[i - 1] ?? 0) - 5)
  );
}

/** Places the words whose last moment is known; how long they take is estimated, so that pauses stay pauses. */
function cronometrar(palavras: Montada[]): void {
  let fimAnterior = 0;
  for (const palavra of palavras) {
    const { primeiro, ultimo } = palavra;
    if (!primeiro || ultimo === undefined) continue;
    // One letter of such a script may be a syllable or two, and a word begins with its first token.
    const comeco = escritaSemBrancos(palavra.texto) ? primeiro : { instante: ultimo, texto: palavra.texto };
    const porLetra = palavra.seguida ? 0.25 : 0.05;
    const falada = limitar([...comeco.texto].length * porLetra, 0.1, 0.6);
    palavra.de = arredondar(Math.max(comeco.instante - falada, fimAnterior), 3);
    palavra.ate = arredondar(ultimo, 3);
    fimAnterior = ultimo;
  }
}

const MENOR_PALAVRA = 0.04;

export type Coladas = { palavras: PalavraCronometrada[]; aparadas: number; descartadas: number };

/** Trims words to the speech under them, and drops those that lie over silence: nobody said them. */
export function colarNoSom(energia: readonly number[], palavras: readonly PalavraCronometrada[]): Coladas {
  const fala = comVozDe(energia);
  const coladas: Coladas = { palavras: [], aparadas: 0, descartadas: 0 };
  for (const palavra of palavras) {
    const trecho = trechoDe(palavra, fala);
    if (!trecho) {
      coladas.descartadas++;
      continue;
    }
    const de = arredondar(Math.max(palavra.de, trecho.de), 3);
    const ate = arredondar(Math.min(palavra.ate, trecho.ate), 3);
    const curta = ate - de < MENOR_PALAVRA - 1e-9;
    if (!curta && (de !== palavra.de || ate !== palavra.ate)) coladas.aparadas++;
    coladas.palavras.push(
      curta ? { ...palavra, ate: arredondar(palavra.de + MENOR_PALAVRA, 3) } : { ...palavra, de, ate },
    );
  }
  return coladas;
}

/** The speech that a word belongs to. */
function trechoDe(palavra: PalavraCronometrada, fala: readonly Trecho[]): Trecho | null {
  const tocados = fala.filter((trecho) => sobreposicao(trecho, palavra) > 1e-9);
  const [primeiro] = tocados;
  if (!primeiro) return null;
  // What stands for several words goes on after a breath.
  if (escritaSemBrancos(palavra.texto)) return { de: primeiro.de, ate: tocados.at(-1)!.ate };
  return tocados.reduce((maior, trecho) =>
    sobreposicao(trecho, palavra) > sobreposicao(maior, palavra) ? trecho : maior,
  );
}
