/*
 * Checks that a known sentence is worded in German with its values filled in, while an unknown
 * text comes back unchanged.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carregarIdioma, definirIdioma } from '../i18n.ts';
import { dizerFrases } from './frases.ts';

test("a sentence with an id is worded in the person's language, and any other stays", async () => {
  await carregarIdioma('de');
  // The page marks its language on the document.
  Object.assign(globalThis, { document: { documentElement: {} } });
  definirIdioma('de');
  // Sentences are found by their exact text, so the bare word 'cor' serves here as a whole
  // sentence.
  const dizer = dizerFrases([['cor', { id: 'cor', valores: { min: '40', max: '90', temperatura: 'fria' } }]]);
  assert.deepEqual(['cor', 'Medido antes.'].map(dizer), [
    'Mittlere Helligkeit der Shots zwischen 40 und 90 (0–255); vorherrschende Farbtemperatur: kühl.',
    'Medido antes.',
  ]);
});
