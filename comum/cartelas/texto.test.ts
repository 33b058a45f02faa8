/*
 * Checks that a card's timed words follow its text when somebody corrects it, moves a word over
 * from a neighbour or splits the card. The cases vary one spoken caption of four words, mostly
 * comparing its words written out with their times, which count from the card's start.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarTexto, type PalavraCronometrada } from '../projeto.ts';
import { corrigirPalavras, partirCartela } from './texto.ts';

/**
 * The silences matter below: 0 to 0.2, 2 to 2.2 and 3.5 to 4. The other words touch, which leaves
 * no room between them.
 */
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
  // MEU POVÃO gets 1 to 2.2, up to where the next word begins, shared by 3 and 5 letters: 1.2 ×
  // 3/8 = 0.45. Between Olá and pessoal there is no time at all, so a word typed there takes part
  // of Olá's 0.8 seconds.
  const casos: [texto: string, esperadas: string | undefined][] = [
    ['Oi povo\ntudo  bom ', 'Oi 0.2-1, povo 1-2, tudo 2.2-3, bom 3-3.5'],
    ['OLÁ MEU POVÃO TUDO BEM', 'OLÁ 0.2-1, MEU 1-1.45, POVÃO 1.45-2.2, TUDO 2.2-3, BEM 3-3.5'],
    ['Olá tudo bem', 'Olá 0.2-1, tudo 2.2-3, bem 3-3.5'],
    ['Olá pessoal tudo bem aí', 'Olá 0.2-1, pessoal 1-2, tudo 2.2-3, bem 3-3.5, aí 3.5-4'],
    ['Olá meu pessoal tudo bem', 'Olá 0.2-0.6, meu 0.6-1, pessoal 1-2, tudo 2.2-3, bem 3-3.5'],
    ['Oi meu pessoal tudo bom', 'Oi 0.2-0.52, meu 0.52-1, pessoal 1-2, tudo 2.2-3, bom 3-3.5'],
    ['Pessoal tudo bem aí', 'Pessoal 1-2, tudo 2.2-3, bem 3-3.5, aí 3.5-4'],
    ['a bc', 'a 0.2-1.3, bc 1.3-3.5'],
    [' ', undefined],
  ];
  for (const [texto, esperadas] of casos) assert.equal(escritas(corrigirPalavras(FALADA, texto)), esperadas);
  assert.equal(corrigirPalavras({ ...FALADA, palavras: null }, 'um título'), null);
  // What was typed beside a word takes its time once that word is deleted.
  const palavras = corrigirPalavras(FALADA, 'Olá meu pessoal tudo bem');
  // The corrected words go back in, since only they carry the mark `posta` on "meu". The strict
  // comparison also shows that it loses this mark.
  const [, meu] = corrigirPalavras({ ...FALADA, palavras }, 'Olá meu tudo bem')!;
  assert.deepEqual(meu, { texto: 'meu', de: 0.6, ate: 2.2 });
  // Of a word that was typed once more, one is still said.
  const dobrada = corrigirPalavras(FALADA, 'Olá pessoal tudo tudo bem')!;
  assert.deepEqual(
    dobrada.flatMap(({ posta }, i) => (posta ? i : [])),
    [3],
  );
});

test('a word that is moved over from a neighbour is still said at its time', () => {
  const vizinhas = [
    { texto: 'e', de: -0.5, ate: -0.3 },
    { texto: 'se', de: -0.3, ate: 0.1 },
    { texto: 'hoje', de: 3.6, ate: 4 },
  ];
  // A neighbour's word is recognised only at the text's edge. Inside it, "hoje" counts as typed
  // and shares Olá's time: 0.2 + 0.8 × 3/7 = 0.543.
  const casos: [texto: string, esperadas: string][] = [
    ['SE olá pessoal tudo bem', 'SE -0.3-0.1, olá 0.2-1, pessoal 1-2, tudo 2.2-3, bem 3-3.5'],
    ['E se olá pessoal tudo bem', 'E -0.5--0.3, se -0.3-0.1, olá 0.2-1, pessoal 1-2, tudo 2.2-3, bem 3-3.5'],
    ['Olá pessoal tudo bem hoje', 'Olá 0.2-1, pessoal 1-2, tudo 2.2-3, bem 3-3.5, hoje 3.6-4'],
    ['Olá hoje pessoal tudo bem', 'Olá 0.2-0.543, hoje 0.543-1, pessoal 1-2, tudo 2.2-3, bem 3-3.5'],
  ];
  for (const [texto, esperadas] of casos)
    assert.equal(escritas(corrigirPalavras(FALADA, texto, vizinhas)), esperadas);
  assert.equal(corrigirPalavras(FALADA, casos[0]![0], vizinhas)?.[0]?.posta, undefined);
});

test('a card splits where its second half begins to be said, and by characters without such times', () => {
  // "tudo" begins at 2.2, so the cut is at 12.2 and the second part's words count from there:
  // "bem" ends at 3.5 - 2.2 = 1.3.
  const [primeira, segunda] = partirCartela(FALADA)!;
  assert.deepEqual([primeira.texto, segunda.texto], ['OLÁ PESSOAL', 'TUDO BEM']);
  assert.deepEqual([primeira.fim, segunda.inicio, segunda.fim], [12.2, 12.2, 14]);
  assert.equal(escritas(primeira.palavras), 'Olá 0.2-1, pessoal 1-2');
  assert.equal(escritas(segunda.palavras), 'tudo 0-0.8, bem 0.8-1.3');

  // Three written words can't match four timed ones. "um dois" has 7 of 11 characters, its blank
  // included: 4 × 7/11 = 2.545 seconds.
  const outras = partirCartela({ ...FALADA, texto: ' um  dois três' })!;
  assert.deepEqual(
    outras.flatMap(({ texto, inicio, palavras }) => [texto, inicio, palavras]),
    ['um dois', 10, null, 'três', 12.545, null],
  );
  // Five of nine words go first, even though that cuts a line in two. The other line breaks stay.
  const lista = partirCartela({
    ...FALADA,
    palavras: null,
    texto: '\n300 g de arroz\n2 ovos\n\nSal e leite',
  })!;
  assert.deepEqual(
    lista.map(({ texto }) => texto),
    ['300 g de arroz\n2', 'ovos\n\nSal e leite'],
  );
  assert.equal(partirCartela({ ...FALADA, texto: ' só ' }), null);
});
