/*
 * Checks the rail's placing as pure arithmetic, without a page: each row gives a stage, a picture
 * and the expected corner, form and side. Fixed sizes stand in for the measuring that the real
 * rail does on its element.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Forma, lugarDaLateral } from './lugar.ts';

/** As the styles make it: six buttons of 48 px with their names. */
const TAMANHOS: Record<Forma, [largura: number, altura: number]> = {
  solta: [72, 446],
  justa: [72, 406],
  dupla: [150, 214],
};

test('the rail stands over a picture that has room for it, else beside it, and never leaves the stage', () => {
  const casos: [caso: string, palco: string, quadro: string, lugar: string][] = [
    ['a tall picture', '1440×538', '271×482', '776,52 solta'],
    ['a wide one', '1440×538', '857×482', '1069,52 solta'],
    ['a wide one that is too low', '580×538', '524×295', '500,8 solta'],
    ['a narrow one', '1440×538', '111×482', '786,64 solta fora'],
    ['a low stage', '1440×430', '210×374', '835,8 justa fora'],
    ['a stage too low for one column', '1440×300', '434×244', '947,58 dupla fora'],
    ['two columns without room beside', '420×300', '364×205', '262,39 dupla'],
    ['no room at all', '140×120', '80×80', '8,8 dupla'],
  ];
  // In the first row the picture's top is at (538 − 482) / 2 = 28, so the rail's is at 28 + 482 −
  // 446 − 12 = 52.
  for (const [caso, palco, quadro, lugar] of casos) {
    const [largura = 0, altura = 0] = palco.split('×').map(Number);
    const [l = 0, a = 0] = quadro.split('×').map(Number);
    const centrado = { x: (largura - l) / 2, y: (altura - a) / 2, largura: l, altura: a };
    const achado = lugarDaLateral({ largura, altura }, centrado, (forma) => {
      const [largura, altura] = TAMANHOS[forma];
      return { largura, altura };
    });
    // One string per result, so a failure shows position, form and side together, under the name
    // of the case.
    const texto = `${achado.x},${achado.y} ${achado.forma}${achado.fora ? ' fora' : ''}`;
    assert.equal(texto, lugar, caso);
  }
});
