/*
 * Tries one wireless and one wired input in both orders, and compares by identity, so a copy would
 * fail.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { entradaInicial } from './entradas.ts';

const FONE = { nome: 'Fone', transporte: 'Bluetooth LE' };
const PLACA = { nome: 'Placa', transporte: 'usb' };

test('a Bluetooth input is chosen only when the settings name it or there is no other', () => {
  // The saved name matches neither.
  assert.equal(entradaInicial([FONE, PLACA], 'Desligada'), PLACA);
  assert.equal(entradaInicial([PLACA, FONE], 'Fone'), FONE);
  assert.equal(entradaInicial([FONE], ''), FONE);
});
