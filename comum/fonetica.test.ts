/*
 * Checks the sound comparison in the order in which it is built: bare letters, then sound keys,
 * then edit counts, then the likeness that weighs keys and letters together. The scored pairs
 * serve twice: they fix the full likeness, and their texts, alone and joined, show that a floor
 * only turns low scores into 0.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { chave, chaveFrase, distancia, normalizar, semelhanca, semelhancaDeSons, somDe } from './fonetica.ts';

test('a text is reduced to its bare letters', () => {
  const casos: [texto: string, normal: string][] = [
    ['  Você, "aí"!\n', 'voce ai'],
    ['3D a\u0303o', '3d ao'],
    ['bom \u2003 dia', 'bom \u2003 dia'],
    ['straße', 'strae'],
    ['… —', ''],
    ['', ''],
  ];
  for (const [texto, normal] of casos) assert.equal(normalizar(texto), normal, texto);
});

test('words that sound alike have one key', () => {
  // In "exceto" both x and c become S, and the doubled S then shrinks to one: ESETO.
  const casos = {
    quero: 'KERO',
    carro: 'KARO',
    casa: 'KASA',
    caza: 'KASA',
    ação: 'ASAO',
    assão: 'ASAO',
    'ac\u0327a\u0303o': 'ASAO',
    AÇÃO: 'ASAO',
    filho: 'FELO',
    banho: 'BANO',
    chave: 'XAVE',
    show: 'XOV',
    nascer: 'NASER',
    exceto: 'ESETO',
    excelente: 'ESELENTE',
    guerra: 'GERA',
    gente: 'JENTE',
    girafa: 'JERAFA',
    quando: 'KOANDO',
    hoje: 'OJE',
    yoga: 'IOGA',
    xícara: 'XEKARA',
    bairro: 'BAERO',
    barro: 'BARO',
    ideia: 'EDEA',
    água: 'AGOA',
    zona: 'SONA',
    phone: 'FONE',
    janela: 'JANELA',
    '3d': '3D',
    hhh: '',
    '?': '',
  };
  for (const [palavra, esperada] of Object.entries(casos)) assert.equal(chave(palavra), esperada, palavra);
  assert.equal(chaveFrase('Bem  vindo!'), 'BEMVENDO');
  // Doubles shrink only within a word, so both L stay where the two words meet.
  assert.equal(chaveFrase('sal limpo'), 'SALLEMPO');
});

test('letters are counted up to a ceiling', () => {
  assert.equal(distancia('pasta', 'pastel'), 2);
  assert.equal(distancia('a', 'abcd', 2), 3);
  assert.equal(distancia('abcdef', 'uvwxyz', 2), 3);
  assert.equal(distancia('abab', 'baba', 1), 2);
  // The default ceiling is 99, hence 100; 300 letters also outgrow the first 64 places of the
  // shared row.
  assert.equal(distancia('a'.repeat(300), 'b'.repeat(300)), 100);
});

/**
 * "pra" and "para" differ by one vowel, half a sound of four, and one letter of four: 0.8 × 0.875
 * + 0.2 × 0.75 = 0.85.
 */
const PARES: [a: string, b: string, nota: number][] = [
  ['casa', 'caza', 0.95],
  ['ação', 'assão', 0.92],
  ['quero', 'carro', 0.78],
  ['bairro', 'barro', 0.8867],
  ['pra', 'para', 0.85],
  ['bom dia', 'bondia', 0.8381],
  ['sal limpo', 'sallimpo', 0.9],
  ['bem vindo', 'bemvindo', 1],
  ['vídeo', 'vidio', 0.96],
  ['Você', 'voce!', 1],
  ['casa', '!', 0],
  ['', '', 0],
];

test('likeness follows the sound, and the letters break ties', () => {
  for (const [a, b, nota] of PARES) {
    assert.equal(semelhanca(a, b).toFixed(4), nota.toFixed(4), `${a} ${b}`);
    assert.equal(semelhanca(b, a), semelhanca(a, b));
  }
});

test('a likeness below the asked one is given as none, and no other changes', () => {
  const textos = PARES.flatMap(([a, b]) => [a, b, `${a} ${b}`]);
  for (const a of textos)
    for (const b of textos)
      for (const piso of [0.3, 0.62, semelhanca(a, b)]) {
        const inteira = semelhanca(a, b);
        const rapida = semelhancaDeSons(somDe(a), somDe(b), piso);
        // With the score itself as floor, the pair must still pass: only what lies strictly below
        // becomes 0.
        assert.equal(rapida, inteira >= piso ? inteira : 0, `${a}, ${b}, ${piso}`);
      }
});
