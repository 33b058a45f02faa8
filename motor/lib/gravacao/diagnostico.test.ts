/*
 * Generates two-second tones whose levels follow from their formulas, and checks the figures and
 * verdict that measuring them gives.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { midia } from '../../../testes/midia.ts';
import { analisar, lerDiagnostico } from './diagnostico.ts';

const take = (nome: string, canais: string) =>
  midia(`${nome}.wav`, ['-f', 'lavfi', '-i', `aevalsrc='${canais}':d=2`]);

test('a take is judged as a whole: neither by its first channel nor by its silent beginning', async () => {
  const { pico, rms, lufs, silencios, veredito } = await analisar(
    await take('tardio', '0|0.5*gte(t,1)*sin(2*PI*1000*t)'),
  );
  // The peak of 0.5 is -6 dB. The sine's mean power, 0.125, is halved by the silent second and
  // again by the silent channel: 0.03125, or -15 dB.
  assert.deepEqual(
    [pico, rms, lufs].map((nivel) => Math.round(nivel!)),
    [-6, -15, -10],
  );
  assert.deepEqual(
    silencios.map(({ de, ate }) => [de, ate].map(Math.round)),
    [[0, 1]],
  );
  assert.equal(veredito, 'Take íntegro.');
});

test('a quiet take is told from a whole one', async () => {
  // Peaks at -40 dB, above the -50 that counts as mute.
  const { veredito } = await analisar(await take('baixo', '0.01*sin(2*PI*1000*t)'));
  assert.equal(veredito, 'Take muito baixo — dá para nivelar, mas o chiado sobe junto.');
});

test('what was not measured gets no verdict', async () => {
  await assert.rejects(analisar('/nada/take.wav'), { message: 'o take não existe: /nada/take.wav' });
  // Without an Overall section there is no peak, so the loudness is ignored.
  assert.equal(lerDiagnostico('Summary:\n  Integrated loudness:\n    I: -70.0 LUFS\n'), null);
});
