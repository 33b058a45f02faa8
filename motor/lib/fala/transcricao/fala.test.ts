import assert from 'node:assert/strict';
import { test } from 'node:test';
import { somDeFala } from '../../../../testes/whisper.ts';
import {
  energiaPorJanela,
  falaSustentada,
  niveisDoSom,
  nivelEntre,
  peneirarSilencio,
  pisoDeFala,
  temSom,
  trechosDeFala,
  vozPorPasso,
} from './fala.ts';
import { janelasDeEscuta } from './ouvir.ts';

/** Levels of windows: runs of silence and speech in turn, silence first. */
function niveis(...janelas: number[]): number[] {
  return janelas.flatMap((quantas, i) => Array<number>(quantas).fill(i % 2 ? -20 : -80));
}

test('the level of each tenth of a second is read from the sound itself', async () => {
  const niveis = await niveisDoSom(await somDeFala(0.65, [0.2, 0.38]));
  const energia = energiaPorJanela(niveis);
  assert.deepEqual(energia, [-120, -120, -13.4, -14.5, -120, -120, -120]);
  assert.deepEqual(
    [nivelEntre(niveis, { de: 0.2, ate: 0.3 }), nivelEntre(niveis, { de: 0.9, ate: 1 })],
    [-13.4, -120],
  );
  assert.equal(pisoDeFala(energia), -60);
});

test('speech is what lasts above the noise of the material', () => {
  assert.deepEqual([pisoDeFala([]), pisoDeFala([-20, -20]), pisoDeFala([-65, -20, -65])], [-60, -42, -55]);
  // The noise of a street whose microphone begins late.
  assert.equal(pisoDeFala([-120, -120, -55, -20, -55]), -45);
  const casos: [janelas: number[], trechos: object[]][] = [
    // A click.
    [[5, 1, 5], []],
    // A breath, and a pause.
    [[1, 3, 2, 3, 9], [{ de: 0.1, ate: 0.9 }]],
    [
      [1, 3, 3, 3, 9],
      [
        { de: 0.1, ate: 0.4 },
        { de: 0.7, ate: 1 },
      ],
    ],
    [[50], []],
  ];
  for (const [janelas, trechos] of casos) assert.deepEqual(trechosDeFala(niveis(...janelas)), trechos);
  assert.deepEqual(trechosDeFala(niveis(5, 1, 5), { minimo: 0.1 }), [{ de: 0.5, ate: 0.6 }]);
  assert.deepEqual(trechosDeFala(Array(9).fill(-20)), [{ de: 0, ate: 0.9 }]);
});

test('a moment has sound or not, and speech lasts or not', () => {
  const energia = niveis(5, 3, 12);
  assert.equal(temSom(energia, 0.71, 0.72), true);
  assert.equal(temSom(energia, 0.8, 9), false);
  // 1.1 × 10 is a little more than 11, and 2.3 × 10 a little less than 23.
  assert.equal(temSom(niveis(11, 1, 5), 1, 1.1), false);
  assert.equal(temSom(niveis(22, 1, 5), 2.3, 2.5), false);
  assert.equal(temSom([], 0, 1), false);
  const palavras = [
    { de: 0.1, ate: 0.4 },
    { de: 0.4, ate: 0.6 },
  ];
  assert.deepEqual(peneirarSilencio(energia, palavras), [{ de: 0.4, ate: 0.6 }]);
  assert.equal(falaSustentada(energia, 0, 2), true);
  assert.equal(falaSustentada(energia, 0.6, 0.7), true);
  assert.equal(falaSustentada(energia, 0.7, 2), false);
});

test('a pause of two and a half seconds parts what is heard in one go, wherever it lies', () => {
  // Tenths of a second don't add up to round numbers everywhere.
  for (let antes = 0; antes < 40; antes++) {
    assert.equal(janelasDeEscuta(niveis(antes, 4, 24, 4, 3)).length, 1);
    assert.equal(janelasDeEscuta(niveis(antes, 4, 25, 4, 3)).length, 2);
  }
  assert.deepEqual(janelasDeEscuta(niveis(1, 30, 80, 30, 9)), [
    { de: 0, ate: 3.35 },
    { de: 10.85, ate: 14.35 },
  ]);
});

test('a voice is what stands out from the sound under it', () => {
  /** Where it is found in ten seconds with a voice from the second to the third one, and by how much it stands out. */
  const achada = (fundo: number, voz: number) => {
    const relevo = vozPorPasso(Array.from({ length: 500 }, (_, i) => (i >= 100 && i < 150 ? voz : fundo)));
    return [relevo.findIndex(Boolean), relevo.findLastIndex(Boolean), Math.max(...relevo)];
  };
  assert.deepEqual(achada(-65, -30), [100, 149, 35]);
  assert.deepEqual(achada(-35, -25), [100, 149, 10]);
  assert.deepEqual(achada(-120, -65), [-1, -1, 0]);
  assert.deepEqual(achada(-35, -35), [-1, -1, 0]);
  // So loud, it may be a voice that never pauses.
  assert.deepEqual(achada(-15, -15), [0, 499, 1]);
});
