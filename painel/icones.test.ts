/*
 * Checks `icone` as plain text, so nothing here needs a browser page: one icon is compared
 * character by character, then the whole table is run through by name.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { icone, QIC } from './icones.ts';

test('an icon is one stroked image of the size asked for, 18 unless told', () => {
  const tracos =
    'fill="none" stroke="currentColor" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="M12 5v14"/><path d="M5 12h14"/></svg>';
  assert.equal(icone('mais'), `<svg viewBox="0 0 24 24" width="18" height="18" ${tracos}`);
  assert.equal(icone('mais', 26), `<svg viewBox="0 0 24 24" width="26" height="26" ${tracos}`);
  assert.equal(icone('telacheia').match(/<path /g)?.length, 8);
});

test('all 58 names are drawn, and any other gives nothing', () => {
  assert.deepEqual([QIC.nomes.length, QIC.nomes[0], QIC.nomes.at(-1)], [58, 'midia', 'telacheia']);
  // The pattern has no capital M after the first, so a subpath that was not split off fails here,
  // as does a NaN or undefined from a shape helper.
  for (const nome of QIC.nomes)
    assert.match(icone(nome), />(<path d="M[-\d. acslhvzACSLHV]+"\/>)+<\/svg>$/, nome);
  // `constructor` is inherited by every plain object, so it tells a lookup of own keys from a
  // loose one.
  for (const nome of ['', 'lupa', 'constructor']) assert.equal(icone(nome), '');
});
