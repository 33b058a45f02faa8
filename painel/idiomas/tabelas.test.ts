// What holds for all tables. A language is tested from the moment on that its table is there.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { semSentido } from '../../comum/a-traduzir.ts';
import { textosMarcados } from '../../testes/textos-marcados.ts';
import { FORA_DO_MAC } from '../i18n/fora-do-mac.ts';
import { carregarOutrosIdiomas, DIC, type Idioma } from '../i18n.ts';
import { EM_TODOS, IGUAIS } from './iguais-de-teste.ts';

type Traduzido = Exclude<Idioma, 'pt'>;
/**
 * The name says what should hold, while the function answers truthy when it does not.
 */
type Regra = readonly [regra: string, viola: (chave: string, valor: string) => unknown];

/**
 * Each sign is counted in the key and in its value, and the two counts must agree; where it stands
 * in the sentence is free.
 */
const SINAIS = ['⌘', '⇧', '⌥', '…', '·', '→', '›', '▸', '▶', '●', '📱', '↑', '↓', '×', '−', '%', '+'];
const PRODUTO = ['Quobrin', 'QUOBRIN'];

/**
 * These hold for every entry, even for words listed as equal. Blanks at the edges or doubled are
 * let through only when the key itself ends in a blank. A `‖` may stand in a key but not in a
 * value.
 */
const EM_TODA_TABELA: readonly Regra[] = [
  ['has a text', (_, valor) => !valor.trim()],
  ['has no blanks too many', (chave, valor) => /\s\s|\s$|^\s/.test(valor) && !/\s$/.test(chave)],
  ['holds neither markup nor a line break', (_, valor) => /<\/?\w|&\w+;|[\n\t\\‖]/.test(valor)],
  ['has each placeholder once', (chave, valor) => campos(chave) !== campos(valor)],
  [
    'keeps a placeholder glued to its word',
    (chave, valor) => colados(chave).some((um) => !colado(um, valor)),
  ],
  ['has as many of each sign', (chave, valor) => SINAIS.some((um) => conta(um, chave) !== conta(um, valor))],
  ['has the same shortcuts', (chave, valor) => atalhos(chave) !== atalhos(valor)],
  ["keeps the product's name", (chave, valor) => PRODUTO.some((um) => conta(um, chave) !== conta(um, valor))],
];

/**
 * Skipped for entries that `faltasDe` finds free, since a word such as `Delete` could not pass a
 * rule about script. The French rule on signs looks at a letter, bracket or placeholder right
 * before the sign, so `16:9` passes and `Nom:` does not. The last Chinese rule lets a placeholder
 * touch the character before it only if the key has a glued placeholder too.
 */
const EM_CADA_UMA: Readonly<Record<Traduzido, readonly Regra[]>> = {
  en: [['has straight quotation marks', (_, valor) => /[“”„«]/.test(valor)]],
  es: [
    [
      'opens every question and exclamation',
      (_, valor) => conta('?', valor) !== conta('¿', valor) || conta('!', valor) !== conta('¡', valor),
    ],
  ],
  fr: [
    ['has a no-break space before : ; ? ! »', (_, valor) => /[\p{L})}][:;?!»](?!\S)|[ ][:;?!»]/u.test(valor)],
    ['has a no-break space after «', (_, valor) => /«[^\u00a0]/.test(valor)],
    ['has its own quotation marks', (_, valor) => /["“”„]/.test(valor)],
  ],
  de: [['has its own quotation marks', (_, valor) => /["”«»]/.test(valor)]],
  it: [['has straight quotation marks or « »', (_, valor) => /[“”„]/.test(valor)]],
  ja: [
    ['has its own script', (_, valor) => !/[\p{sc=Hira}\p{sc=Kana}\p{sc=Han}]/u.test(valor)],
    ['has its own quotation marks', (_, valor) => /["“”„«»]/.test(valor)],
  ],
  ko: [
    [
      'has its own script, and no other',
      (_, valor) => !/\p{sc=Hangul}/u.test(valor) || /\p{sc=Han}/u.test(valor),
    ],
    ['has straight quotation marks', (_, valor) => /[“”„«»「」]/.test(valor)],
  ],
  zh: [
    [
      'has its own script',
      (_, valor) => !/\p{sc=Han}/u.test(valor) || /[\p{sc=Hira}\p{sc=Kana}]/u.test(valor),
    ],
    ['has full-width punctuation', (_, valor) => /\p{sc=Han}[,;:?!(]|["„«»]/u.test(valor)],
    [
      'has a blank between Chinese and Latin letters, digits and placeholders',
      (chave, valor) =>
        /\p{sc=Han}[A-Za-z\d]|[A-Za-z\d}]\p{sc=Han}/u.test(valor) ||
        (colados(chave).length === 0 && /\p{sc=Han}\{/u.test(valor)),
    ],
  ],
  id: [['addresses the person as "Anda"', (_, valor) => /\banda\b/.test(valor)]],
};

// Must be awaited before anything below reads `DIC`: the English table is taken out of it once,
// right here, and the tests compare with that.
await carregarOutrosIdiomas();
const marcados = await textosMarcados();
const { en: ingles = {} } = DIC;

test('no Portuguese text names the Mac or its Finder on another computer', () => {
  // These two speak of Macs to everybody.
  const deTodos = /^só existe no Mac|num Mac/;
  // Capitals count, so `macOS` is not caught. Both lists are sorted and compared whole: a text
  // without its variant fails, and so does a variant whose text is gone.
  const doMac = marcados.filter((chave) => /\bMac\b|Finder/.test(chave) && !deTodos.test(chave));
  assert.deepEqual(Object.keys(FORA_DO_MAC).sort(), doMac.sort());
});

test('the texts to translate are written as the tables need them', () => {
  // A blank at the end is allowed, one at the start is not. `Ctrl` is refused because shortcuts
  // are written with the Mac's symbols and changed only when shown. The middle dot needs a plain
  // blank on each side, unless the text begins or ends with it.
  const errados = marcados.filter(
    (chave) => /^\s|\s\s|[\n\t]|\.\.\.|Ctrl|<\/?\w|&\w+;/.test(chave) || /[^ ]·|·[^ ]/.test(chave),
  );
  assert.deepEqual(errados, []);
});

for (const idioma of Object.keys(IGUAIS) as Traduzido[])
  test(`the ${idioma} table has every text of the page, each by the rules`, (t) => {
    const tabela = DIC[idioma] ?? {};
    const chaves = Object.keys(tabela);
    // A language without entries is skipped and not failed, so its lists and rules can be there
    // before its table.
    if (chaves.length === 0) return t.skip('not written yet');

    nenhum('missing', semOsDe(marcados, chaves));
    nenhum('no longer on the page', semOsDe(chaves, marcados));
    // Comes after the two checks on missing and surplus keys, so when it fails the keys are the
    // same and only their order differs.
    assert.deepEqual(chaves, Object.keys(ingles), 'the order is not that of the English table');
    nenhum('against a rule', faltasDe(idioma, tabela));
    // Keeps the exceptions from going stale. A key that is not in the table counts as an empty
    // text and is reported here too.
    const diferentes = IGUAIS[idioma].filter((chave) => !igual(idioma, chave, tabela[chave] ?? ''));
    nenhum('listed as equal and translated', diferentes);
  });

/** Tells all at once: whoever writes a table mends them in one go. */
function nenhum(oQue: string, textos: readonly string[]): void {
  if (textos.length > 0) assert.fail(`${oQue}: ${textos.length}\n${textos.join('\n')}`);
}

/**
 * Answers one line for each broken rule, so a single text can appear several times.
 */
function faltasDe(idioma: Traduzido, tabela: Readonly<Record<string, string>>): string[] {
  const permitidos = new Set([...EM_TODOS, ...IGUAIS[idioma]]);
  const regras: readonly Regra[] = [
    ...EM_TODA_TABELA,
    ['is translated, or listed as an equal word', (chave, valor) => igual(idioma, chave, valor)],
    ...EM_CADA_UMA[idioma],
  ];
  return Object.entries(tabela).flatMap(([chave, valor]) => {
    // An entry is free in three cases: it is listed, its key has no word (`{r}:1`), or its value
    // has no letter at all. It then answers only to the rules for all tables.
    const livre = permitidos.has(chave) || !temPalavra(chave) || !/\p{L}/u.test(valor);
    const valem = livre ? EM_TODA_TABELA : regras;
    return valem
      .filter(([, viola]) => viola(chave, valor))
      .map(([regra]) => `${JSON.stringify(chave)}: ${JSON.stringify(valor)} — ${regra}`);
  });
}

/**
 * True when the value looks forgotten: it repeats the Portuguese text or, outside English, the
 * English one. `faltasDe` takes that for a fault, while the check of `IGUAIS` demands it.
 */
function igual(idioma: Traduzido, chave: string, valor: string): boolean {
  return valor === semSentido(chave) || (idioma !== 'en' && valor === ingles[chave as keyof typeof ingles]);
}

/**
 * What the first list has and the second lacks, in the order of the first. The test calls it both
 * ways round, for missing keys and for surplus ones.
 */
function semOsDe(lista: readonly string[], outra: readonly string[]): string[] {
  const outros = new Set(outra);
  return lista.filter((um) => !outros.has(um));
}

function temPalavra(texto: string): boolean {
  // A word is two letters in a row. Placeholders go first, as their names are letters too, and a
  // blank takes their place so that `a{n}b` does not turn into the word `ab`.
  return /\p{L}{2}/u.test(texto.replace(/\{\w+\}/g, ' '));
}

function conta(parte: string, texto: string): number {
  // Splitting takes the part literally, so `+` and `?` need no escaping: a text with two dots
  // falls into three pieces, and 3 - 1 = 2.
  return texto.split(parte).length - 1;
}

function campos(texto: string): string {
  // Sorted, so a translation may change the order: `{n} de {t}` and `{t}: {n}` both give
  // `{n},{t}`. A repeated placeholder stays in the list and shows up as a difference.
  return (texto.match(/\{\w+\}/g) ?? []).sort().join();
}

/** The placeholders that follow a letter: they bring their own blank, or nothing. */
function colados(texto: string): string[] {
  // `clipe{s}` gives `{s}`, while `{n} clipes` gives nothing, since no letter stands before the
  // brace.
  return texto.match(/(?<=\p{L})\{\w+\}/gu) ?? [];
}

function colado(campo: string, texto: string): boolean {
  // Looks at the text before the first occurrence, which must end in something other than a blank;
  // a placeholder at the very start therefore counts as not glued.
  return /\S$/.test(texto.split(campo)[0] ?? '');
}

/** Each run of modifier keys, with the key after it. */
function atalhos(texto: string): string {
  // Only one letter or digit is taken after the modifiers, and only if it follows directly: `⇧⌘S`
  // is kept whole, but `⌥ roda` gives just `⌥`, so the word can be translated.
  return (texto.match(/[⌘⇧⌥]+[\p{L}\d]?/gu) ?? []).sort().join();
}
