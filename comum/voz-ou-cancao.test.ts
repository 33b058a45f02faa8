import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Colunas } from './onda.ts';
import { vozOuCancao } from './voz-ou-cancao.ts';

const SEGUNDOS = 40;
const POR_SEGUNDO = 200;

/** The waveform of a sound that is as loud, in dBFS, as `nivel` says at each moment. */
function onda(nivel: (t: number) => number): Colunas {
  const niveis = Array.from({ length: SEGUNDOS * POR_SEGUNDO }, (_, i) =>
    Math.round(255 * 10 ** (nivel(i / POR_SEGUNDO) / 20)),
  );
  return { duracao: SEGUNDOS, niveis: Uint8Array.from(niveis.flatMap((um) => [um, um, um])) };
}

test('a recording is a voice or a song where what was heard tells it, and else nobody knows', () => {
  // No word is as long as the one before, and after some of them whoever speaks breathes.
  const ditas: { de: number; ate: number }[] = [];
  for (let i = 0, de = 0.5; de < SEGUNDOS - 1; i++) {
    const ate = de + 0.15 + ((i * i) % 7) * 0.06;
    ditas.push({ de, ate });
    de = ate + ((i * 5) % 8 < 2 ? 0.6 + (i % 3) * 0.2 : 0.04);
  }
  const dita = (t: number): boolean => ditas.some(({ de, ate }) => t >= de && t < ate);
  const fala = (voz: number, fundo: number): Colunas => onda((t) => (dita(t) ? voz : fundo));
  const tambor = onda((t) => -6 - 80 * (t % 0.5));
  const cancao = onda((t) => -14 + 2 * Math.sin(2 * t));
  const casos: [
    string,
    Colunas,
    heard: 'voz' | 'canção' | undefined,
    unheard: 'voz' | undefined,
    boolean?,
  ][] = [
    ['plain', fala(-20, -70), 'voz', 'voz'],
    ['long sentences and pauses', onda((t) => (t % 4 < 2 ? -16 : -70)), 'voz', 'voz'],
    ['levelled by the phone', fala(-16, -31), 'voz', 'voz'],
    ['compressed over soft music', fala(-16, -26), 'voz', undefined],
    ['in a street', fala(-18, -27), 'voz', undefined],
    ['too quiet to be measured', fala(-42, -70), undefined, undefined],
    ['a song', cancao, 'canção', undefined, true],
    ['a sung one', fala(-12, -14), 'canção', undefined],
    ['a rapped one', fala(-12, -18), undefined, undefined],
    ['a slow one with a piano', fala(-18, -25), undefined, undefined],
    ['drums', tambor, 'canção', undefined, true],
  ];
  for (const [caso, som, ouvida, porOuvir, semPalavras] of casos) {
    assert.equal(vozOuCancao({}, { palavras: semPalavras ? [] : ditas, onda: som }), ouvida, caso);
    assert.equal(vozOuCancao({}, { palavras: null, onda: som }), porOuvir, `${caso}, which nobody has heard`);
  }
});

test('what has made a sound knows what it is, whatever is heard in it', () => {
  const palavras = [{ de: 1, ate: 2 }];
  assert.equal(vozOuCancao({ _feito: 'composto' }, { palavras }), 'canção');
  assert.equal(vozOuCancao({ _simplesMusica: true }, { palavras }), 'canção');
  assert.equal(vozOuCancao({ _feito: 'narrado' }, { palavras: [] }), 'voz');
  assert.equal(vozOuCancao({ _feito: 'gravado' }), 'voz');
  assert.equal(vozOuCancao({}, { palavras }), undefined);
});
