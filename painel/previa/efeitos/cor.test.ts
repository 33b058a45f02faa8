/*
 * Checks how a clip's own colour and its ready look combine, and which results are far enough from
 * neutral to need the GPU.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { corDoClipe, temEfeitoDeCor } from './cor.ts';

test('a look multiplies contrast and saturation and adds to the rest', () => {
  const cor = { contraste: 2, saturacao: 0.5, temperatura: -0.18, altas: { r: 0.04 } };
  // Contrast 2 times 1.05 gives 2.1, while temperature -0.18 plus 0.18 cancels to 0.
  const { contraste, saturacao, temperatura, vinheta } = corDoClipe({ cor, filtro: 'vintage', vinheta: 0.5 });
  assert.deepEqual([contraste, saturacao, temperatura, vinheta], [2.1, 0.41, 0, 0.5]);
  assert.deepEqual(corDoClipe({ cor, filtro: 'cinema' }).altas, { r: 0.1, g: 0, b: -0.05 });
});

test('only a colour that changes the picture asks for the GPU', () => {
  // Offsets of 0.001 stay within the 0.002 tolerance and -0.003 passes it. A table without a
  // stated strength counts as full.
  const casos: [Parameters<typeof corDoClipe>[0], boolean][] = [
    [{ cor: null }, false],
    [{ filtro: 'desconhecido' }, false],
    [{ cor: { gama: 1.001, medios: { g: -0.001 }, lut: 'Prata', lutForca: 0 } }, false],
    [{ filtro: 'pb' }, true],
    [{ vinheta: 0.1 }, true],
    [{ cor: { lut: 'Prata' } }, true],
    [{ cor: { medios: { g: -0.003 } } }, true],
    [{ cor: { curvaB: '0/0.1 1/1' } }, true],
  ];
  for (const [clipe, efeito] of casos)
    assert.equal(temEfeitoDeCor(corDoClipe(clipe)), efeito, JSON.stringify(clipe));
});
