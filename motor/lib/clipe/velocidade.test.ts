/*
 * Checks that picture and sound agree on when each moment of a speed ramp plays. The picture's
 * expression is compared as text, while the sound's slices are measured against `tempoDeSaida`,
 * from which that expression also takes its start times. The tempo stages are checked together
 * with the input time they run ahead.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { aplicar, MODELOS } from '../../../comum/rampas.ts';
import {
  avancoAtempo,
  cadeiaAtempo,
  duracaoFinal,
  expressaoSetpts,
  fatiasDeAudio,
  pontos,
  tempoDeSaida,
} from './velocidade.ts';

test('one expression carries the picture through the whole ramp', () => {
  // The slope is (0.5 - 1) / 2 = -0.25, so the first stretch lasts ln(0.5) / -0.25 = 2.772589 s,
  // which is where the steady formula starts.
  assert.equal(
    expressaoSetpts('0:1,2:0.5', 4),
    '(if(lt(T,2.000000),0.000000+log((1.000000+-0.250000*(T-0.000000))/1.000000)/-0.250000,' +
      '2.772589+(T-2.000000)/0.500000))/TB',
  );
  assert.equal(expressaoSetpts('0:0.3,6:0.3', 6), 'PTS/0.300000');
  // With a slope of 0.000056 the last minute of this hour would come two seconds early.
  assert.match(expressaoSetpts('0:1,3600:1.2', 3600) ?? '', /\+0\.000055555556\*\(T/);
});

test('the sound follows in short slices that last as long as the picture', () => {
  const cortes = (rampa: string, duracao: number): number[] =>
    fatiasDeAudio(rampa, duracao).map(({ ate }) => ate);
  assert.deepEqual(cortes('0:2,1:2', 0.5), [0.5]);
  // Just the changing half second is divided: two parts would exceed the target of 0.18 s, so it
  // takes three. They last equally long when played, so the faster ones cover more of the source.
  assert.deepEqual(cortes('0:2,10:2,10.5:2.1', 20), [10, 10.164, 10.3306, 10.5, 20]);
  const fatias = fatiasDeAudio('0:0.3,9:4,20:1', 20);
  assert.equal(fatias.length, 64);
  const total = fatias.reduce((soma, { de, ate, v }) => soma + (ate - de) / v, 0);
  assert.ok(Math.abs(total - duracaoFinal('0:0.3,9:4,20:1', 20)) < 0.001);
});

test('ramped sound stays within two frames of the picture', () => {
  // Its 90 points are more than 64 slices can meet, so some seams have to go.
  const ziguezague = Array.from({ length: 90 }, (_, i) => `${i / 3}:${1 + (i % 2) / 2}`).join(',');
  const casos: [rampa: string, duracao: number][] = [
    ['0:1,30:1,30.3:0.25,31.3:0.25,31.6:1', 60],
    ['0:1,100:1,100.5:0.1,102:0.1,102:1', 180],
    [ziguezague, 30],
    ...Object.keys(MODELOS).map((id): [string, number] => [aplicar(id, 180), 180]),
  ];
  for (const [rampa, duracao] of casos) {
    const fatias = fatiasDeAudio(rampa, duracao);
    assert.ok(fatias.length <= 64);
    const lista = pontos(rampa, duracao);
    let [tocado, pior] = [0, 0];
    for (const { de, ate, v } of fatias) {
      for (let t = de; t < ate; t += 0.02)
        pior = Math.max(pior, Math.abs(tocado + (t - de) / v - tempoDeSaida(lista, t)));
      tocado += (ate - de) / v;
    }
    assert.ok(pior < 2 / 30, `${rampa}: ${pior} s`);
  }
});

test('a speed beyond half or double takes several tempo stages, whose advances compound', () => {
  // For 0.1 the windows add up to 1 + 0.5 + 0.25 + 0.125 = 1.875, times 1024 / 48000 = 0.04 s. A
  // speed of 1.0005 is within 0.001 of 1 and gets no stage.
  const casos: [number, string, number][] = [
    [0.1, 'atempo=0.500000,atempo=0.500000,atempo=0.500000,atempo=0.800000', 0.04],
    [0.3, 'atempo=0.500000,atempo=0.600000', 0.032],
    [0.5, 'atempo=0.500000', 0.021333],
    [1, '', 0],
    [1.0005, '', 0],
    [2, 'atempo=2.000000', 0.021333],
    [3, 'atempo=2.000000,atempo=1.500000', 0.064],
    [8, 'atempo=2.000000,atempo=2.000000,atempo=2.000000', 0.149333],
  ];
  for (const [v, cadeia, avanco] of casos) {
    assert.equal(cadeiaAtempo(v), cadeia);
    assert.equal(avancoAtempo(v).toFixed(6), avanco.toFixed(6), `speed ${v}`);
  }
});
