// How alike two texts sound in Brazilian Portuguese. Speech recognition writes a name that it doesn't know
// with other letters, or as two words, but it keeps the sound.

import { limitar } from './numeros.ts';

/**
 * Sounds and the letter that stands for each, applied in this order. Letters still to be read are lower
 * case, sounds upper case: what one rule has written, no later one reads again.
 */
const REGRAS: readonly (readonly [letras: RegExp, som: string])[] = [
  [/lh/g, 'L'],
  [/nh/g, 'N'],
  [/ch/g, 'X'],
  [/sh/g, 'X'],
  [/ss/g, 'S'],
  [/sc(?=[ei])/g, 'S'],
  [/x(?=[cs])/g, 'S'],
  [/qu(?=[ei])/g, 'K'],
  [/gu(?=[ei])/g, 'G'],
  [/q/g, 'K'],
  [/c(?=[ei])/g, 'S'],
  [/[ck]/g, 'K'],
  [/g(?=[ei])/g, 'J'],
  [/j/g, 'J'],
  [/z/g, 'S'],
  [/rr/g, 'R'],
  [/[wv]/g, 'V'],
  [/y/g, 'I'],
  [/ph/g, 'F'],
  [/h/g, ''],
  [/[ei]+/g, 'E'],
  [/[ou]+/g, 'O'],
  [/a+/g, 'A'],
];

/** What a comparison needs to know of a text. */
export type Som = {
  /** Empty when nothing in the text can be heard. */
  normal: string;
  chave: string;
  /** What each sound weighs in the key: half for a vowel, one for a consonant, as often as it is there. */
  metades: Uint8ClampedArray;
};

/** Only unaccented small letters, digits and the white space between them. */
export function normalizar(texto: string): string {
  return texto
    .normalize('NFD')
    .toLowerCase()
    .replace(/[^a-z0-9\s]/g, '')
    .replace(/[\xa0\u202f]/g, ' ')
    .trim();
}

/** The sounds of a word: "quero" gives KERO. */
export function chave(palavra: string): string {
  return chaveDaNormal(normalizar(cedilhaComoS(palavra)));
}

/** The sounds of all its words in a row, so that a name written as two words sounds like itself. */
export function chaveFrase(frase: string): string {
  return normalizar(cedilhaComoS(frase)).split(/\s+/).map(chaveDaNormal).join('');
}

/** Letters to change, put in or take out; `teto` + 1 for anything above `teto`. */
export function distancia(a: string, b: string, teto = 99): number {
  if (a === b) return 0;
  if (Math.abs(a.length - b.length) > teto) return teto + 1;
  return Math.min(custoDeEdicao(a, b, 1, teto), teto + 1);
}

/** From 0 to 1; anything below `piso` is given as 0, and found out much sooner. */
export function semelhanca(a: string, b: string, piso = 0): number {
  return semelhancaDeSons(somDe(a), somDe(b), piso);
}

const MEMORIA = 50_000;
const lembrados = new Map<string, Som>();

/** Remembered: the words of an archive come back thousands of times in every search. */
export function somDe(texto: string): Som {
  const lembrado = lembrados.get(texto);
  if (lembrado) return lembrado;
  const chave = chaveFrase(texto);
  const som = { normal: normalizar(texto), chave, metades: metadesDe(chave) };
  if (lembrados.size >= MEMORIA) lembrados.clear();
  // Long texts would fill it, and hardly come back.
  if (texto.length < 40) lembrados.set(texto, som);
  return som;
}

/** As `semelhanca`, for whoever compares the same texts with many others. */
export function semelhancaDeSons(a: Som, b: Som, piso = 0): number {
  if (!a.normal || !b.normal) return 0;
  if (a.normal === b.normal) return 1;
  const sons = Math.max(a.chave.length, b.chave.length, 1);
  const letras = Math.max(a.normal.length, b.normal.length);
  const nota = (sonsTrocados: number, letrasTrocadas: number) => {
    const soma = 0.8 * (1 - sonsTrocados / sons) + 0.2 * (1 - letrasTrocadas / letras);
    return soma < piso ? 0 : limitar(soma, 0, 1);
  };
  if (nota(distanciaMinima(a, b), 0) === 0) return 0;
  // The letters make up for a fifth at most. A little more, so that no rounding ends the count too early.
  const teto = ((1 - piso) / 0.8) * sons + 0.01;
  const sonsTrocados = custoDeEdicao(a.chave, b.chave, METADES, 2 * teto) / 2;
  if (nota(sonsTrocados, 0) === 0) return 0;
  return nota(sonsTrocados, distancia(semEspacos(a.normal), semEspacos(b.normal)));
}

/** Before the accents go: without its cedilla, ç would sound like k. */
function cedilhaComoS(texto: string): string {
  return texto.replace(/ç|c\u0327/gi, 's');
}

function chaveDaNormal(palavra: string): string {
  const sons = REGRAS.reduce((lida, [letras, som]) => lida.replace(letras, som), palavra);
  return sons.toUpperCase().replace(/(.)\1+/g, '$1');
}

function semEspacos(texto: string): string {
  return texto.replace(/\s+/g, '');
}

const [A, E, O] = [65, 69, 79];

/** What a consonant costs where a vowel costs 1: the recogniser adds and drops weak vowels all the time. */
const METADES = 2;

function preco(som: number, consoante: number): number {
  return som === A || som === E || som === O ? 1 : consoante;
}

let linha = new Uint32Array(64);

/**
 * The least that turns one text into the other, where of two exchanged letters the higher price counts.
 * Stops early, with some higher number, once it must exceed `teto`.
 */
function custoDeEdicao(a: string, b: string, consoante: number, teto: number): number {
  // What the letters of `a` read so far cost against each beginning of `b`: one row of the table, written
  // over the one before. This runs millions of times for a long recording, hence the plain loops and the
  // one place for all rows.
  if (linha.length <= b.length) linha = new Uint32Array(2 * b.length);
  linha[0] = 0;
  for (let j = 0; j < b.length; j++) linha[j + 1] = linha[j]! + preco(b.charCodeAt(j), consoante);
  for (let i = 0; i < a.length; i++) {
    const letra = a.charCodeAt(i);
    const pesoA = preco(letra, consoante);
    let antes: number = linha[0]!;
    let menor = antes + pesoA;
    linha[0] = menor;
    for (let j = 0; j < b.length; j++) {
      const outra = b.charCodeAt(j);
      const pesoB = preco(outra, consoante);
      const troca = letra === outra ? 0 : Math.max(pesoA, pesoB);
      const acima = linha[j + 1]!;
      const custo = Math.min(antes + troca, acima + pesoA, linha[j]! + pesoB);
      linha[j + 1] = custo;
      antes = acima;
      menor = Math.min(menor, custo);
    }
    if (menor > teto) return menor;
  }
  return linha[b.length]!;
}

/**
 * At a glance, and never above the real one: whatever one key has more of than the other must go or change.
 * Seldom does a pair need a closer look.
 */
function distanciaMinima(a: Som, b: Som): number {
  let diferenca = 0;
  let saldo = 0;
  for (let som = 0; som < SONS; som++) {
    const sobra = a.metades[som]! - b.metades[som]!;
    diferenca += Math.abs(sobra);
    saldo += sobra;
  }
  // The greater of both surpluses, and then from halves to the whole.
  return (diferenca + Math.abs(saldo)) / 2 / 2;
}

/** By place in the alphabet. Digits fall in with some consonants: the glance is less sharp there. */
const SONS = 27;

function metadesDe(chave: string): Uint8ClampedArray {
  const peso = new Uint8ClampedArray(SONS);
  for (let i = 0; i < chave.length; i++) {
    const som = chave.charCodeAt(i);
    peso[som % 32]! += preco(som, METADES);
  }
  return peso;
}
