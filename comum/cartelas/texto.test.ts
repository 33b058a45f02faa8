import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarTexto, type PalavraCronometrada } from '../projeto.ts';
import { corrigirPalavras, partirCartela } from './texto.ts';

const FALADA = normalizarTexto({
  texto: 'OLÁ PESSOAL TUDO BEM',
  inicio: 10,
  fim: 14,
  palavras: [
    { texto: 'Olá', de: 0.2, ate: 1 },
    { texto: 'pessoal', de: 1, ate: 2 },
    { texto: 'tudo', de: 2.2, ate: 3 },
    { texto: 'bem', de: 3, ate: 3.5 },
  ],
});

const escritas = (palavras: PalavraCronometrada[] | null) =>
  palavras?.map(({ texto, de, ate }) => `${texto} ${de}-${ate}`).join(', ');

test('a corrected text keeps the times of the words that it leaves alone', () => {
  const casos: [texto: string, esperadas: string | undefined][] = [
    ['Oi povo\ntudo  bom ', 'Oi 0.2-1, povo 1-2, tudo 2.2-3, bom 3-3.5'],
    ['OLÁ MEU POVÃO TUDO BEM', 'OLÁ 0.2-1, MEU 1-1.45, POVÃO 1.45-2.2, TUDO 2.2-3, BEM 3-3.5'],
    ['Olá tudo bem', 'Olá 0.2-1, tudo 2.2-3, bem 3-3.5'],
    ['Olá pessoal tudo bem aí', 'Olá 0.2-1, pessoal 1-2, tudo 2.2-3, bem 3-3.5, aí 3.5-4'],
    ['Olá meu pessoal tudo bem', 'Olá 0.2-0.6, meu 0.6-1, pessoal 1-2, tudo 2.2-3, bem 3-3.5'],
    ['a bc', 'a 0.2-1.3, bc 1.3-3.5'],
    [' ', undefined],
  ];
  for (const [texto, esperadas] of casos) assert.equal(escritas(corrigirPalavras(FALADA, texto)), esperadas);
  assert.equal(corrigirPalavras({ ...FALADA, palavras: null }, 'um título'), null);
  // What was typed beside a word takes its time once that word is deleted.
  const palavras = corrigirPalavras(FALADA, 'Olá meu pessoal tudo bem');
  const [, meu] = corrigirPalavras({ ...FALADA, palavras }, 'Olá meu tudo bem')!;
  assert.deepEqual(meu, { texto: 'meu', de: 0.6, ate: 2.2 });
});

test('a card splits by characters, and each half takes its own timed words', () => {
  const [primeira, segunda] = partirCartela(FALADA)!;
  assert.deepEqual([primeira.texto, segunda.texto], ['OLÁ PESSOAL', 'TUDO BEM']);
  assert.deepEqual([primeira.fim.toFixed(3), segunda.inicio, segunda.fim], ['12.316', primeira.fim, 14]);
  assert.equal(escritas(primeira.palavras), 'Olá 0.2-1, pessoal 1-2');
  assert.equal(escritas(segunda.palavras), 'tudo 0-0.684, bem 0.684-1.184');

  const outras = partirCartela({ ...FALADA, texto: ' um  dois três' })!;
  assert.deepEqual(
    outras.flatMap(({ texto, palavras }) => [texto, palavras]),
    ['um dois', null, 'três', null],
  );
  assert.equal(partirCartela({ ...FALADA, texto: ' só ' }), null);
});
