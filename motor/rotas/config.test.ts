/*
 * Changes the settings of an engine that has a home folder of its own, so the first answer holds
 * the defaults and the later expectations are built on it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Registro, registro } from '../../comum/registro.ts';
import { pastaDeTeste } from '../../testes/midia.ts';
import { subirMotor } from '../../testes/motor.ts';

test('the page changes settings one by one and never gets a secret back', async () => {
  const casa = pastaDeTeste();
  const motor = await subirMotor({ HOME: casa, USERPROFILE: casa });
  try {
    const config = async (mudanca?: Registro) =>
      registro(await (await motor.pedir('/api/config', mudanca)).json());
    const padrao = await config();
    assert.equal(Object.keys(padrao).length, 10);

    // Sent at the same time on purpose: if two changes read the old settings before either wrote,
    // one of them would be lost.
    await Promise.all([
      config({ chaveGemini: 'AIza-secreta' }),
      config({ idioma: 'en' }),
      config({ nova: 1 }),
    ]);
    const esperada = { ...padrao, idioma: 'en', nova: 1, chaveGemini: true };
    assert.deepEqual(await config(), esperada);
    assert.deepEqual(await config({ recBits: 16 }), { ...esperada, recBits: 16 });

    assert.equal((await motor.pedir('/api/config', [1])).status, 400);
    // The masked settings are sent back whole. A `true` in the place of a key removes the key, so
    // a page should send only what was changed.
    const { chaveGemini, ...semChave } = await config(esperada);
    assert.equal(chaveGemini, undefined);
    assert.deepEqual(await config(), semChave);
  } finally {
    await motor.parar();
  }
});
