/*
 * Checks vozOuCancao on made-up waveforms of two levels, one while a word is said and one between
 * words. The same word times shape the sound and are handed over as what was heard, so how far
 * words stand out is known beforehand. Two more tests cover a waveform that is missing and clips
 * that carry their own answer.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Colunas, Timbre } from './onda.ts';
import { type OQueSoa, vozOuCancao } from './voz-ou-cancao.ts';

const SEGUNDOS = 40;
const POR_SEGUNDO = 200;

/** The waveform of a sound that is as loud, in dBFS, as `nivel` says at each moment. */
function onda(timbre: Timbre, nivel: (t: number) => number): Colunas {
  // Turns dBFS into steps of 255: -12 gives 64, while -42 gives 2, too low for relevo to measure,
  // so that the soft recording is judged without a figure.
  const niveis = Array.from({ length: SEGUNDOS * POR_SEGUNDO }, (_, i) =>
    Math.round(255 * 10 ** (nivel(i / POR_SEGUNDO) / 20)),
  );
  // A column takes three bytes, of which emPassos reads the third.
  return { duracao: SEGUNDOS, niveis: Uint8Array.from(niveis.flatMap((um) => [um, um, um])), timbre };
}

test('a recording is a voice, a song or noise by what it is made of, and by how far its words stand out', () => {
  // No word is as long as the one before, and after some of them whoever speaks breathes.
  const ditas: { de: number; ate: number }[] = [];
  // Gaps of 0.04 s vanish within a step of 0.1 s. The pauses of 0.6 to 1 s, after two words in
  // eight, give relevo its quiet moments.
  for (let i = 0, de = 0.5; de < SEGUNDOS - 1; i++) {
    const ate = de + 0.15 + ((i * i) % 7) * 0.06;
    ditas.push({ de, ate });
    de = ate + ((i * 5) % 8 < 2 ? 0.6 + (i % 3) * 0.2 : 0.04);
  }
  const dita = (t: number): boolean => ditas.some(({ de, ate }) => t >= de && t < ate);
  const fala = (timbre: Timbre, voz: number, fundo: number): Colunas =>
    onda(timbre, (t) => (dita(t) ? voz : fundo));
  // The same 6 dB between words and background makes a voice of 'melodia', whose limit is 3.5, and
  // a song of 'música', whose limit is 8.
  const casos: [string, Colunas, comPalavras: OQueSoa, semPalavras: OQueSoa, porOuvir: OQueSoa][] = [
    ['plain', fala('voz', -20, -70), 'voz', 'ruído', 'voz'],
    ['levelled by the phone', fala('voz', -16, -26), 'voz', 'ruído', undefined],
    ['recorded softly', fala('voz', -42, -70), 'voz', 'ruído', undefined],
    ['levelled over soft music', fala('melodia', -16, -22), 'voz', 'canção', undefined],
    ['over music', fala('música', -16, -26), 'voz', 'canção', undefined],
    ['a sung song', fala('música', -12, -18), 'canção', 'canção', 'canção'],
    ['sung alone', fala('música', -12, -40), 'voz', 'canção', 'voz'],
    ['a rapped song', fala('melodia', -12, -14), 'canção', 'canção', undefined],
    ['rain', onda('ruído', () => -30), 'voz', 'ruído', 'ruído'],
    [
      'a sentence in an empty room',
      onda('ruído', (t) => (t > 30 && dita(t) ? -20 : -60)),
      'voz',
      'ruído',
      undefined,
    ],
  ];
  for (const [caso, som, ...esperado] of casos) {
    // In the order of the expected columns: words heard, none found, nobody listened yet.
    const achado = [ditas, [], null].map((palavras) => vozOuCancao({}, { palavras, onda: som }));
    assert.deepEqual(achado, esperado, caso);
  }
});

test('until its waveform was read, nobody knows what a sound is', () => {
  const palavras = [{ de: 1, ate: 2 }];
  for (const ouvida of [palavras, [], null]) assert.equal(vozOuCancao({}, { palavras: ouvida }), undefined);
  assert.equal(vozOuCancao({}, { palavras, onda: null }), undefined);
  // Null says that there is no waveform to wait for, so a sound heard without words is settled.
  assert.equal(vozOuCancao({}, { palavras: [], onda: null }), 'canção');
});

test('what has made a sound knows what it is, whatever is heard in it', () => {
  const palavras = [{ de: 1, ate: 2 }];
  assert.equal(vozOuCancao({ _feito: 'composto' }, { palavras }), 'canção');
  assert.equal(vozOuCancao({ _simplesMusica: true }, { palavras }), 'canção');
  assert.equal(vozOuCancao({ _feito: 'narrado' }, { palavras: [] }), 'voz');
  assert.equal(vozOuCancao({ _feito: 'gravado' }), 'voz');
});
