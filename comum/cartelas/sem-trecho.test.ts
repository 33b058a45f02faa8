/*
 * Checks what cartelaSemTrecho leaves of a card when a span of the timeline is cut out: which
 * words stay, and where the card and its words then stand. The first test applies two cuts in a
 * row, the second measures how much of a card without timed words may go.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarTexto } from '../projeto.ts';
import { cartelaSemTrecho } from './sem-trecho.ts';

test('cards keep to what they stand on when several spans go', () => {
  const palavras = [
    { texto: 'um', de: 0, ate: 0.5 },
    { texto: 'dois', de: 1.1, ate: 1.9 },
    { texto: 'três', de: 2.5, ate: 3 },
  ];
  const cartelas = [
    { texto: 'antes', inicio: 0, fim: 1 },
    { texto: 'UM DOIS TRÊS', inicio: 1, fim: 4, palavras },
    { texto: 'dentro', inicio: 5.1, fim: 6.9 },
    { texto: 'sobre os dois', inicio: 2.5, fim: 8 },
    { texto: 'depois', inicio: 9, fim: 10 },
  ].map((cartela) => normalizarTexto(cartela));
  // The last first: a span that is gone would move those after it.
  const ficam = [
    { inicio: 5, fim: 7 },
    { inicio: 2, fim: 3 },
  ].reduce((restam, trecho) => restam.flatMap((uma) => cartelaSemTrecho(uma, trecho) ?? []), cartelas);
  // The last card starts at 9, moves to 7 with the first cut and to 6 with the second. The one
  // from 2.5 to 8 loses two seconds inside, then half a second at its head.
  assert.deepEqual(
    ficam.map(({ texto, inicio, fim }) => [texto, inicio, fim]),
    [
      ['antes', 0, 1],
      ['UM TRÊS', 1, 3],
      ['sobre os dois', 2, 5],
      ['depois', 6, 7],
    ],
  );
  assert.deepEqual(ficam[1]?.palavras?.at(-1), { texto: 'três', de: 1.5, ate: 2 });
  // Of a word that keeps a few hundredths nothing is heard, also in a card that is drawn as a whole.
  const emBloco = normalizarTexto({ texto: 'um dois três', inicio: 1, fim: 4, _ditas: palavras });
  assert.equal(cartelaSemTrecho(emBloco, { inicio: 2.14, fim: 2.86 })?.texto, 'um três');
  // The card is shown until 3 but its words reach to 4, so a cut from 3.4 on still takes the third
  // word, said from 3.5.
  const _cedeu = { inicio: 1, fim: 3, de: 1, ate: 4 };
  const cedeu = { ...emBloco, texto: 'um dois três', _ditas: palavras, fim: 3, _cedeu };
  assert.equal(cartelaSemTrecho(cedeu, { inicio: 3.4, fim: 4 })?.texto, 'um dois');
});

test('a caption without times leaves with three quarters of its time', () => {
  // Of four seconds, 2.9 are under three quarters and 3.1 are over. Without an origin the card
  // stays in both cases.
  for (const [ate, fica] of [
    [2.9, true],
    [3.1, false],
  ] as const)
    for (const origem of ['srt', undefined]) {
      const linha = normalizarTexto({ texto: 'uma linha lida', inicio: 0, fim: 4, origem });
      const resta = cartelaSemTrecho(linha, { inicio: 0, fim: ate });
      assert.equal(Boolean(resta), fica || !origem, `${origem} ${ate}`);
    }
});
