// A run of all tests plays the same sequences each time. QUOBRIN_SEQUENCIAS asks for so many new ones, and QUOBRIN_SEMENTE
// for those from that seed on.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { procurar } from './sequencias.ts';

const SEMPRE = 400;

test('after any sequence of commands, a film says and writes what it should', async () => {
  const { QUOBRIN_SEQUENCIAS: novas, QUOBRIN_SEMENTE: semente } = process.env;
  const primeira = Number(semente || (novas ? Date.now() : 1));
  const quantas = Number(novas || (semente ? 1 : SEMPRE));
  const falhas = await procurar(Array.from({ length: quantas }, (_, i) => primeira + i));
  assert.ok(falhas.length === 0, falhas.join('\n\n'));
});
