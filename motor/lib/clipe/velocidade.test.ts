import assert from 'node:assert/strict';
import { test } from 'node:test';
import { avancoAtempo, cadeiaAtempo, duracaoFinal, expressaoSetpts, fatiasDeAudio } from './velocidade.ts';

test('one expression carries the picture through the whole ramp', () => {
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
  assert.deepEqual(
    fatiasDeAudio('0:2,1:2', 0.5).map(({ de, ate }) => [de, ate]),
    [
      [0, 0.1667],
      [0.1667, 0.3333],
      [0.3333, 0.5],
    ],
  );
  const fatias = fatiasDeAudio('0:0.3,9:4,20:1', 20);
  assert.equal(fatias.length, 64);
  const total = fatias.reduce((soma, { de, ate, v }) => soma + (ate - de) / v, 0);
  assert.ok(Math.abs(total - duracaoFinal('0:0.3,9:4,20:1', 20)) < 0.001);
});

test('a speed beyond half or double takes several tempo stages, whose advances compound', () => {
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
