/*
 * Checks `corAtiva` on a neutral record with one change at a time, then on a control that is no
 * number.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { COR_PADRAO, corAtiva } from './cor.ts';

test('a colour record asks for work only when something left its neutral place', () => {
  // Numeric strings are converted first, and the tolerance is inclusive: `contraste` may be 0.001
  // from its neutral 1, `matiz` 0.01 from 0.
  const casos: [unknown, boolean][] = [
    [{}, false],
    [{ lutForca: 0.3 }, false],
    [{ lut: 'kodak' }, true],
    [{ contraste: 1.001 }, false],
    [{ contraste: 1.002 }, true],
    [{ brilho: '0' }, false],
    [{ brilho: '0.1' }, true],
    [{ gama: null, saturacao: '' }, false],
    [{ matiz: 0.005 }, false],
    [{ matiz: 0.02 }, true],
    [{ medios: { g: -0.1 } }, true],
    [{ altas: {} }, false],
    [{ curvaB: '0/0 1/1' }, true],
  ];
  for (const [mudanca, esperado] of casos) {
    const cor = { ...COR_PADRAO, ...(mudanca as object) };
    assert.equal(corAtiva(cor), esperado, JSON.stringify(mudanca));
  }
  assert.equal(corAtiva(null), false);
});

test('a control that holds no number stays in the chain, where it is refused', () => {
  // `Number()` gives NaN here, which fails the `<=` comparison and so counts as moved.
  const cor = { ...COR_PADRAO, ...JSON.parse('{"brilho": "0.1,metadata=print"}') };
  assert.equal(corAtiva(cor), true);
});
