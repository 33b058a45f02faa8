// Parts a text into words, and puts words together again. Japanese, Chinese and Thai write no blanks between
// words: there a dictionary finds them, which is the same in the engine and in the page.

const SEM_BRANCOS = String.raw`[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}ー\p{sc=Thai}\p{sc=Lao}\p{sc=Khmer}\p{sc=Myanmar}]`;
const TEM_LETRA = new RegExp(SEM_BRANCOS, 'u');
const ACABA_COM_LETRA = new RegExp(String.raw`${SEM_BRANCOS}\P{L}*$`, 'u');
const COMECA_COM_LETRA = new RegExp(String.raw`^\P{L}*${SEM_BRANCOS}`, 'u');

/** Whether the text holds a script that writes no blanks between words. */
export function escritaSemBrancos(texto: string): boolean {
  return TEM_LETRA.test(texto);
}

/** Parts words. A no-break space doesn't: it holds "US$ 89" together, and the word and its mark in "Vraiment ?". */
export const BRANCOS = /[^\S\xa0\u202f]+/g;

/** A sign of money and its number are one word, as in "R$ 1.500" and "1 000 €": no line ends between them. */
export function comPrecosInteiros(texto: string): string {
  return texto.replace(/\p{N}(?: \d{3})*(?:,\d+)? ?\p{Sc}|\p{Sc} ?\d+(?: \d{3}(?!\d))*/gu, (preco) =>
    preco.replaceAll(' ', '\xa0'),
  );
}

/**
 * Beside a script without blanks, a word keeps the blank that was typed after it: `juntarPalavras` puts none there, and
 * gives back the same text.
 */
export function palavrasDe(texto: string): string[] {
  const partes = texto.split(BRANCOS).filter(Boolean);
  if (!escritaSemBrancos(texto)) return partes;
  return partes.flatMap((parte, i) => {
    const palavras = partir(parte);
    const seguinte = partes[i + 1];
    if (seguinte && !pedemBranco(parte, seguinte)) palavras.push(`${palavras.pop()} `);
    return palavras;
  });
}

export function juntarPalavras(palavras: readonly string[]): string {
  if (!palavras.some(escritaSemBrancos)) return palavras.join(' ');
  return palavras
    .map((palavra, i) => {
      const anterior = palavras[i - 1] ?? ' ';
      return anterior.endsWith(' ') || !pedemBranco(anterior, palavra) ? palavra : ` ${palavra}`;
    })
    .join('');
}

export function textoDe(palavras: readonly { texto: string }[]): string {
  return juntarPalavras(palavras.map(({ texto }) => texto)).trimEnd();
}

/** Places in a list of words. */
export type Achado = { inicio: number; fim: number };

/** Wherever words in a row hold the parts of the term, one each, in any case and punctuation. Finds may overlap. */
export function acharPalavras(palavras: readonly { texto: string }[], termo: string): Achado[] {
  const partes = partesDe(termo);
  if (!partes.length) return [];
  // A word may be a term of several, and a price that was typed with an ordinary blank.
  const ditas = palavras.flatMap(({ texto }, em) => partesDe(texto).map((parte) => ({ parte, em })));
  return ditas
    .flatMap(({ em }, i) =>
      partes.every((parte, k) => ditas[i + k]?.parte.includes(parte))
        ? { inicio: em, fim: ditas[i + partes.length - 1]!.em }
        : [],
    )
    .filter(({ inicio }, i, achados) => inicio !== achados[i - 1]?.inicio);
}

function partesDe(texto: string): string[] {
  return palavrasDe(semPontuacao(texto).replace(/\s/g, ' ')).map((parte) => parte.trimEnd());
}

/**
 * The last word of a phrase, before the first one of the next. In a script without blanks it keeps one, unless a
 * mark ends the phrase: that is how subtitles are written there.
 */
export function fimDeFrase(palavra: string, seguinte: string): string {
  return pedemBranco(palavra, seguinte) || /[\p{P}\s]$/u.test(palavra) ? palavra : `${palavra} `;
}

/** A word in the form in which it is looked for. */
export function semPontuacao(palavra: string): string {
  return palavra.toLowerCase().replace(/[.,!?;:…"'()¿¡“”«»‘’、。，！？；：「」（）]/g, '');
}

/** A name follows these. */
const TRATAMENTO = /(?<!\p{L})(?:dra?|sra?|srta|profa?|mrs?|ms|mme|mlle|sig|vs)\.\s*$/iu;

/** Whether a sentence ends with this text, be it in quotes or brackets. */
export function acabaFrase(texto: string): boolean {
  return /[.!?…。！？][\s"'\p{Pi}\p{Pf}\p{Pe}]*$/u.test(texto) && !TRATAMENTO.test(texto);
}

/** Whether a blank stands between two words. */
export function temBranco(anterior: string, palavra: string): boolean {
  return anterior.endsWith(' ') || pedemBranco(anterior, palavra);
}

function pedemBranco(anterior: string, palavra: string): boolean {
  return !ACABA_COM_LETRA.test(anterior) && !COMECA_COM_LETRA.test(palavra);
}

let dicionario: Intl.Segmenter | undefined;

function partir(parte: string): string[] {
  dicionario ??= new Intl.Segmenter('ja', { granularity: 'word' });
  const palavras: string[] = [];
  for (const { segment } of dicionario.segment(parte)) {
    const anterior = palavras.at(-1);
    if (anterior !== undefined && ficamJuntas(anterior, segment)) palavras.push(palavras.pop() + segment);
    else palavras.push(segment);
  }
  return palavras;
}

/** What the dictionary parts and a reader doesn't. In these rules the blank is the place between the two. */
const JUNTAS = [
  // No line begins with a closing mark or a small kana, or ends with an opening mark; a number keeps its unit.
  / (?:[^\P{P}\p{Ps}\p{Pi}#@]|[\p{Lm}ぁぃぅぇぉっゃゅょァィゥェォッャュョ])/u,
  /[\p{Ps}\p{Pi}\p{Sc}\p{N}#@] /u,
  /\xa0 | \xa0/,
];
const JUNTAS_SE_CURTAS = [
  // Particles and endings; foreign words that the dictionary doesn't know; single Chinese characters.
  /[^\p{Po}] (?:[ぁ-ゖ]{1,2}|[的了吗呢吧着们])$/u,
  /[ァ-ヺー] [ァ-ヺー]/u,
  /^\p{sc=Han} \p{sc=Han}$/u,
];
/** In letters. Without it, many a sentence in hiragana would be one word. */
const CURTA = 10;

function ficamJuntas(a: string, b: string): boolean {
  const regras = a.length + b.length > CURTA ? JUNTAS : [...JUNTAS, ...JUNTAS_SE_CURTAS];
  return pedemBranco(a, b) || regras.some((regra) => regra.test(`${a} ${b}`));
}
