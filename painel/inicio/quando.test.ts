/*
 * Checks quando in a fixed time zone and with a given current time, so the machine's own zone and
 * clock don't matter.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { quando } from './quando.ts';

test('a day is counted by the calendar, also when the clocks change', () => {
  // There, 10 March 2024 had 23 hours and 3 November 25.
  process.env.TZ = 'America/New_York';
  // Without an offset these are local times. From midnight on 3 November to the next is 25 hours,
  // 1.04 days, which rounds to 1.
  const casos: [instante: string, agora: string, dito: string][] = [
    ['2024-03-10T00:01', '2024-03-10T23:59', 'hoje'],
    ['2024-03-10T23:59', '2024-03-11T00:01', 'ontem'],
    ['2024-11-03T00:01', '2024-11-04T23:59', 'ontem'],
    ['2024-11-02T23:59', '2024-11-04T00:01', '02/11'],
    ['2024-03-11T00:01', '2024-03-10T23:59', '11/03'],
  ];
  for (const [instante, agora, dito] of casos)
    assert.equal(quando(new Date(instante).getTime(), new Date(agora).getTime()), dito, instante);
});
