/*
 * Holds the recording bar's formatters to the edges of their ranges: clamping, truncation and the
 * silence threshold.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { recPct, recTempo, rotuloDoPico } from './medidas.ts';

test('a level bar spans −60 to 0 dB', () => {
  assert.deepEqual([-60, -30, 0, 3, undefined].map(recPct), [0, 50, 100, 100, 0]);
});

test('the length of a take is truncated, and its minutes go beyond the hour', () => {
  assert.deepEqual([0, 59.99, 65.37, 83.4, 3600].map(recTempo), [
    '00:00,0',
    '00:59,9',
    '01:05,3',
    '01:23,4',
    '60:00,0',
  ]);
});

test('the peak label reads the louder side, and a dash for silence', () => {
  assert.equal(rotuloDoPico({ picoE: -40, picoD: -12.34 }), 'pico -12.3 dBFS');
  // The absent right side counts as −99, so the louder is −98, the highest peak still shown as
  // silence.
  assert.equal(rotuloDoPico({ picoE: -98 }), '—');
});
