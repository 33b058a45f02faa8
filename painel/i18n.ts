// The interface in ten languages. The key of a text is the Portuguese text itself, so that one without a
// translation stays readable.

import { DIC, definirIdioma, IDIOMAS, idiomaAtual, LOCALES, localeAtual, T } from './i18n/consulta.ts';
import { aoTraduzir, traduzirMarcacao, traduzirTela } from './i18n/marcacao.ts';

export { chave } from '../comum/a-traduzir.ts';
export * from './i18n/consulta.ts';
export * from './i18n/escrita.ts';
export * from './i18n/marcacao.ts';
export * from './i18n/tabelas.ts';
export { EH_MAC, vigiarTeclas } from './i18n/teclas.ts';

export const QI18N = {
  T,
  IDIOMAS,
  LOCALES,
  definirIdioma,
  idiomaAtual,
  localeAtual,
  traduzirTela,
  traduzirMarcacao,
  aoTraduzir,
  DIC,
};
