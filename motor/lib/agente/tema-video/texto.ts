// A ready text as a script: its sentences become scenes, and each scene's words search for its pictures. Nothing
// of it leaves the machine.

import { comecoDe, emUmaLinha } from '../../../../comum/texto.ts';
import { FalhaTema } from './falha.ts';

export type Cena = {
  /** What is narrated. */
  fala: string;
  /** What footage is searched for by. */
  busca: string;
};

export type Roteiro = {
  titulo: string;
  cenas: Cena[];
  fonte: 'texto' | 'ia';
  /** The closing call to action, of a written script. */
  chamada?: string | null;
};

export const MAX_CENAS = 12;
export const LETRAS_DO_TITULO = 80;
const LETRAS_DO_TEXTO = 4000;
/** A scene that is shorter takes the next sentence, as long as both stay under the second figure. */
const CENA_CURTA = 60;
const CENA_JUNTA = 140;

/** Ends at its marks and a closing quote. The dot of "1.500" or "quobrin.com" ends nothing. */
const FRASE = /(?:[^.!?…。！？]|(?<=[\p{L}\p{N}])\.(?=[\p{L}\p{N}]))+(?:[.!?…。！？]+["”'」』]?|$)/gu;

/** Chinese and Japanese write no blanks, and say about three times as much with each sign. */
const SEM_ESPACO = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}。！？」』]/u;
const LETRAS_POR_SINAL = 3;

// biome-ignore format: as running text
const PALAVRAS_VAZIAS = new Set(`
  a o as os um uma uns umas de do da dos das em no na nos nas por para pra com sem que e é ou se mais menos muito
  muita seu sua seus suas meu minha nosso nossa isso isto esse essa este esta aquele aquela ao aos à às como quando
  onde porque também já não sim mas foi ser ter tem vai vou você vocês ele ela eles elas eu nós the and of to in for
  with on is are you your it this that how los las una del con por qué cómo para está les des une est pas pour avec dans
  qui sur vous nous votre comment der die das und ist nicht ein eine einen mit für von auf den dem wie man sie ihr ihre
  wir gli che non per della nel sono come più yang dan untuk dengan ini itu dari tidak adalah anda cara
  怎么 什么 如何 为什么 可以 我们 你们 这个
`.trim().split(/\s+/));

export function roteiroDeTexto(bruto: string): Roteiro {
  const texto = emUmaLinha(bruto);
  if (texto.length > LETRAS_DO_TEXTO)
    throw new FalhaTema(
      'longo',
      `o roteiro tem ${texto.length} caracteres (máximo ${LETRAS_DO_TEXTO}) — divida em dois vídeos`,
    );
  const frases = Array.from(texto.matchAll(FRASE), ([frase]) => frase.trim()).filter(temPalavra);
  const [primeira] = frases;
  if (!primeira)
    throw new FalhaTema('vazio', 'o roteiro está vazio — escreva o texto da narração ou passe um tema');
  return {
    titulo: comecoDe(primeira, LETRAS_DO_TITULO),
    cenas: emCenas(frases).map((fala) => ({ fala, busca: palavrasDeBusca(fala) })),
    fonte: 'texto',
  };
}

/** The longest words that say what a sentence is about. */
export function palavrasDeBusca(frase: string, quantas = 3): string {
  const palavras = emPalavras(frase.normalize('NFC').toLowerCase()).filter(
    (palavra) => tamanho(palavra) > 2 && !PALAVRAS_VAZIAS.has(palavra),
  );
  return [...new Set(palavras)]
    .sort((a, b) => tamanho(b) - tamanho(a))
    .slice(0, quantas)
    .join(' ');
}

function emPalavras(texto: string): string[] {
  const escritas = texto.replace(/[^\p{L}\p{N}\s-]/gu, ' ').split(/\s+/);
  return escritas.flatMap((escrita) => {
    if (!SEM_ESPACO.test(escrita)) return [escrita];
    // Endings and particles are written in hiragana alone.
    return Array.from(SEPARADOR.segment(escrita), ({ segment }) => segment).filter(
      (palavra) => !/^\p{Script=Hiragana}+$/u.test(palavra),
    );
  });
}

/** It parts Chinese as well. */
const SEPARADOR = new Intl.Segmenter('ja', { granularity: 'word' });

/** In letters of a language that is spelled. */
function tamanho(texto: string): number {
  const letras = (sinal: string): number => {
    if (SEM_ESPACO.test(sinal)) return LETRAS_POR_SINAL;
    // A Korean sign is a syllable.
    return /\p{Script=Hangul}/u.test(sinal) ? 2 : sinal.length;
  };
  return Array.from(texto, letras).reduce((soma, quantas) => soma + quantas, 0);
}

function juntar(antes: string, depois: string): string {
  return SEM_ESPACO.test(antes.at(-1) ?? '') ? antes + depois : `${antes} ${depois}`;
}

/** A voice can make nothing of a sign that stands alone. */
function temPalavra(frase: string): boolean {
  return /[\p{L}\p{N}]/u.test(frase);
}

function emCenas(frases: readonly string[]): string[] {
  const cenas: string[] = [];
  for (const frase of frases) {
    const anterior = cenas.at(-1);
    if (anterior && tamanho(anterior) < CENA_CURTA && tamanho(anterior) + tamanho(frase) < CENA_JUNTA)
      cenas[cenas.length - 1] = juntar(anterior, frase);
    else cenas.push(frase);
  }
  while (cenas.length > MAX_CENAS) {
    const pares = cenas.slice(1).map((cena, i) => tamanho(cenas[i]!) + tamanho(cena));
    const menor = pares.indexOf(Math.min(...pares));
    cenas.splice(menor, 2, juntar(cenas[menor]!, cenas[menor + 1]!));
  }
  return cenas;
}
