import assert from 'node:assert/strict';
import { test } from 'node:test';
import { formatarTempo, nomeDoAparelho, posicaoNoFim } from './regras.ts';

test('the clock rounds down and never runs below zero', () => {
  assert.deepEqual([-5, 'x', 59.9, 61, 6000].map(formatarTempo), [
    '00:00',
    '00:00',
    '00:59',
    '01:01',
    '100:00',
  ]);
});

test('a take lands after the last clip of any track', () => {
  const rapido = { clipes: [{ inicio: 2, entrada: 1, saida: 5, velocidade: 2 }] };
  assert.equal(posicaoNoFim({ trilhas: [] }), 0);
  assert.equal(posicaoNoFim({ trilhas: [rapido] }), 4);
  assert.equal(posicaoNoFim({ trilhas: [{ clipes: [{ saida: 12.3456, velocidade: 0 }] }, rapido] }), 12.346);
});

test("a phone's name drops what its browser says in parentheses", () => {
  assert.equal(
    nomeDoAparelho('Mozilla/5.0 (iPhone; OS 17) WebKit (KHTML) Safari'),
    'Mozilla/5.0 WebKit Safari',
  );
});
