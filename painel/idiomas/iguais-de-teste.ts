// The texts whose translation is the same word: in Portuguese, or in English for the languages after it. A test
// takes every other equal value for a forgotten one. Texts without words, such as "{r}:1", needn't stand here.

import type { Idioma } from '../i18n/consulta.ts';

/** Names and terms that no language translates. */
export const EM_TODOS: readonly string[] = [];

export const IGUAIS: Readonly<Record<Exclude<Idioma, 'pt'>, readonly string[]>> = {
  en: [],
  es: [],
  fr: [],
  de: [],
  it: [],
  ja: [],
  ko: [],
  zh: [],
  id: [],
};
