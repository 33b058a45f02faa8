// Which words of a correction are the name, and how it is written: articles and the like that stand beside it stay out, or
// "no Supabase" would become "no o Supabase".

import { palavrasDe as partir } from '../../../../comum/palavras.ts';
import { chaveFrase, semelhanca } from '../fonetica.ts';
import { comMaiusculas, ehFuncao, emAlgumIdioma, emDestaque, saoNomes, soComuns } from '../palavras.ts';

/** `inicio` and `fim` are the places of the heard form among what was heard. */
export type Formas = { ouvido: string; inicio: number; fim: number; correto: string };

type Frase = {
  /** The word before the correction. */
  anterior?: string | undefined;
  /** All of it is written in capitals, as captions mostly are: then they don't tell a name. */
  emMaiusculas: boolean;
};

export function formasDe(ouvidas: readonly string[], escritas: readonly string[], frase: Frase): Formas {
  const posse = [ouvidas, escritas].every((palavras) => POSSE.test(palavras.at(-1) ?? ''));
  const noTexto = (palavras: readonly string[], { inicio, fim }: { inicio: number; fim: number }): string => {
    const texto = palavras.slice(inicio, fim).join(' ');
    const nome = posse ? semPosse(texto) : texto;
    if (frase.emMaiusculas) return comoNoTexto(nome);
    // An ordinary word has its capital from the sentence that it begins.
    const comeca = inicio === 0 && !emDestaque(palavras[0]!, frase.anterior);
    return comeca && !podeSerNome(nome) ? nome[0]!.toLowerCase() + nome.slice(1) : nome;
  };
  const partes = partesComONome(escritas, frase);
  // What was heard as a part of an ordinary word belongs to it: "agente" is "a gente", and not "gente".
  if (!ouvidas.some(ehFuncao) && !podeSerNome(escritas.join(' ')))
    partes.push({ inicio: 0, fim: escritas.length });
  const [inteira, ...menores] = partes.map((parte) => {
    const correto = noTexto(escritas, parte);
    const tirou = { antes: parte.inicio > 0, depois: parte.fim < escritas.length };
    return { correto, ...ouvidoComo(correto, ouvidas, tirou) };
  });
  const melhor = menores.reduce((uma, outra) => (outra.nota > uma.nota ? outra : uma), inteira!);
  const { correto, inicio, fim } = melhor;
  return { ouvido: noTexto(ouvidas, { inicio, fim }), inicio, fim, correto };
}

/** Which of the heard words are the name. It may have been heard as an article and more: "no benque". */
function ouvidoComo(
  correto: string,
  ouvidas: readonly string[],
  tirou: { antes: boolean; depois: boolean },
): { inicio: number; fim: number; nota: number } {
  const nota = (inicio: number, fim: number): number =>
    semelhanca(ouvidas.slice(inicio, fim).join(' '), correto);
  const sobra = (palavra: string, tirada: boolean): boolean => (tirada ? ehComum : ehFuncao)(palavra);
  let [inicio, fim] = [0, ouvidas.length];
  while (
    fim - inicio > 1 &&
    sobra(ouvidas[inicio]!, tirou.antes) &&
    nota(inicio + 1, fim) > nota(inicio, fim)
  )
    inicio++;
  while (
    fim - inicio > 1 &&
    sobra(ouvidas[fim - 1]!, tirou.depois) &&
    nota(inicio, fim - 1) > nota(inicio, fim)
  )
    fim--;
  return { inicio, fim, nota: nota(inicio, fim) };
}

/** As whisper's words are parted. */
export function palavrasDe(texto: string): string[] {
  return partir(texto).map((palavra) => palavra.trimEnd());
}

/**
 * The "'s" at the end of a word, before its punctuation, or the particle that Japanese and Korean put there. What belongs to
 * somebody is not their name.
 */
export const POSSE = /((?<=\p{L})['’]s|(?<=\p{sc=Latn}\p{N}*)[\p{sc=Hira}\p{sc=Hang}]+)(?=[^\p{L}\p{N}]*$)/iu;

export function semPosse(texto: string): string {
  return texto.replace(POSSE, '');
}

function ehComum(palavra: string): boolean {
  return ehFuncao(palavra) || soComuns(palavra);
}

/**
 * First all but the articles at both ends, then what is left without ordinary words there: these may have been corrected along
 * with the name. Within a sentence, a capital makes any word a part of it: "The North Face".
 */
function partesComONome(
  palavras: readonly string[],
  { anterior, emMaiusculas }: Frase,
): { inicio: number; fim: number }[] {
  const destacadas = palavras.map(
    (palavra, i) => !emMaiusculas && emDestaque(palavra, i ? palavras[i - 1] : anterior),
  );
  const sem = (ehDeFora: (palavra: string) => boolean): { inicio: number; fim: number } | null => {
    const doNome = palavras.map((palavra, i) => destacadas[i] || !ehDeFora(palavra));
    return doNome.includes(true) ? { inicio: doNome.indexOf(true), fim: doNome.lastIndexOf(true) + 1 } : null;
  };
  const inteira = sem(ehFuncao) ?? { inicio: 0, fim: palavras.length };
  const menor = sem(ehComum) ?? inteira;
  const partes: { inicio: number; fim: number }[] = [];
  for (let { inicio } = inteira; inicio <= menor.inicio; inicio++)
    for (let { fim } = inteira; fim >= menor.fim; fim--) partes.push({ inicio, fim });
  return partes;
}

/** Shorter names are abbreviations: "IBM". */
const MENOR_NOME = 4;

/** How words in capitals stand in a text. Whisper spells out capitals letter by letter, and spoils the words beside them. */
export function comoNoTexto(texto: string): string {
  return podeSerNome(texto) ? comoNome(texto) : texto.toLowerCase();
}

/** A name holds a first name, an abbreviation or a word that nobody knows, or ends with an "'s" that was not heard. */
function podeSerNome(texto: string): boolean {
  if (soComuns(texto)) return false;
  if (!emAlgumIdioma(texto) || POSSE.test(texto)) return true;
  return palavrasDe(texto).some(
    (palavra) => ehAbreviacao(palavra) || (saoNomes(palavra) && !ehFuncao(palavra)),
  );
}

function ehAbreviacao(palavra: string): boolean {
  return palavra.length < MENOR_NOME && !ehComum(palavra);
}

/** Of words in capitals. */
export function comoNome(texto: string): string {
  return texto.replace(/(?<=\p{L}['’])S(?!\p{L})|\p{L}+/gu, (palavra, i: number) => {
    if (ehFuncao(palavra) || (palavra === 'S' && i > 0)) return palavra.toLowerCase();
    return ehAbreviacao(palavra) ? palavra : palavra[0] + palavra.slice(1).toLowerCase();
  });
}

/** Letters that only names have, and how Portuguese words write the same sound. Applied in this order. */
const LETRAS_DE_NOMES: readonly (readonly [nome: RegExp, comum: string])[] = [
  [/ph/g, 'f'],
  [/th|ct/g, 't'],
  [/y/g, 'i'],
  [/ck|ch(?=[lr])|qu(?=o)/g, 'k'],
  [/k(?=[ei])/g, 'qu'],
  [/k$/g, 'que'],
  [/k/g, 'c'],
  [/([bcdfglmnpt])\1/g, '$1'],
];

/** The name as somebody writes it who has only heard it: "Quobrin" gives "Cobrin", and "Nubank" "Nubanque". */
export function comoSeOuve(nome: string): string {
  return nome.replace(/\p{L}+/gu, (palavra) => {
    const minuscula = palavra.toLowerCase();
    const escrita = LETRAS_DE_NOMES.reduce((lida, [de, para]) => lida.replace(de, para), minuscula);
    if (escrita === minuscula) return palavra;
    return /^\p{Lu}/u.test(palavra) ? escrita[0]!.toUpperCase() + escrita.slice(1) : escrita;
  });
}

/** Whether both are a name and sound the same, as "Mayara" and "Maiara" do, or "Mark" and "Marc". */
export function ehMesmoNome(nome: string, outro: string): boolean {
  const sons = [outro, comoSeOuve(outro)].map(chaveFrase);
  return (
    [nome, outro].every(comMaiusculas) &&
    [nome, comoSeOuve(nome)].some((forma) => sons.includes(chaveFrase(forma)))
  );
}
