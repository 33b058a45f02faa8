/*
 * Checks the point lists read from volume and speed texts, and the text written back, by
 * flattening each list to `t:v` pairs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe, TRILHA_PADRAO } from '../../comum/projeto.ts';
import { guardarEnvelope, pontosEnvelope, pontosVelocidade } from './envelopes.ts';

const lidos = (pontos: { t: number; v: number }[]) => pontos.map(({ t, v }) => `${t}:${v}`).join(' ');

test('a volume line reads as its points, an empty one as 1 whatever the volume of its track', () => {
  // In the last case the points are sorted, 9 comes down to 2, and the negative time stays.
  const casos = { ' ': '0:1', nada: '0:1', '3:9,-1:0.2': '-1:0.2 3:2' };
  for (const [envelope, esperado] of Object.entries(casos))
    assert.equal(lidos(pontosEnvelope({ ...TRILHA_PADRAO, volume: 0.5, envelope })), esperado);
});

test('a ramp reads as written, an empty one as a flat line over the cut', () => {
  // The empty ramp spans the 6 s of file between 1 and 7, not the 3 s played at 2×. Nodes all at 1
  // keep their times but take the clip's speed.
  const casos = { '': '0:2 6:2', '0:1,3:1,6:1': '0:2 3:2 6:2', '3:99,1:0': '1:0.1 3:8' };
  for (const [envelopeVelocidade, esperado] of Object.entries(casos)) {
    const clipe = normalizarClipe({ entrada: 1, saida: 7, velocidade: 2, envelopeVelocidade });
    assert.equal(lidos(pontosVelocidade(clipe)), esperado);
  }
});

test('writing sorts the list that it is given and clamps nothing', () => {
  const trilha = { ...TRILHA_PADRAO };
  const pontos = [
    { t: 2.5, v: 5 },
    { t: 0, v: 1 },
  ];
  guardarEnvelope(trilha, pontos);
  // The caller's array must be reordered too, since a drag keeps using it.
  assert.deepEqual([trilha.envelope, lidos(pontos)], ['0.00:1.000,2.50:5.000', '0:1 2.5:5']);
});
