/*
 * Checks that the middle of the spoken words, not of the time on screen, decides which clips show
 * a caption, and that its times are moved to the timeline and trimmed to the clip.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe } from '../../comum/projeto.ts';
import { faladasNoClipe } from './faladas.ts';

test('a caption shows in every clip that plays what it says, and nowhere else', () => {
  const palavra = (texto: string, de: number, ate: number, fim = ate) => ({
    ...{ texto, inicio: de, fim },
    palavras: [{ texto, de: 0, ate: ate - de }],
  });
  const fala = [
    palavra('antes', 0, 0.9),
    // Waits on the screen through the pause that was cut out.
    palavra('fim', 2.5, 2.9, 4.3),
    palavra('cortada', 3.2, 3.6),
    palavra('de novo', 4.3, 5),
    { texto: 'sem palavras', inicio: 2.8, fim: 3.4 },
  ];
  const clipe = (inicio: number, entrada: number, saida: number | null) =>
    normalizarClipe({ inicio, entrada, saida, _duracaoArquivo: 9 });
  // These play 1 to 3, 4 to 9 and 2 to 5 of the file. "fim" is spoken around 2.7, so the first
  // clip shows it, though its card has its middle at 3.4.
  const clipes = [clipe(0, 1, 3), clipe(2, 4, null), clipe(10, 2, 5)];
  assert.deepEqual(
    clipes.map((um) => faladasNoClipe(fala, um).map(({ texto, inicio, fim }) => [texto, inicio, fim])),
    [
      [['fim', 1.5, 2]],
      [['de novo', 2.3, 3]],
      [
        ['fim', 10.5, 12.3],
        ['cortada', 11.2, 11.6],
        ['de novo', 12.3, 13],
        ['sem palavras', 10.8, 11.4],
      ],
    ],
  );
});
