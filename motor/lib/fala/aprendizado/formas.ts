// Which words of a correction are the name, and how it is written: articles and the like that stand beside it stay out, or
// "no Supabase" would become "no o Supabase".

import { acabaFrase } from '../../../../comum/palavras.ts';
import { semelhanca } from '../fonetica.ts';
import { ehFuncao, soComuns } from '../palavras.ts';

/** `inicio` and `fim` are the places of the heard form among what was heard. */
export type Formas = { ouvido: string; inicio: number; fim: number; correto: string };

type Frase = {
  /** The word before the correction. */
  anterior?: string | undefined;
  /** All of it is written in capitals, as captions mostly are: then they don't tell a name. */
  emMaiusculas: boolean;
};

export function formasDe(ouvidas: readonly string[], escritas: readonly string[], frase: Frase): Formas {
  const noTexto = (forma: string): string => (frase.emMaiusculas ? comoNoTexto(forma) : forma);
  const correto = noTexto(semFuncao(escritas, frase));
  const nota = (inicio: number, fim: number): number =>
    semelhanca(ouvidas.slice(inicio, fim).join(' '), correto);
  let [inicio, fim] = [0, ouvidas.length];
  // A name may have been heard as an article and more ("no benque"): then they sound like it together.
  while (fim - inicio > 1 && ehFuncao(ouvidas[inicio]!) && nota(inicio + 1, fim) > nota(inicio, fim))
    inicio++;
  while (fim - inicio > 1 && ehFuncao(ouvidas[fim - 1]!) && nota(inicio, fim - 1) > nota(inicio, fim)) fim--;
  return { ouvido: noTexto(ouvidas.slice(inicio, fim).join(' ')), inicio, fim, correto };
}

export function palavrasDe(texto: string): string[] {
  return texto.split(/\s+/).filter(Boolean);
}

/** Within a sentence, a capital tells that an article is part of the name: "The North Face". */
function semFuncao(palavras: readonly string[], { anterior, emMaiusculas }: Frase): string {
  const doNome = palavras.map((palavra, i) => {
    const antes = i ? palavras[i - 1] : anterior;
    const dentroDaFrase = antes !== undefined && !acabaFrase(antes);
    return !ehFuncao(palavra) || (!emMaiusculas && dentroDaFrase && /^\P{L}*\p{Lu}/u.test(palavra));
  });
  const inicio = doNome.indexOf(true);
  return (inicio < 0 ? palavras : palavras.slice(inicio, doNome.lastIndexOf(true) + 1)).join(' ');
}

/** Shorter names are abbreviations: "IBM". */
const MENOR_NOME = 4;

/** How words in capitals stand in a text. Whisper spells out capitals letter by letter, and spoils the words beside them. */
export function comoNoTexto(texto: string): string {
  if (soComuns(texto)) return texto.toLowerCase();
  return texto.replace(/\p{L}+/gu, (palavra) => {
    if (ehFuncao(palavra)) return palavra.toLowerCase();
    if (palavra.length < MENOR_NOME && !soComuns(palavra)) return palavra;
    return palavra[0] + palavra.slice(1).toLowerCase();
  });
}

/** Letters that only names have, and how Portuguese words write the same sound. Applied in this order. */
const LETRAS_DE_NOMES: readonly (readonly [nome: RegExp, comum: string])[] = [
  [/ph/g, 'f'],
  [/th/g, 't'],
  [/y/g, 'i'],
  [/ck|qu(?=o)/g, 'k'],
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
