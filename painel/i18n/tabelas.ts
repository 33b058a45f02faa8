// Brings the translation tables when they are needed. All nine together are over a megabyte, which nobody
// should wait for who opens the editor.

import { DIC, ehIdioma, IDIOMAS, type Idioma } from './consulta.ts';

type Tabela = { TABELA: Readonly<Record<string, string>> };

/** A language without a row here reads in Portuguese. */
const ARQUIVOS: Partial<Record<Idioma, () => Promise<Tabela>>> = {
  en: () => import('../idiomas/en.ts'),
  es: () => import('../idiomas/es.ts'),
  fr: () => import('../idiomas/fr.ts'),
  de: () => import('../idiomas/de.ts'),
  it: () => import('../idiomas/it.ts'),
  ja: () => import('../idiomas/ja.ts'),
  ko: () => import('../idiomas/ko.ts'),
  zh: () => import('../idiomas/zh.ts'),
  id: () => import('../idiomas/id.ts'),
};

/** When this ends, the language can be shown. One whose table can't be had stays in Portuguese. */
export async function carregarIdioma(codigo: unknown): Promise<void> {
  if (!ehIdioma(codigo) || DIC[codigo]) return;
  try {
    const arquivo = await ARQUIVOS[codigo]?.();
    if (arquivo) DIC[codigo] ??= arquivo.TABELA;
  } catch (erro) {
    console.error(`idiomas/${codigo}.ts não carregou: ${IDIOMAS[codigo]} fica em português`, erro);
  }
}

/** For when the editor is ready: a change of language is then immediate. */
export async function carregarOutrosIdiomas(): Promise<void> {
  for (const codigo of Object.keys(IDIOMAS)) await carregarIdioma(codigo);
}
