/*
 * Pins down how a volume line is read, sampled at a moment and rewritten when spans leave the
 * timeline. Rewritten lines are compared as text, so their order and rounding count too.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { envelopeSemTrechos, pontosDeVolume, volumeEm } from './envelope.ts';
import type { Trecho } from './projeto.ts';

test('the level moves linearly between points and holds outside of them', () => {
  // Where two points share a time the later one holds, so '1:0,1:1' gives 1 at second 1. The level
  // 9 is capped at 2.
  const casos: [unknown, number, number][] = [
    ['0:0,1.5:1,6:1,8:0', 0.75, 0.5],
    ['0:0,1.5:1,6:1,8:0', 7, 0.5],
    ['0:0,1.5:1,6:1,8:0', 99, 0],
    ['4:1, 2:0.5', 0, 0.5],
    ['1:0,1:1', 1, 1],
    ['2:0.5', 0, 0.5],
    ['', 3, 1],
    [undefined, 3, 1],
    ['0:9', 0, 2],
  ];
  for (const [texto, t, volume] of casos) assert.equal(volumeEm(texto, t), volume, `${texto} at ${t}`);
});

test('text that is no number never reaches a point', () => {
  const lidos = pontosDeVolume("x:y,5:0.5',metadata=print,1e999:-3,3");
  assert.deepEqual(lidos, [
    { t: 0, v: 1 },
    { t: 0, v: 1 },
    { t: 0, v: 0 },
    { t: 3, v: 1 },
    { t: 5, v: 0.5 },
  ]);
});

test('a cut where an earlier one has left a step changes no level beside it', () => {
  // The 0.650 is the old level at second 4, halfway between 0.5 at 2 and 0.8 at 6.
  assert.equal(
    envelopeSemTrechos('0:1,2:1,2:0.5,6:0.8', [{ inicio: 2, fim: 4 }]),
    '0.00:1.000,2.00:1.000,2.00:0.650,4.00:0.800',
  );
});

test('music that plays on over a cut comes to its new level before it', () => {
  // In the second case the point at 4.9 is less than 0.2 seconds before the cut, so the slope
  // starts there and the 0.65 of second 5 is dropped.
  const casos: [linha: string, sai: Trecho, fica: string][] = [
    ['0:1,4:1,5:0.3', { inicio: 2, fim: 6 }, '0.00:1.000,1.80:1.000,2.00:0.300'],
    ['0:1,4.9:1,5.1:0.3', { inicio: 5, fim: 7 }, '0.00:1.000,4.90:1.000,5.00:0.300'],
  ];
  for (const [linha, sai, fica] of casos) assert.equal(envelopeSemTrechos(linha, [sai], 0.2), fica);
});
