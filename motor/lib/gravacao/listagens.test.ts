/*
 * Gives sample listings to the two parsers, so that neither ffmpeg nor a device is needed.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { LISTA_DO_MAC, LISTA_DO_WINDOWS } from '../../../testes/dispositivos.ts';
import { lerAvfoundation, lerDshow } from './listagens.ts';

// The number is taken from the first brackets that fit, so "Mesa [8] USB" keeps its 2 and its
// whole name.
test('macOS numbers picture and sound apart', () => {
  assert.deepEqual(lerAvfoundation(LISTA_DO_MAC), {
    video: [
      { indice: 0, nome: 'FaceTime HD Camera' },
      { indice: 1, nome: 'Capture screen 0' },
    ],
    audio: [
      { indice: 0, nome: 'Fone de Jo\u00e3o' },
      { indice: 1, nome: 'MacBook Pro Microphone' },
      { indice: 2, nome: 'Mesa [8] USB' },
      { indice: 3, nome: 'BlackHole 2ch' },
    ],
  });
});

// The index is the place within its own kind. A device without an alternative name lacks the key
// altogether.
test('Windows tells two equal cards apart by their alternative names', () => {
  assert.deepEqual(lerDshow(LISTA_DO_WINDOWS), {
    video: [{ indice: 0, nome: 'USB Camera', alternativo: '@device_pnp_\\\\?\\usb#vid_1' }],
    audio: [
      { indice: 0, nome: 'Linha (Placa USB)', alternativo: '@device_cm_{A}\\wave_{1}' },
      { indice: 1, nome: 'Linha (Placa USB)', alternativo: '@device_cm_{A}\\wave_{2}' },
      { indice: 2, nome: 'Mistura estéreo' },
    ],
  });
});
