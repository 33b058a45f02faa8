// Which language the page speaks, and a text in it.

import { semSentido } from '../../comum/a-traduzir.ts';
import { preencher, type Valores } from '../../comum/texto.ts';
import { comoNesteSistema } from './fora-do-mac.ts';
import { comTeclasDaqui } from './teclas.ts';

export const IDIOMAS = {
  pt: 'Português',
  en: 'English',
  es: 'Español',
  fr: 'Français',
  de: 'Deutsch',
  it: 'Italiano',
  ja: '日本語',
  ko: '한국어',
  zh: '简体中文',
  id: 'Bahasa Indonesia',
} as const;

export type Idioma = keyof typeof IDIOMAS;

export const LOCALES: Readonly<Record<Idioma, string>> = {
  pt: 'pt-BR',
  en: 'en-US',
  es: 'es-ES',
  fr: 'fr-FR',
  de: 'de-DE',
  it: 'it-IT',
  ja: 'ja-JP',
  ko: 'ko-KR',
  zh: 'zh-CN',
  id: 'id-ID',
};

/** The tables that have arrived. Portuguese has none: its texts are the keys. */
export const DIC: Partial<Record<Idioma, Record<string, string>>> = {};

/** What the engine's sentences name, by the placeholder that stands for it in the tables. */
const FIGURAS = {
  // A path ends with the sentence or before a dash.
  pasta: /(?<=\s)(?:\/|[A-Z]:\\).+?(?= — |$)/,
  detalhe: /(?<=\().+(?=\) — )/,
  tipo: /(?<=\s)\.\w+$/,
  n: /\d+(?:\.\d+)?/,
};

let idioma: Idioma = 'pt';

/** The text in the language of the page, with this system's names for its keys and itself. */
export function T(texto: string): string {
  // Project files and the catalogue may hold anything where a name belongs.
  if (typeof texto !== 'string') return texto;
  return comTeclasDaqui(traducao(texto, idioma) || comoNesteSistema(semSentido(texto)));
}

/** `T`, then the values in their places. */
export function Tf(texto: string, valores: Valores): string {
  return preencher(T(texto), valores);
}

/** A sentence of the engine, which may hold one of the figures. */
export function comFigura(frase: string): string {
  for (const [nome, padrao] of Object.entries(FIGURAS)) {
    const [figura] = padrao.exec(frase) ?? [];
    const chave = figura && frase.replace(figura, `{${nome}}`);
    if (chave && traducao(chave, idioma)) return Tf(chave, { [nome]: figura });
  }
  return T(frase);
}

/** The entry of a language's table. Names that people type come here too, "constructor" among them. */
export function traducao(texto: string, para: Idioma): string | undefined {
  const tabela = DIC[para];
  return tabela && Object.hasOwn(tabela, texto) ? tabela[texto] : undefined;
}

/** An unknown code is Portuguese. Nothing is repainted. */
export function definirIdioma(codigo: unknown): void {
  idioma = ehIdioma(codigo) ? codigo : 'pt';
  document.documentElement.lang = idioma;
}

export function idiomaAtual(): Idioma {
  return idioma;
}

export function localeAtual(): string {
  return LOCALES[idioma];
}

export function ehIdioma(codigo: unknown): codigo is Idioma {
  return typeof codigo === 'string' && Object.hasOwn(IDIOMAS, codigo);
}
