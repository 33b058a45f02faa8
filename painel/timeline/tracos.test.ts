/*
 * Checks both directions between a line's nodes and the canvas: which node or stretch a point
 * hits, and at which second of the file a new node must go to play at a given moment. The first
 * test fills the shared `TL` and `TELA` and asks `zonaEm`; the second needs neither, as it works
 * on plain lists of nodes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { criarNormalizador } from '../../comum/projeto.ts';
import { tempoDeSaida } from '../../comum/velocidade.ts';
import { TL } from './estado.ts';
import { TELA } from './medidas.ts';
import { tempoDoNo } from './tracos.ts';
import { zonaEm } from './zonas.ts';

test('nodes and lines are hit where they are drawn, before the clip under them', () => {
  // The ramp's band is y 31–102. Its first two seconds play in four, the last two in a quarter of one.
  const rampa = { saida: 4, envelopeVelocidade: '0:0.5,2:0.5,2:8,4:8', mostrarEnvVel: true };
  const projeto = criarNormalizador((prefixo) => prefixo).normalizar({
    versao: 2,
    trilhas: [
      { id: 'v', altura: 100, clipes: [{ caminho: '/a.mp4', ...rampa }] },
      // The volume's band is y 128–204.
      { id: 'a', tipo: 'audio', mostrarEnvelope: true, envelope: '1:1,3:0' },
      { id: 'b', tipo: 'audio', envelope: '0:1', clipes: [{ caminho: '/a.wav', ...rampa }] },
    ],
  });
  Object.assign(TL, { projeto, escala: 100 });
  Object.assign(TELA, { largura: 1000, altura: 400 });
  // The ramp plays for 4.25 s, so its last node stands at x 425 and x 426 is off the clip. Gain 1
  // is y 166, level before x 100: 177 is 11 px off and hits, 179 is 13 off and misses.
  const casos: [x: number, y: number, zona: string][] = [
    [200, 84, 'rampa -1'],
    [200, 71, 'corpo'],
    [392, 84, 'rampa 1'],
    [424, 31, 'rampa 3'],
    [426, 31, 'vazio'],
    [20, 177, 'volume -1'],
    [20, 179, 'vazio'],
    [106, 158, 'volume 0'],
    [200, 196, 'volume -1'],
    [200, 166, 'vazio'],
    [900, 200, 'volume -1'],
    [200, 250, 'corpo'],
    [200, 256, 'corpo'],
  ];
  for (const [x, y, esperada] of casos) {
    const zona = zonaEm(x, y);
    assert.equal('k' in zona ? `${zona.tipo} ${zona.k}` : zona.tipo, esperada, `${x}, ${y}`);
  }
});

test('a node put into a ramp plays at the moment that was asked for, whatever its speed', () => {
  const outros = [
    { t: 0, v: 1 },
    { t: 2, v: 0.5 },
    { t: 6, v: 2 },
  ];
  for (const v of [0.25, 1, 4])
    for (const rel of [0.5, 3.5, 4.5]) {
      // The new node bends the ramp on the way to itself, so the check measures `t` on the ramp
      // that already includes it.
      const t = tempoDoNo(outros, 6, v, rel);
      const rampa = [...outros, { t, v }].sort((a, b) => a.t - b.t);
      assert.ok(Math.abs(tempoDeSaida(rampa, t) - rel) < 1e-9, `${v}× at ${rel} s`);
    }
});
