/*
 * Pins the expression text that keyframes become, and the refusal of values that are no numbers.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ativa, chaves, expressao, expressaoOpacidade } from './transformar.ts';

test('a field over time is written as one expression', () => {
  const linear = chaves([
    { t: 0, curva: 'linear' },
    { t: 2, x: 0.1 },
  ]);
  assert.equal(
    expressao(linear, 'x'),
    'if(lt(t,2.0000),(0.000000+(0.100000)*(clip((t-0.0000)/2.0000,0,1))),0.100000)',
  );
  // Neither key sets `y`, so both ends are equal and the stretch is written as a constant, without
  // a curve.
  assert.equal(expressao(linear, 'y', 'T'), 'if(lt(T,2.0000),0.000000,0.000000)');
  assert.equal(expressao([], 'escala'), '1');
  assert.equal(expressao(chaves([{ escala: 1.3 }]), 'escala'), '1.3');
  assert.equal(expressaoOpacidade([{ opacidade: 0.5 }], 2), 'clip(if(lt(T,2.0000),0.500000,0.500000),0,1)');
});

test('what is no number never reaches a filter', () => {
  assert.throws(() => ativa([{ t: 0 }, { t: 1, escala: "1'" }]), {
    message: 'chaves[1].escala="1\'" não é um número',
  });
  // Numbers written as text pass, and a scale of 1.3 counts as movement.
  assert.equal(ativa([{ t: '0', escala: '1.3' }]), true);
});
