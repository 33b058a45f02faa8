/*
 * Runs sondar on small files that ffmpeg makes or the test writes by hand, and gives lerResposta
 * bare ffprobe answers where only the choice of field matters. The turned photos and the recording
 * without a length go through sondarMidia too, so both readers must agree. The last two tests
 * cover failures: they change PATH, the probe's time limit or the open of node:fs for the whole
 * process, so the order of their steps counts.
 */
import assert from 'node:assert/strict';
import { promises } from 'node:fs';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { deLado, midia, pastaDeTeste, video } from '../../../testes/midia.ts';
import { sondarMidia } from './midias.ts';
import { lerResposta, sondar } from './sonda.ts';

test('a phone clip is reported as it will be seen, after its quarter turn', async () => {
  const virado = join(pastaDeTeste(), 'virado.mp4');
  await writeFile(virado, deLado(await readFile(await video({ largura: 64, altura: 48, fps: 25 }))));
  const info = await sondar(virado);
  const cores = { transfer: '', primaries: '', matriz: 'smpte170m' };
  const som = { temAudio: true, mono: true };
  // The comparison is strict: a flag that doesn't apply, such as anamorfica, has to be absent, not
  // false or undefined.
  const esperado = { largura: 48, altura: 64, rotacao: -90, fps: 25, duracao: 1, ...som, ...cores };
  assert.deepEqual(info, esperado);
});

test('sound alone has a length and no picture, a photo a picture and no length', async () => {
  const som = await sondar(await midia('som.wav', ['-f', 'lavfi', '-i', 'sine=d=0.5']));
  assert.deepEqual([som.largura, som.fps, som.duracao, som.temAudio], [0, 0, 0.5, true]);
  const quadro = ['-f', 'lavfi', '-i', 'color=s=32x16', '-frames:v', '1'];
  // The capital extension still has to count as a photo, or duracao would be the length of one
  // frame instead of 0.
  const foto = await sondar(await midia('foto.JPG', quadro));
  assert.deepEqual([foto.largura, foto.altura, foto.duracao, foto.temAudio], [32, 16, 0, false]);
});

test('a photo that a phone stores lying, with its turn beside it, is reported as it will be seen', async () => {
  const quadro = ['-f', 'lavfi', '-i', 'color=s=32x16', '-frames:v', '1'];
  const jpeg = await readFile(await midia('deitada.jpg', quadro));
  // Turns 5 to 8 include a quarter turn, so 32x16 is seen as 16x32; 1 to 4 only mirror or flip and
  // keep the sides.
  for (const volta of [1, 2, 3, 4, 5, 6, 7, 8]) {
    const arquivo = join(pastaDeTeste(), `volta-${volta}.jpg`);
    // An EXIF record that holds the turn alone.
    const entrada = `0112000300000001000${volta}0000`;
    const exif = Buffer.from(`ffe100224578696600004d4d002a000000080001${entrada}00000000`, 'hex');
    // A JPEG opens with a two-byte marker, and the record has to come right after it.
    await writeFile(arquivo, Buffer.concat([jpeg.subarray(0, 2), exif, jpeg.subarray(2)]));
    for (const info of [await sondar(arquivo), await sondarMidia(arquivo)])
      assert.deepEqual([info!.largura, info!.altura], volta > 4 ? [16, 32] : [32, 16], `${volta}`);
  }
});

test('a recording whose header tells no length is as long as its packets', async () => {
  const imagem = ['-f', 'lavfi', '-i', 'testsrc=s=64x48:r=20:d=6', '-f', 'lavfi', '-i', 'sine=d=6'];
  const tela = await midia('tela.webm', [...imagem, '-deadline', 'realtime', '-live', '1']);
  // With no length in the header, sondar takes the latest packet end less the start time, which
  // need not be exactly 6.
  for (const info of [await sondar(tela), await sondarMidia(tela)])
    assert.ok(Math.abs(info!.duracao - 6) < 0.1, `${info!.duracao}`);
});

test('rotation, frame rate, length and colour are read from whichever field has them', () => {
  // An average rate of 0/0 is no number, so case one has to fall back to 25/1.
  const lado = {
    codec_type: 'video',
    width: 3840,
    height: 2160,
    avg_frame_rate: '0/0',
    r_frame_rate: '25/1',
  };
  // Each pair holds the fields laid over `lado` and the values they must lead to. A stream's own
  // 2.5 seconds win over the container's 7.5, and side data without a rotation is skipped.
  const casos: [Record<string, unknown>, Record<string, unknown>][] = [
    [{}, { largura: 3840, rotacao: 0, fps: 25, duracao: 7.5 }],
    [{ side_data_list: [{}, { rotation: -90 }] }, { largura: 2160, altura: 3840, rotacao: -90 }],
    [{ side_data_list: [{ rotation: 180 }] }, { largura: 3840, altura: 2160, rotacao: 180 }],
    [
      { avg_frame_rate: '30000/1001', duration: '2.5' },
      { fps: 30000 / 1001, duracao: 2.5 },
    ],
    [{ r_frame_rate: '0/0' }, { fps: 0 }],
    [
      { color_transfer: 'arib-std-b67', color_primaries: 'bt2020' },
      { transfer: 'arib-std-b67', primaries: 'bt2020' },
    ],
  ];
  for (const [campos, esperado] of casos) {
    const info = lerResposta({ streams: [{ ...lado, ...campos }], format: { duration: '7.5' } });
    // Laying the expected values over the result changes nothing only if it already holds them, so
    // fields that a case doesn't name go unchecked.
    assert.deepEqual({ ...info, ...esperado }, info, JSON.stringify(campos));
  }
});

test('an intact file whose probe runs out of time, or is killed, is not called damaged', async (t) => {
  const inteiro = await video();
  const { PATH } = process.env;
  t.after(() => Object.assign(process.env, { PATH }));
  process.env.QB_PROBE_TIMEOUT_MS = '1';
  await assert.rejects(sondar(inteiro), { message: /^a leitura de ".*clipe\.mp4" passou do tempo limite/ });
  // With the limit of 1 ms still set, the next probe could end as a timeout before it is killed.
  delete process.env.QB_PROBE_TIMEOUT_MS;
  const pasta = join(pastaDeTeste(), 'morto');
  await mkdir(pasta);
  await writeFile(join(pasta, 'ffprobe'), '#!/bin/sh\nkill -9 $$\n', { mode: 0o755 });
  process.env.PATH = pasta + delimiter + PATH;
  await assert.rejects(sondar(inteiro), { message: /^a leitura de ".*" foi interrompida \(SIGKILL\)/ });
});

test('what can not be read is refused in a sentence of its own, without the words of ffprobe', async (t) => {
  const pasta = pastaDeTeste();
  await writeFile(join(pasta, 'vazio.mp4'), '');
  await writeFile(join(pasta, 'texto.mp4'), 'a list of things to buy');
  await assert.rejects(sondar(join(pasta, 'vazio.mp4')), {
    message: 'o arquivo "vazio.mp4" está vazio (0 byte) — copie ou exporte-o de novo e tente outra vez.',
  });
  // A missing file has no size at all, which is not 0, so it gets the same sentence as a damaged
  // one.
  for (const nome of ['texto.mp4', 'nenhum.mp4'])
    await assert.rejects(sondar(join(pasta, nome)), {
      message:
        `não consegui ler "${nome}" — o arquivo está corrompido, incompleto ou não é um vídeo/áudio. ` +
        'Abra-o num player para conferir; se não tocar, exporte-o de novo.',
    });

  const abertura = t.mock.method(promises, 'open', async () => {
    throw Object.assign(new Error('EPERM: operation not permitted'), { code: 'EPERM' });
  });
  t.after(() => {
    abertura.mock.restore();
    syncBuiltinESMExports();
  });
  // A named import of open, as in sonda.ts, sees the mock only after this call. Restoring needs it
  // again, or the mock would stay in place there.
  syncBuiltinESMExports();
  await assert.rejects(sondar(join(pasta, 'texto.mp4')), {
    message:
      /^não consegui ler "texto\.mp4": o sistema não deixa o Quobrin ler esta pasta — .* Ajustes do Sistema/,
  });
});
