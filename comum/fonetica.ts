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
  /** One bit for each consonant in the key. */
  consoantes: number;
};

/** Only unaccented small letters, digits and the white space between them. */
export function normalizar(texto: string): string {
  return texto
    .normalize('NFD')
    .toLowerCase()
    .replace(/[^a-z0-9\s]/g, '')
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
  return Math.min(
    custoDeEdicao(a, b, () => 1, teto),
    teto + 1,
  );
}

/** Between two keys. A vowel counts half: the recogniser adds and drops weak ones all the time. */
export function distanciaFonetica(a: string, b: string): number {
  return custoDeEdicao(a, b, pesoDoSom);
}

/** From 0 to 1. Where only likenesses from `piso` on matter, lower ones may come as 0, which is much quicker. */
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
  const som = { normal: normalizar(texto), chave, consoantes: consoantesDe(chave) };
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
  const nota = (sonsTrocados: number, letrasTrocadas: number) =>
    limitar(0.8 * (1 - sonsTrocados / sons) + 0.2 * (1 - letrasTrocadas / letras), 0, 1);
  if (nota(distanciaMinima(a, b), 0) < piso) return 0;
  return nota(distanciaFonetica(a.chave, b.chave), distancia(semEspacos(a.normal), semEspacos(b.normal)));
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

function pesoDoSom(som: string): number {
  return som === 'A' || som === 'E' || som === 'O' ? 0.5 : 1;
}

/**
 * The least that turns one text into the other, where `peso` is the price of a letter and of two exchanged
 * ones the higher counts. Stops early, with some higher number, once it must exceed `teto`.
 */
function custoDeEdicao(
  a: string,
  b: string,
  peso: (letra: string) => number,
  teto = Number.POSITIVE_INFINITY,
): number {
  const pesos = Array.from(b, peso);
  // A row of the table tells what the letters of `a` read so far cost against each beginning of `b`.
  let linha = [0];
  for (const [j, pesoB] of pesos.entries()) linha.push(linha[j]! + pesoB);
  for (const letra of a) {
    const pesoA = peso(letra);
    const acima = linha;
    linha = [acima[0]! + pesoA];
    let menor = linha[0]!;
    for (let j = 0; j < pesos.length; j++) {
      const troca = letra === b[j] ? 0 : Math.max(pesoA, pesos[j]!);
      const custo = Math.min(acima[j]! + troca, acima[j + 1]! + pesoA, linha[j]! + pesos[j]!);
      linha.push(custo);
      menor = Math.min(menor, custo);
    }
    if (menor > teto) return menor;
  }
  return linha.at(-1)!;
}

/** At a glance, and never above the real one: each consonant that the other side lacks costs 1. */
function distanciaMinima(a: Som, b: Som): number {
  return Math.max(
    quantosBits(a.consoantes & ~b.consoantes),
    quantosBits(b.consoantes & ~a.consoantes),
    Math.abs(a.chave.length - b.chave.length) / 2,
  );
}

function consoantesDe(chave: string): number {
  let bits = 0;
  // Some digits share their bit with a letter, which only makes the glance less sharp.
  for (const som of chave) if (pesoDoSom(som) === 1) bits |= 1 << (som.charCodeAt(0) % 32);
  return bits;
}

function quantosBits(bits: number): number {
  let quantos = 0;
  for (let resto = bits; resto !== 0; resto &= resto - 1) quantos++;
  return quantos;
}
