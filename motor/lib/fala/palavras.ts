// What a word is, as far as the vocabulary needs to know. Capitals don't tell a name: captions are written in them, and
// German nouns too.

import { readFileSync } from 'node:fs';
import { gunzipSync } from 'node:zlib';
import { acabaFrase } from '../../../comum/palavras.ts';
import { recursos } from '../sistema/plataforma.ts';
import { noDicionario } from './dicionario.ts';
import { normalizar } from './fonetica.ts';

/** The commonest words of the interface's languages, as `normalizar` writes them. */
let comuns: ReadonlySet<string> | undefined;

/** Whether the text holds nothing but ordinary words. */
export function soComuns(texto: string): boolean {
  comuns ??= new Set(
    gunzipSync(readFileSync(recursos('palavras-comuns.gz')))
      .toString()
      .split('\n'),
  );
  return normalizar(texto)
    .split(/\s+/)
    .every((palavra) => comuns!.has(palavra));
}

/**
 * Whether the text holds nothing but words of the language, names that people know, and figures. The commonest words of other
 * languages count too: people borrow them.
 */
export function soPalavras(texto: string, idioma: string): boolean {
  return partesDe(texto).every(
    (parte) => soComuns(parte) || noDicionario(idioma, parte) || noDicionario('nomes', parte),
  );
}

/** For a text whose language isn't known. */
export function emAlgumIdioma(texto: string): boolean {
  return IDIOMAS_COM_DICIONARIO.some((idioma) => soPalavras(texto, idioma));
}

const IDIOMAS_COM_DICIONARIO = ['pt', 'en', 'es', 'fr'];

/** Whether these are names that people know, written as names are: "Rosa" may be one, "rosa" is none. */
export function saoNomes(texto: string): boolean {
  return comMaiusculas(texto) && partesDe(texto).every((parte) => noDicionario('nomes', parte));
}

/** Whether each word has a capital. */
export function comMaiusculas(texto: string): boolean {
  return texto.split(/\s+/).every((palavra) => /^\P{L}*\p{Lu}/u.test(palavra));
}

/** Whether they have capitals that no beginning of a sentence gives them. `anterior` is the word before them. */
export function emDestaque(texto: string, anterior: string | undefined): boolean {
  return anterior !== undefined && !acabaFrase(anterior) && comMaiusculas(texto);
}

function partesDe(texto: string): string[] {
  return normalizar(emPartes(texto)).match(/[a-z]+/g) ?? [];
}

/** What a hyphen or an apostrophe joins is looked up in parts, as the lists hold it. */
function emPartes(texto: string): string {
  return texto.replace(/[-'’]/g, ' ');
}

/**
 * Whether people say this in one of these languages: then mostly it was heard rightly. A name, though, is also heard as more
 * words than it has, which hardly ever stand together ("van telo").
 */
export function seDiz(ouvido: string, correto: string, idiomas = IDIOMAS_COM_DICIONARIO): boolean {
  const partido = ouvido.split(/\s+/).length > correto.split(/\s+/).length;
  if (partido && (saoNomes(correto) || !idiomas.some((idioma) => soPalavras(correto, idioma))))
    return soComuns(ouvido);
  return idiomas.some((idioma) => soPalavras(ouvido, idioma) && !faltaAcento(ouvido, idioma));
}

/**
 * Whether the language always writes one of these words with an accent that it lacks here. People leave accents out, mostly in
 * capitals, but recognition does so only where it doesn't know the word: "Tatuape".
 */
function faltaAcento(texto: string, idioma: string): boolean {
  const partes = comAcentos(emPartes(texto)).split(/\s+/);
  return partes.some((parte) => /^[a-z]+$/.test(parte) && noDicionario(`${idioma}-acentuadas`, parte));
}

/** The digits of all its figures in a row. */
export function digitosDe(texto: string): string {
  return texto.replace(/\D/g, '');
}

/** Whether the text holds nothing but figures, with their signs and units, or written out: "R$ 1.500", "8h", "oitenta". */
export function soFiguras(texto: string): boolean {
  const palavras = texto.split(/\s+/);
  const porExtenso = palavras.map((palavra) => {
    const normal = normalizar(palavra);
    return NUMEROS.has(normal) || NUMERO_ALEMAO.test(normal);
  });
  if (!/\d/.test(texto) && !porExtenso.includes(true)) return false;
  return palavras.every((palavra, i) => porExtenso[i] || FIGURA.test(palavra));
}

/** Those that hardly mean anything else, as `normalizar` writes them. */
const NUMEROS: ReadonlySet<string> = new Set(
  [
    'dois duas tres quatro cinco seis sete oito nove dez onze doze treze quatorze catorze quinze dezesseis dezessete',
    'dezoito dezenove vinte trinta quarenta cinquenta sessenta setenta oitenta noventa cem cento duzentos trezentos',
    'quatrocentos quinhentos seiscentos setecentos oitocentos novecentos mil milhao milhoes',
    'two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen',
    'nineteen twenty thirty forty fifty sixty seventy eighty ninety hundred thousand million',
    'dos cuatro siete ocho nueve diez doce trece quince dieciseis diecisiete dieciocho diecinueve veinte treinta',
    'cuarenta cincuenta sesenta ochenta cien ciento doscientos quinientos millon millones',
    'deux trois quatre cinq sept huit neuf dix onze douze treize quatorze quinze seize vingt trente quarante cinquante',
    'soixante cent mille due tre quattro cinque sei sette otto dieci undici dodici tredici quattordici quindici sedici',
    'venti trenta quaranta cinquanta sessanta settanta ottanta novanta zwei drei vier funf sechs sieben acht neun zehn',
  ].flatMap((linha) => linha.split(' ')),
);

const NUMERO_ALEMAO = /(?:zwan|drei|vier|funf|sech|sieb|acht|neun)(?:zig|ssig|zehn)$|(?:hundert|tausend)$/;

const FIGURA = /^(\P{L}*\d\P{L}*\p{L}{0,3}|\p{L}*\p{Sc})\P{L}*$/u;

/** Whether all are months or weekdays of one language, with their accents: "Júlio", "Marco" and "April" are names, too. */
export function saoDatas(...textos: string[]): boolean {
  calendarios ??= [...IDIOMAS_COM_DICIONARIO, 'de', 'it', 'id'].map((idioma) => {
    const mes = new Intl.DateTimeFormat(idioma, { month: 'long' });
    const dia = new Intl.DateTimeFormat(idioma, { weekday: 'long' });
    const meses = Array.from({ length: 12 }, (_, i) => mes.format(new Date(2024, i)));
    const dias = Array.from({ length: 7 }, (_, i) => dia.format(new Date(2024, 0, i)));
    return new Set([...meses, ...dias].map(semFeira));
  });
  return calendarios.some((calendario) => textos.every((texto) => calendario.has(semFeira(texto))));
}

let calendarios: readonly ReadonlySet<string>[] | undefined;

/** For "segunda-feira", people say "segunda". */
function semFeira(texto: string): string {
  return comAcentos(texto.replace(/[- ]feira$/i, ''));
}

/** As `normalizar`, with the accents, and the apostrophes within words. */
export function comAcentos(texto: string): string {
  return texto
    .normalize('NFC')
    .toLowerCase()
    .replaceAll('’', "'")
    .replace(/(?<!\p{L})'|'(?!\p{L})|[^\p{L}\p{N}\s']/gu, '')
    .trim();
}

/** Articles and the like, which stand beside a name and are no part of it. */
const FUNCAO = new Set(
  (
    'o a os as um uma de do da dos das no na nos nas em e ou que se por para pra com ' +
    'the of an el la los las ' +
    'y del al un una ' +
    'le les une des du et au aux ' +
    'der die das den dem des ein eine und ' +
    'il lo gli i uno di della dei ' +
    'yang dan di ke dari'
  ).split(' '),
);

export function ehFuncao(palavra: string): boolean {
  return FUNCAO.has(normalizar(palavra));
}
