import assert from 'node:assert/strict';
import { test } from 'node:test';
import { CLIPE_PADRAO, type Clipe, TRILHA_PADRAO, type Trilha } from '../../comum/projeto.ts';
import { ganhoDoClipe, nivelDe, reter, rotuloDeDb } from './niveis.ts';

test('a clip is as loud as its volume, its track and the line say, unless something silences it', () => {
  const casos: [Partial<Clipe>, Partial<Trilha>, outraEmSolo: boolean, ganho: number][] = [
    [{ volume: 1.5 }, { volume: 2 }, false, 3],
    [{}, { envelope: '0:0,1.5:1' }, false, 0.5],
    [{ mudo: true }, {}, false, 0],
    [{}, { mudo: true, solo: true }, false, 0],
    [{}, { oculta: true }, false, 0],
    [{}, {}, true, 0],
    [{}, { solo: true }, true, 1],
  ];
  for (const [doClipe, daTrilha, solo, ganho] of casos) {
    const trilha = { ...TRILHA_PADRAO, ...daTrilha };
    assert.equal(
      ganhoDoClipe({ ...CLIPE_PADRAO, ...doClipe }, trilha, [trilha, { ...TRILHA_PADRAO, solo }], 0.75),
      ganho,
    );
  }
});

test('a fader reads in decibels with a sign', () => {
  assert.deepEqual([1, 2, 0.5, 0].map(rotuloDeDb), ['+0.0', '+6.0', '−6.0', '−∞']);
});

test('a meter spans 54 dB, rises at once and falls by frames', () => {
  const seno = Float32Array.from({ length: 512 }, (_, i) => Math.sin((i * Math.PI) / 8));
  const silencio = new Float32Array(512);
  assert.deepEqual([seno, silencio].map(nivelDe).map(Math.round), [94, 0]);
  const medidor = { pico: 1, queda: 60 };
  reter(medidor, silencio);
  assert.deepEqual(medidor, { pico: 0.92, queda: 51.6 });
  reter(medidor, seno);
  assert.deepEqual([medidor.pico, Math.round(medidor.queda)], [1, 94]);
});
