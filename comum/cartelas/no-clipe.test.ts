/*
 * Checks how captions timed in a media file land on the timeline. Clips are normalised first, then
 * given to `cartelasNoClipe` for a single clip or `cartelasNosPedacos` for one cut into pieces.
 * The cases cover the bounds of a card, the times of its words, and its text once some words are
 * gone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe } from '../projeto.ts';
import { cartelasNoClipe, cartelasNosPedacos } from './no-clipe.ts';

/**
 * Seconds 2 to 8 of the file at double speed fill 10 to 13 on the timeline.
 */
const CORTE = { inicio: 10, entrada: 2, saida: 8, velocidade: 2 };

test('a card is cut to the trim, divided by the speed and held inside the clip', () => {
  const casos: [string, object, [number, number], number[]][] = [
    ['across the entry', CORTE, [1.5, 3], [10, 10.5]],
    ['across the exit', CORTE, [7.5, 9.2], [12.75, 13]],
    ['in the margin at the exit', CORTE, [7.985, 9], []],
    ['in the margin at the entry', CORTE, [0, 2.015], []],
    ['across the end of a freeze', { ...CORTE, congelar: 1 }, [3, 7], [10.5, 11]],
    ['after a freeze', { ...CORTE, congelar: 1 }, [5, 7], []],
    ['to the end of the file', { inicio: 1, _duracaoArquivo: 30 }, [29, 31], [30, 31]],
  ];
  // Across the exit, 7.5 lands at 10 + 5.5 / 2 = 12.75, and 9.2 is held to 8, which lands at 13. A
  // card that is left out gives an empty list.
  for (const [caso, clipe, [inicio, fim], tempos] of casos) {
    const postas = cartelasNoClipe([{ inicio, fim }], normalizarClipe(clipe));
    assert.deepEqual(
      postas.flatMap((posta) => [posta.inicio, posta.fim]),
      tempos,
      caso,
    );
  }
});

test('words shift by what the trim took, and only then follow the speed', () => {
  const palavras = [
    { texto: 'A', de: 0, ate: 1.1 },
    { texto: 'B', de: 0.9, ate: 1.8 },
  ];
  // The trim takes 0.5 from the card, so B begins at (0.9 - 0.5) / 2 = 0.2. Its end would be 0.65
  // but is held to the card's 0.5, while `aos` keeps the uncut seconds of the file.
  const cartela = { inicio: 1.5, fim: 3, ritmo: 'rajada', palavras };
  assert.deepEqual(cartelasNoClipe([cartela], normalizarClipe(CORTE)), [
    {
      inicio: 10,
      fim: 10.5,
      _ouvidaAos: 2,
      ritmo: 'rajada',
      palavras: [
        { texto: 'A', de: 0, ate: 0.3, aos: [1.5, 2.6] },
        { texto: 'B', de: 0.2, ate: 0.5, aos: [2.4, 3.3] },
      ],
    },
  ]);
});

test('a card without timed words stands over all the pieces that say some of it, and timed words are shared out', () => {
  const pedacos = [
    { inicio: 0, entrada: 1, saida: 3 },
    { inicio: 2, entrada: 5, saida: 8 },
  ].map((pedaco) => normalizarClipe(pedaco));
  // The second card lies wholly in the film cut out between 3 and 5, so nothing is left of it. The
  // third gives 1.8 to 2 and 2 to 3, which touch and become one.
  const ditas = [
    { inicio: 1.5, fim: 3.5 },
    { inicio: 3.5, fim: 4.5 },
    { inicio: 2.8, fim: 6 },
  ];
  assert.deepEqual(cartelasNosPedacos(ditas, pedacos), [
    { inicio: 0.5, fim: 2, _ouvidaAos: 1.5 },
    { inicio: 1.8, fim: 3, _ouvidaAos: 2.8 },
  ]);
  // Once the pieces stand apart, only the longer part is kept: 1 second at 9 against 0.2 at 1.8.
  const separados = [pedacos[0]!, { ...pedacos[1]!, inicio: 9 }];
  assert.deepEqual(cartelasNosPedacos([{ inicio: 2.8, fim: 6 }], separados), [
    { inicio: 9, fim: 10, _ouvidaAos: 5 },
  ]);
  // "olá" is heard from 2 to 5.2, and its middle, 3.6, was cut out. The first piece plays 1 second
  // of it and the second only 0.2, so it goes to the first.
  const palavras = [
    { texto: 'olá', de: 0, ate: 3.2 },
    { texto: 'mundo', de: 3.2, ate: 4 },
  ];
  const repartida = cartelasNosPedacos([{ texto: 'Olá mundo', inicio: 2, fim: 6, palavras }], pedacos);
  assert.deepEqual(
    repartida.map(({ texto, inicio, fim }) => [texto, inicio, fim]),
    [
      ['Olá', 1, 2],
      ['mundo', 2, 3],
    ],
  );
});

test('words that the trim took leave the text, and a card that keeps none is left out', () => {
  const palavras = ['um', 'São Paulo', 'três'].map((texto, i) => ({ texto, de: i, ate: i + 1 }));
  const cartela = { texto: 'UM SÃO PAULO TRÊS', inicio: 0, fim: 4, palavras };
  // A word whose middle falls exactly on the entry, as at 1.5, is kept. From 3.2 on the card still
  // lasts, but its words are over.
  const casos: [object, [string, number][]][] = [
    [{ entrada: 1.5, saida: 9 }, [['SÃO PAULO TRÊS', 2]]],
    [{ entrada: 1, saida: 2 }, [['SÃO PAULO', 1]]],
    [{ entrada: 3.2, saida: 9 }, []],
  ];
  for (const [corte, esperado] of casos)
    assert.deepEqual(
      cartelasNoClipe([cartela], normalizarClipe(corte)).map((posta) => [posta.texto, posta.palavras.length]),
      esperado,
    );
});
