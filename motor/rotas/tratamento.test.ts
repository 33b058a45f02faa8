/*
 * Sends recorded takes through the treatment route of a real engine and measures the files that
 * come out, instead of trusting the numbers in the answer. The same take is treated as WAV and as
 * MP3, then come the refusals and the list of noise profiles. The takes are copied into the
 * Downloads folder, and the count of files there depends on the steps running in this order.
 */
import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import type { TakeTratado } from '../../comum/api.ts';
import { midia, video } from '../../testes/midia.ts';
import { subirMotor } from '../../testes/motor.ts';
import { loudness } from '../lib/analise/oraculos.ts';
import { pisoDeRuido } from '../lib/gravacao/take-ia/ruido.ts';

/** Notes at 120 BPM over hiss. */
const TAKE = "aevalsrc='0.3*sin(2700*t)*lt(mod(t+0.3,0.5),0.2)+0.006*(random(0)-0.5)':s=44100:d=4";

test('a noisy take comes out clean and levelled beside the raw one, which keeps its bytes', async (t) => {
  const pasta = join(homedir(), 'Downloads');
  mkdirSync(pasta, { recursive: true });
  const motor = await subirMotor();
  t.after(motor.parar);
  const tratar = (pedido: object) => motor.pedir('/api/take/tratar', pedido);

  for (const [nome, tipo] of [
    ['a', 'wav'],
    ['b', 'mp3'],
  ]) {
    const original = await midia(`take.${tipo}`, ['-f', 'lavfi', '-i', TAKE]);
    const cru = join(pasta, `${nome}.${tipo}`);
    copyFileSync(original, cru);
    const resposta = await tratar({ arquivo: cru, ruido: 'espectral', nivelar: -16, andamento: true });
    const { resultado, limpo, andamento }: TakeTratado = JSON.parse(await resposta.text());
    // The name tells both steps, and the result is a WAV file even when the take was an MP3.
    assert.equal(resultado, join(pasta, `${nome}-limpo-nivelado.wav`));
    const [antes, depois] = await Promise.all([pisoDeRuido(cru), pisoDeRuido(limpo!.arquivo)]);
    // Levels are in dB, so cleaner means lower: a floor of -50 has to come down to -60 or less.
    assert.ok(depois! <= antes! - 10, `${tipo}: from ${antes} to ${depois} dB`);
    const volume = await loudness(resultado, { alvo: -16, tolerancia: 1 });
    assert.ok(volume.ok, volume.mensagem);
    // The notes repeat every 0.5 s, and 60 / 0.5 is 120. Rounding forgives a small error in the
    // estimate.
    assert.equal(Math.round(andamento!.bpm!), 120);
    assert.ok(readFileSync(cru).equals(readFileSync(original)));
  }
  // Each of the two takes leaves three files: the raw one, the cleaned one and the levelled one. A
  // forgotten temporary file would make it more than six, and so would the silent video if it were
  // copied earlier.
  assert.equal(readdirSync(pasta).length, 6);

  const mudo = join(pasta, 'mudo.mp4');
  copyFileSync(await video({ tom: 0 }), mudo);
  const semSom = await tratar({ arquivo: mudo, nivelar: -16 });
  const erro = `este arquivo não tem faixa de áudio — não há som para tratar: ${mudo}`;
  assert.deepEqual([semSom.status, await semSom.json()], [400, { erro }]);
  assert.equal((await tratar({ arquivo: '/etc/take.wav', nivelar: -16 })).status, 403);

  const { perfis } = JSON.parse(await (await motor.pedir('/api/take/perfis-ruido')).text());
  // The exact list of keys also proves that the profile's `modelo` stays inside the engine.
  assert.deepEqual(Object.keys(perfis[0]), ['id', 'nome', 'dica', 'limpezaDb', 'danoDb']);
});
