// QUOBRIN_SEQUENCIAS asks for so many new sequences.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sementes } from './acaso.ts';
import { procurar } from './sequencias.ts';

const SEMPRE = 800;

test('after any sequence of commands, a film says and writes what it should', async () => {
  // The result holds one text for each seed that failed, already shortened, so an empty list means
  // that no sequence broke a rule.
  const falhas = await procurar(sementes(SEMPRE, process.env.QUOBRIN_SEQUENCIAS));
  assert.ok(falhas.length === 0, falhas.join('\n\n'));
});
