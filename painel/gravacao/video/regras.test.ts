/*
 * Checks the dialog's pure rules without a page: clock text, the place of a new take and the
 * shortened name of a phone. Most films pass through the project's own normaliser first, so
 * defaults are filled in as well.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { criarNormalizador } from '../../../comum/projeto.ts';
import { formatarTempo, nomeDoAparelho, posicaoNoFim } from './regras.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('the clock rounds down and never runs below zero', () => {
  assert.deepEqual([-5, 'x', 59.9, 61, 6000].map(formatarTempo), [
    '00:00',
    '00:00',
    '00:59',
    '01:01',
    '100:00',
  ]);
});

// Each clip gets its own track. In the second case the first clip ends at 2 + (5 - 1) / 2 = 4,
// behind the other's 1. In the last, half speed stretches 4 seconds to 8.
test('a take lands behind the last picture of any track, whatever makes that last', () => {
  const casos: [object[], number][] = [
    [[], 0],
    [[{ inicio: 2, entrada: 1, saida: 5, velocidade: 2 }, { saida: 1 }], 4],
    [[{ inicio: 3, caminho: 'a.png' }], 7],
    [[{ inicio: 3, saida: 1, congelar: 5.5 }], 8.5],
    [[{ entrada: 1, _duracaoArquivo: 9.3456 }], 8.346],
    [[{ saida: 4, envelopeVelocidade: '0:0.5,4:0.5' }], 8],
  ];
  for (const [clipes, fim] of casos) {
    const { trilhas } = normalizar({ trilhas: clipes.map((clipe) => ({ clipes: [clipe] })) });
    assert.equal(posicaoNoFim({ trilhas }), fim, JSON.stringify(clipes));
  }
  const cancao = { tipo: 'audio', clipes: [{ saida: 60 }] };
  assert.equal(posicaoNoFim(normalizar({ trilhas: [{ clipes: [{ saida: 6 }] }, cancao] })), 6);
  // Skips the normaliser, so `inicio` is really missing and must count as 0: (5 - 1) / 2 = 2.
  const semInicio = JSON.parse('{"trilhas": [{"clipes": [{"entrada": 1, "saida": 5, "velocidade": 2}]}]}');
  assert.equal(posicaoNoFim(semInicio), 2);
});

test("a phone's name drops what its browser says in parentheses", () => {
  assert.equal(
    nomeDoAparelho('Mozilla/5.0 (iPhone; OS 17) WebKit (KHTML) Safari'),
    'Mozilla/5.0 WebKit Safari',
  );
});
