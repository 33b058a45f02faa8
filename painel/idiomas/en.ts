// English, by the Portuguese text. Its keys are those of every other language, and they decide which texts of
// the markup are translated.

export const TABELA = {};

/** What every other language's table is: the same keys, each with a text. */
export type Tabela = Readonly<Record<keyof typeof TABELA, string>>;
