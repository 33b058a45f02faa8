import assert from 'node:assert/strict';
import { test } from 'node:test';
import { agruparPalavras, colarNoSom, limparTexto } from './palavras.ts';
import type { Segmento } from './whisper.ts';

/** Text, start and end in milliseconds, and the moment of whisper's attention. */
type Dito = [text: string, from: number, to: number, t_dtw?: number];

function segmento(...ditos: Dito[]): Segmento {
  return {
    tokens: ditos.map(([text, from, to, t_dtw = -1]) => ({ text, offsets: { from, to }, t_dtw, p: 1 })),
  };
}

const lidas = (...segmentos: Segmento[]) =>
  agruparPalavras(segmentos).map(({ texto, de, ate }) => [texto, de, ate]);

test('tokens become whole words, without what whisper notes about the sound', () => {
  const casos: [segmentos: Segmento[], palavras: (string | number)[][]][] = [
    [[segmento([' des', 0, 200], ['cul', 200, 400], ['pa', 400, 700])], [['desculpa', 0, 0.7]]],
    [[segmento([' [MÚS', 0, 9], ['ICA', 0, 9], [' DE', 0, 9], [' FUNDO]', 0, 9])], []],
    [
      [segmento(['<|pt|>', 0, 0], ['[_BEG_]', 0, 0], [' [música]', 0, 500], [' olá', 500, 900])],
      [['olá', 0.5, 0.9]],
    ],
    // A word may go on in the next segment, and a lone blank parts two.
    [
      [segmento([' Olá', 0, 400]), segmento([',', 400, 400], [' ', 400, 400], ['ê', 400, 400])],
      [
        ['Olá,', 0, 0.4],
        ['ê', 0.4, 0.48],
      ],
    ],
  ];
  for (const [segmentos, palavras] of casos) assert.deepEqual(lidas(...segmentos), palavras);
  assert.equal(limparTexto('[música]  olá (risos) mundo '), 'olá mundo');
});

test("the moments of whisper's attention time the words where they can be believed", () => {
  const plano: Dito[] = [
    [' um', 0, 900],
    [' dois', 900, 1800],
    [' três', 1800, 2700],
  ];
  const com = (...dtw: number[]) =>
    segmento(...plano.map(([texto, de, ate], i): Dito => [texto, de, ate, dtw[i]!]));
  const sem = [
    ['um', 0, 0.9],
    ['dois', 0.9, 1.8],
    ['três', 1.8, 2.7],
  ];
  assert.deepEqual(lidas(com(50, 50, 50)), sem);
  assert.deepEqual(lidas(com(50, 44, 90)), sem);
  // Short words last as long as they have letters, but don't begin before the one before has ended.
  assert.deepEqual(lidas(com(995, 1000, 1100)), [
    ['um', 9.85, 9.95],
    ['dois', 9.95, 10],
    ['três', 10.8, 11],
  ]);
  // A full stop falls on the end of the segment, long after the speech.
  assert.deepEqual(lidas(segmento([' fim', 0, 900, 80], ['.', 900, 5000, 480])), [['fim.', 0.6, 0.8]]);
});

test('without blanks, segments and sentence marks part the text', () => {
  const fala = [
    segmento(
      ['今日', 0, 300, 30],
      ['は', 300, 500, 50],
      ['。', 500, 600, 60],
      ['元気', 600, 900, 90],
      ['？', 900, 950, 95],
      ['」', 950, 960],
    ),
    segmento(['はい', 2000, 2500, 250]),
  ];
  assert.deepEqual(lidas(...fala), [
    ['今日は。', 0.2, 0.5],
    ['元気？」', 0.8, 0.9],
    ['はい', 2.4, 2.5],
  ]);
  // Within a sentence words touch, and a blank stands for the mark that a segment's end lacks.
  const letras = [...'声音比画面重要'].map((letra, i): Dito => [letra, i * 200, i * 200 + 200, i * 20 + 20]);
  assert.deepEqual(lidas(segmento(...letras), segmento(['你好', 2000, 2500, 250])), [
    ['声音', 0.1, 0.4],
    ['比', 0.4, 0.6],
    ['画面', 0.6, 1],
    ['重要 ', 1, 1.4],
    ['你好', 2.4, 2.5],
  ]);
  // A sentence goes on after a breath.
  const energia = [
    ...Array(10).fill(-20),
    ...Array(4).fill(-80),
    ...Array(10).fill(-20),
    ...Array(9).fill(-80),
  ];
  assert.deepEqual(colarNoSom(energia, [{ texto: '今日は元気ですか', de: 0.2, ate: 3 }]).palavras, [
    { texto: '今日は元気ですか', de: 0.2, ate: 2.4 },
  ]);
});

test('words keep to the sound, and one that nobody said goes', () => {
  // Speech from 0.5 to 1.0 and from 2.0 to 2.1.
  const energia = [
    ...Array(5).fill(-80),
    ...Array(5).fill(-20),
    ...Array(10).fill(-80),
    -20,
    ...Array(20).fill(-80),
  ];
  const colar = (de: number, ate: number) => {
    const { palavras, ...contas } = colarNoSom(energia, [{ texto: 'a', de, ate }]);
    return [palavras.map((palavra) => [palavra.de, palavra.ate]), contas];
  };
  assert.deepEqual(colar(0.6, 0.9), [[[0.6, 0.9]], { aparadas: 0, descartadas: 0 }]);
  assert.deepEqual(colar(0.72, 2.02), [[[0.72, 1]], { aparadas: 1, descartadas: 0 }]);
  assert.deepEqual(colar(1.9, 2.5), [[[2, 2.1]], { aparadas: 1, descartadas: 0 }]);
  assert.deepEqual(colar(0.98, 1.5), [[[0.98, 1.02]], { aparadas: 0, descartadas: 0 }]);
  assert.deepEqual(colar(1, 2), [[], { aparadas: 0, descartadas: 1 }]);
});
