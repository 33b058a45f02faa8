/*
 * Runs made-up whisper segments through `agruparPalavras` and compares the words that come out,
 * with their times turned from milliseconds into seconds. Most cases go through two helpers: one
 * builds a segment from short tuples, the other reduces the result to text, start and end.
 * `limparTexto`, which strips notes about the sound from plain text, is checked on its own. The
 * cases share no state.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { agruparPalavras, limparTexto } from './palavras.ts';
import type { Segmento } from './whisper.ts';

/** Text, start and end in milliseconds, and the moment of whisper's attention. */
type Dito = [text: string, from: number, to: number, t_dtw?: number];

/**
 * Without a fourth value the moment is -1, which `agruparPalavras` reads as unknown and turns into
 * a null `atencao`.
 */
function segmento(...ditos: Dito[]): Segmento {
  return {
    tokens: ditos.map(([text, from, to, t_dtw = -1]) => ({ text, offsets: { from, to }, t_dtw, p: 1 })),
  };
}

const lidas = (...segmentos: Segmento[]) =>
  agruparPalavras(segmentos).map(({ texto, de, ate }) => [texto, de, ate]);

test('tokens become whole words, without what whisper notes about the sound', () => {
  // Times come only from tokens with a letter, a digit, a percent or a money sign: the comma that
  // lasts until 900 leaves "Olá," ending at 0.4.
  const casos: [segmentos: Segmento[], palavras: (string | number)[][]][] = [
    [[segmento([' des', 0, 200], ['cul', 200, 400], ['pa', 400, 700])], [['desculpa', 0, 0.7]]],
    [[segmento([' [MÚS', 0, 9], ['ICA', 0, 9], [' DE', 0, 9], [' FUNDO]', 0, 9])], []],
    [
      [
        segmento(
          ['<|pt|>', 0, 0],
          ['[_BEG_]', 0, 0],
          [' [música]', 0, 500],
          [' olá', 500, 900],
          [' ♪♪', 900, 1000],
        ),
      ],
      [['olá', 0.5, 0.9]],
    ],
    // As subtitles are written, and a quotation.
    [
      [
        segmento([' "', 0, 0], ['Oi', 0, 400], ['."', 400, 500]),
        segmento([' Li', 500, 700], [' "', 700, 700], ['aberto', 700, 900], ['"', 900, 900]),
      ],
      [
        ['Oi.', 0, 0.4],
        ['Li', 0.5, 0.7],
        ['"aberto"', 0.7, 0.9],
      ],
    ],
    // A word may go on in the next segment, and a lone blank parts two.
    [
      [segmento([' Olá', 0, 400]), segmento([',', 400, 900], [' ', 400, 400], ['ê', 400, 500])],
      [
        ['Olá,', 0, 0.4],
        ['ê', 0.4, 0.5],
      ],
    ],
  ];
  for (const [segmentos, palavras] of casos) assert.deepEqual(lidas(...segmentos), palavras);
  // An asterisk opens a note only at the start or after a blank, and right before a letter. So
  // "*risos*" goes, while "f***", "4*" and a lone "***" stay.
  const textos = {
    '[música]  olá (risos) mundo ': 'olá mundo',
    'E foi isso. *MÚSICA DE FUNDO* Tchau': 'E foi isso. Tchau',
    'Que m*** de hotel 4* ou 5*, f*** *risos*': 'Que m*** de hotel 4* ou 5*, f***',
    'É *** de bom, e *** de caro': 'É *** de bom, e *** de caro',
  };
  for (const [texto, limpo] of Object.entries(textos)) assert.equal(limparTexto(texto), limpo);
});

test('a mark or a sign of money that stands alone is no word', () => {
  const casos: [dito: string, palavras: string][] = [
    ['Vraiment ? Oui !', 'Vraiment_?|Oui_!'],
    ['Il dit : « Bonjour » – et toi ...', 'Il|dit_:|«_Bonjour_»|–_et|toi_...'],
    ['? Regarde', '?_Regarde'],
    ['Custa US$ 89,00 ou R$ 1.500 hoje', 'Custa|US$_89,00|ou|R$_1.500|hoje'],
    ['Ça coûte 1 000 €, pas 12 € 3 fois', 'Ça|coûte|1_000_€,|pas|12_€|3|fois'],
    ['Ça coûte 1 299,90 €', 'Ça|coûte|1_299,90_€'],
    ['...', ''],
  ];
  for (const [dito, palavras] of casos) {
    // Splits before each blank, so that it stays at the head of its token as in whisper's output.
    // All tokens share the same times, since only the text is compared.
    const tokens = dito.split(/(?= )/).map((text): Dito => [text, 0, 100]);
    const texto = lidas(segmento(...tokens)).map(([escrita]) => escrita);
    assert.equal(texto.join('|').replaceAll('\xa0', '_'), palavras);
  }
});

test('a word has the last moment of attention on what is said of it', () => {
  // Attention counts in hundredths of a second, offsets in thousandths: 120 and 1200 both give
  // 1.2. The full stop's 480 and 5000 are ignored.
  const [palavra] = agruparPalavras([
    segmento([' 100', 0, 900, 80], ['%', 900, 1200, 120], ['.', 1200, 5000, 480]),
  ]);
  assert.deepEqual(palavra, { texto: '100%.', de: 0, ate: 1.2, atencao: 1.2 });
});

test('without blanks, segments and sentence marks part the text', () => {
  const fala = [
    segmento(
      ['今日', 0, 300],
      ['は', 300, 500],
      ['。', 500, 600],
      ['元気', 600, 900],
      ['？', 900, 950],
      ['」', 950, 960],
    ),
    segmento(['はい', 2000, 2500]),
  ];
  assert.deepEqual(lidas(...fala), [
    ['今日は。', 0, 0.5],
    ['元気？」', 0.6, 0.9],
    ['はい', 2, 2.5],
  ]);
  // A blank stands for the mark that a segment's end lacks. Where a token holds the beginning of a word, both are one.
  const letras = [...'声音比画面', '重要的'].map((text, i): Dito => [text, i * 200, i * 200 + 200]);
  // The blank is added once a later phrase follows, so "你好", the last, gets none.
  assert.deepEqual(lidas(segmento(...letras), segmento(['你好', 2000, 2500])), [
    ['声音', 0, 0.4],
    ['比', 0.4, 0.6],
    ['画面', 0.6, 1],
    ['重要的 ', 1, 1.2],
    ['你好', 2, 2.5],
  ]);
});
