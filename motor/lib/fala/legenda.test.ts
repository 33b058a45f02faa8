/*
 * Runs speech through to finished caption cards without a real recogniser: a fake model and a fake
 * whisper answer with given words, and a sound file is made with speech at the same moments.
 * `transcrever` then builds the cards in the mode asked for, and their text, times and counts are
 * compared whole.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Dito, fingirModelo, fingirWhisper, somDeFala } from '../../../testes/whisper.ts';
import { transcrever } from './legenda.ts';

const VISUAL = { cor: '#FFFFFF', estilo: 'contorno', animacao: 'nenhuma' };

/** Captions of a file in which these words are said, each from its first to its last moment. */
async function legendar(palavras: [string, number, number][], opcoes = {}) {
  fingirModelo();
  // The fake whisper takes milliseconds and the sound takes seconds, so each span is converted
  // here but not below. Both must describe the same moments.
  const ditos = palavras.map(([texto, de, ate]): Dito => [` ${texto}`, de * 1000, ate * 1000]);
  fingirWhisper({ segmentos: [ditos] });
  const som = await somDeFala(5, ...palavras.map(([, de, ate]): [number, number] => [de, ate]));
  return transcrever(som, { refazer: true, ...opcoes });
}

test('one word at a time stays until the next one, and leaves with the speech before a pause', async () => {
  const { cartelas, ...resto } = await legendar(
    [
      ['olá', 0, 0.4],
      ['mundo', 0.5, 0.9],
      ['tudo', 3, 3.4],
    ],
    { modo: 'dinamica' },
  );
  const comum = { posicao: 'centro', tamanho: 1.05, ritmo: 'rajada', ...VISUAL };
  const palavra = (texto: string) => [{ texto, de: 0, ate: 0.4, ouvida: texto }];
  // "Olá" ends at 0.4 but stays until "mundo" begins at 0.5. Before the pause a card outlasts its
  // word by 0.25 s: 0.9 becomes 1.15, and 3.4 becomes 3.65. Word times count from the start of
  // their own card.
  assert.deepEqual(cartelas, [
    { texto: 'OLÁ', inicio: 0, fim: 0.5, palavras: palavra('olá'), ...comum },
    { texto: 'MUNDO', inicio: 0.5, fim: 1.15, palavras: palavra('mundo'), ...comum },
    { texto: 'TUDO', inicio: 3, fim: 3.65, palavras: palavra('tudo'), ...comum },
  ]);
  assert.deepEqual(resto, {
    legibilidade: { divididas: 0, estendidas: 0, unidas: 0, restantes: [] },
    idioma: 'pt',
    modelo: 'base',
    doCache: false,
    ajustes: { aparadasNoSom: 0, descartadasSemFala: 0 },
  });
});

test('lines end with the sentence, and short ones stay until they can be read', async () => {
  const { cartelas } = await legendar([
    ['Hoje vamos', 0, 0.8],
    ['falar de legendas.', 0.8, 1.6],
    ['Elas ajudam', 2.5, 3.2],
  ]);
  const comum = { posicao: 'baixo', tamanho: 0.62, ...VISUAL };
  // The first card has 29 characters in 1.6 s, about 18 per second, and needs no more time. The
  // second was said in 0.7 s and stays for a full second, to 3.5, while its word still ends at
  // 0.7.
  assert.deepEqual(cartelas, [
    {
      texto: 'Hoje vamos falar de legendas.',
      inicio: 0,
      fim: 1.6,
      ...comum,
      _ditas: [
        { texto: 'Hoje vamos', de: 0, ate: 0.8, ouvida: 'Hoje vamos' },
        { texto: 'falar de legendas.', de: 0.8, ate: 1.6, ouvida: 'falar de legendas.' },
      ],
    },
    {
      texto: 'Elas ajudam',
      inicio: 2.5,
      fim: 3.5,
      ...comum,
      _ditas: [{ texto: 'Elas ajudam', de: 0, ate: 0.7, ouvida: 'Elas ajudam' }],
    },
  ]);
  assert.deepEqual((await legendar([])).cartelas, []);
});
