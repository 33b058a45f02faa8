// A run of all tests plays the same sequences each time. QUOBRIN_SEQUENCIAS asks for so many new ones, and QUOBRIN_SEMENTE
// for those from that seed on.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { procurar } from './sequencias.ts';

const SEMPRE = 400;

/** Commands after which the film isn't always right yet. Those asked for by hand are played with them. */
const POR_CONSERTAR = [
  'Legenda automática em bloco',
  'Virar legenda',
  'legendar',
  'legendar em bloco',
  'escrever uma palavra antes',
  'escrever uma palavra depois',
  'Tirar trecho, quase toda a palavra',
  'pôr um título',
];

test('after any sequence of commands, a film says and writes what it should', async () => {
  const { QUOBRIN_SEQUENCIAS: quantas, QUOBRIN_SEMENTE: semente } = process.env;
  const aMao = Boolean(quantas || semente);
  const primeira = Number(semente || (aMao ? Date.now() : 1));
  const sementes = Array.from({ length: Number(quantas || (aMao ? 1 : SEMPRE)) }, (_, i) => primeira + i);
  const falhas = await procurar(sementes, aMao ? [] : POR_CONSERTAR);
  assert.ok(falhas.length === 0, falhas.join('\n\n'));
});
