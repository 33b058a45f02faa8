/*
 * Checks the two pure judgements behind the recorder, with no engine or microphone: whether a take
 * will do and what the person reads about it, and which input is picked when none is configured.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { julgarAmostra, microfonePadrao } from './amostra.ts';

test('a short or silent take is refused; a clipping or quiet one is offered with its verdict', () => {
  const curta = 'gravou 9 s — o clone precisa de 10 a 30 s; grave de novo lendo o texto inteiro';
  // Each row holds the length, what differs from a healthy diagnosis, then the expected `serve`,
  // `texto` and `erro`. The 9.7 s take must read 9, -35 LUFS still passes where -36 doesn't, and a
  // null loudness brings no warning.
  const casos = [
    [9.7, {}, false, curta, true],
    [12, { vazio: true }, false, 'Veredito.', true],
    [12, { saturou: true }, true, 'gravado: 12 s — Veredito.', true],
    [12, { lufs: -36 }, true, 'gravado: 12 s — Veredito.', true],
    [10, { lufs: -35 }, true, 'gravado: 10 s', false],
    [29.6, { lufs: null }, true, 'gravado: 30 s', false],
  ] as const;
  for (const [duracao, achado, serve, texto, erro] of casos) {
    const diagnostico = { vazio: false, saturou: false, lufs: -20, veredito: 'Veredito.', ...achado };
    assert.deepEqual(julgarAmostra({ duracao, diagnostico }), { serve, texto, erro });
  }
});

test("the computer's own sound never records a sample, even as the system's default", () => {
  const sistema = { nome: 'Sistema', padrao: true, somDoComputador: true };
  const placa = { nome: 'Placa', padrao: false, somDoComputador: false };
  assert.equal(microfonePadrao([sistema]), '');
  assert.equal(microfonePadrao([sistema, placa]), 'Placa');
  assert.equal(microfonePadrao([placa, { ...placa, nome: 'Embutido', padrao: true }]), 'Embutido');
});
