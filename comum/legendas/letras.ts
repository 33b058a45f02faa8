// Which signs of a text are drawn. FFmpeg has no colour fonts, so that emoji show neither in the film nor on the stage.

/** Letters as people count them: an emoji or an accented letter is one, however many codes write it. */
export const letrasDe = (texto: string): string[] =>
  Array.from(new Intl.Segmenter().segment(texto), ({ segment }) => segment);

/** What a phone draws in colour. Signs such as "★" and "™" are letters of common fonts. */
const EMOJI =
  /^(?:\p{Emoji_Presentation}|(?![©®™])\p{Extended_Pictographic}.*(?:\p{Emoji_Modifier}|\u200D|\uFE0F))/su;

export const emojisDe = (texto: string): string[] => letrasDe(texto).filter((letra) => EMOJI.test(letra));

/** Every common font has these. */
const COMUNS = /^[\0-\u024F\u2010-\u2026€]*$/;
/** They ask for the colours, and for the frame of a key around a digit. */
const DE_EMOJI = /[\uFE0F\u20E3]/g;

/** The text as it is drawn: without emoji, and without the letters that `falta` tells to be in no font. */
export function semAusentes(texto: string, falta: (letra: string) => boolean = () => false): string {
  if (COMUNS.test(texto)) return texto;
  return letrasDe(texto)
    .filter((letra) => COMUNS.test(letra) || !(EMOJI.test(letra) || falta(letra)))
    .join('')
    .replace(DE_EMOJI, '');
}
