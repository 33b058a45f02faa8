/*
 * Puts a tone, a silent film, a film and a photo in a folder, starts a motor and asks for both
 * measurements. Loudness is compared by its numbers, with a tolerance where it is measured, and
 * the comparison pictures by status and first bytes.
 */
import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { midia, video } from '../../testes/midia.ts';
import { subirMotor } from '../../testes/motor.ts';

test('the page learns how loud a film is and what an enlargement brings', async () => {
  const pasta = join(homedir(), 'Downloads');
  mkdirSync(pasta, { recursive: true });
  copyFileSync(await video(), join(pasta, 'tom.mp4'));
  // Kept as it is: at the abrupt start of a tone each version's AAC encoder overshoots by another measure.
  const tom = await midia('tom.wav', ['-f', 'lavfi', '-i', 'sine=f=1000:r=48000:d=1']);
  copyFileSync(tom, join(pasta, 'tom.wav'));
  copyFileSync(await video({ tom: 0 }), join(pasta, 'mudo.mp4'));
  const foto = await midia('foto.png', ['-f', 'lavfi', '-i', 'color=red:s=64x64:d=0.04']);
  copyFileSync(foto, join(pasta, 'foto.png'));
  const motor = await subirMotor();
  try {
    const pedir = (rota: string, nome: string, mais = '') =>
      motor.pedir(`/api/${rota}?f=${encodeURIComponent(join(pasta, nome))}${mais}`);
    // The status is left out here, so a refusal comes back as its body, as for "falta.mp4" below.
    const audio = async (nome: string) => JSON.parse(await (await pedir('audio', nome)).text());
    // A sine at an eighth of full scale, 18.1 dB below it, and 3 dB less loud than its peaks.
    const { lufs, picoReal, ajuste } = await audio('tom.wav');
    assert.ok(Math.abs(lufs + 21.1) < 0.3 && Math.abs(picoReal + 18.1) < 0.3, `${lufs} ${picoReal}`);
    // The adjustment is what is missing to -14, to one decimal: for -21.1 it is 7.1.
    assert.equal(ajuste, Math.round((-14 - lufs) * 10) / 10);
    const alvos = { youtube: -14, instagram: -14, tiktok: -13, spotify: -14 };
    // Silence has no loudness to give, so each measure is null, but the targets are still there.
    const nada = { lufs: null, faixa: null, picoReal: null, limiar: null, alvos };
    assert.deepEqual(await audio('mudo.mp4'), nada);
    assert.deepEqual(await audio('falta.mp4'), { erro: 'sem arquivo' });

    // A JPEG begins with the bytes ff d8 ff. The fourth case asks for second 9 of a film that
    // lasts one.
    const fotos: [nome: string, mais: string, status: number, inicio: string][] = [
      ['tom.mp4', '&t=0.5&res=4k&cru=1', 200, '\xff\xd8\xff'],
      ['tom.mp4', '&t=0.5&nitidez=0', 200, '\xff\xd8\xff'],
      ['foto.png', '', 200, '\xff\xd8\xff'],
      ['tom.mp4', '&t=9', 500, 'erro'],
      ['falta.mp4', '', 404, 'x'],
    ];
    for (const [nome, mais, status, inicio] of fotos) {
      const resposta = await pedir('preview', nome, mais);
      // In latin1 each byte becomes one character, so the start of a picture can be compared like
      // that of a text.
      const corpo = Buffer.from(await resposta.arrayBuffer()).toString('latin1');
      assert.deepEqual([resposta.status, corpo.slice(0, inicio.length)], [status, inicio], nome + mais);
    }
  } finally {
    await motor.parar();
  }
});
