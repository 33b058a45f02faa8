/*
 * Checks how ffprobe's answers become the record the page gets, and how those records are
 * remembered. `interpretarSonda` is tested on hand-made answers, while the other tests make small
 * real files and send them through `sondarMidia` and `sondarTodas`. Three results are told apart
 * throughout: a record, null for a file that can't be read, and undefined where the probe gave no
 * answer. Records are kept under path, time and size in a map that all tests here share, so the
 * tests need file names or versions of their own.
 */
import assert from 'node:assert/strict';
import { copyFile, mkdir, readFile, stat, utimes, writeFile } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { midia, pastaDeTeste, video } from '../../../testes/midia.ts';
import { interpretarSonda } from './midias/perguntar.ts';
import { midiaLembrada, sondarMidia, sondarTodas } from './midias.ts';

test('a probe is read into the size as displayed, the length, sound and colour', () => {
  // The empty first entry means that the rotation has to be searched for in the list. A quarter
  // turn swaps the sides, so 3840×2160 becomes 2160×3840.
  const celular = {
    codec_type: 'video',
    codec_name: 'hevc',
    width: 3840,
    height: 2160,
    duration: '12.5',
    color_transfer: 'arib-std-b67',
    color_primaries: 'bt2020',
    side_data_list: [{}, { rotation: -90 }],
  };
  const som = { codec_type: 'audio', codec_name: 'aac', sample_rate: '48000', duration: '12.4' };
  // Three lengths compete here: 12.5 of the picture, 12.4 of the sound and 13 of the container.
  // The picture's wins, though its stream comes last.
  const info = interpretarSonda({
    streams: [{ codec_type: 'data' }, { ...som, channels: 2 }, celular],
    format: { duration: '13', size: '4096' },
  });
  assert.deepEqual(info, {
    largura: 2160,
    altura: 3840,
    rotacao: -90,
    duracao: 12.5,
    tamanho: 4096,
    temAudio: true,
    canais: 2,
    taxa: 48000,
    arranjo: 'stereo',
    codecAudio: 'aac',
    codecVideo: 'hevc',
    transfer: 'arib-std-b67',
    primaries: 'bt2020',
    soAudio: false,
  });

  // Without a picture the sound's 12.4 counts, and "N/A" falls through to the container's 13. Six
  // channels without a layout give an empty `arranjo`, since only mono and stereo are named by
  // their count.
  const casos = [
    [{ channels: 1 }, { arranjo: 'mono', duracao: 12.4, soAudio: true, codecVideo: null }],
    [{ channels: 6 }, { arranjo: '' }],
    [{ channels: 6, channel_layout: '5.1(side)' }, { arranjo: '5.1(side)' }],
    [{ duration: 'N/A' }, { duracao: 13, canais: 0 }],
  ] as const;
  for (const [campos, esperado] of casos) {
    const lida = interpretarSonda({ streams: [{ ...som, ...campos }], format: { duration: '13' } });
    // Laying the expected fields over the result changes nothing only if they were already equal,
    // so fields that a case doesn't name go unchecked.
    assert.deepEqual({ ...lida, ...esperado }, lida, JSON.stringify(campos));
  }
  assert.deepEqual([interpretarSonda({}).temAudio, interpretarSonda({}).soAudio], [false, false]);
});

test('only media is read, a photo without length, a song with a cover as one that can be seen', async () => {
  const foto = await sondarMidia(await midia('foto.jpg', ['-f', 'lavfi', '-i', 'color=s=32x16:d=0.04']));
  assert.deepEqual([foto?.largura, foto?.duracao, foto?.soAudio], [32, 0, false]);
  // The cover is a second input, so both have to be mapped. Its codec makes `codecVideo` non-null,
  // which is what keeps `soAudio` false.
  const capa = ['-f', 'lavfi', '-i', 'color=s=32x32:d=0.04', '-map', '0', '-map', '1', '-c:v', 'mjpeg'];
  const cancao = await sondarMidia(await midia('canção.mp3', ['-f', 'lavfi', '-i', 'sine=d=0.2', ...capa]));
  assert.deepEqual([cancao?.temAudio, cancao?.codecVideo, cancao?.soAudio], [true, 'mjpeg', false]);

  const legenda = join(pastaDeTeste(), 'legenda.mp4');
  await writeFile(legenda, '1\n00:00:01,000 --> 00:00:02,000\nolá\n');
  // The missing file ends at `stat`, before any probe. The other two exist, and get their null
  // from `perguntar`.
  for (const arquivo of [legenda, pastaDeTeste(), join(pastaDeTeste(), 'nada.mp4')])
    assert.equal(await sondarMidia(arquivo), null, arquivo);
});

test('each version of a file is remembered, also one that could not be read', async () => {
  const arquivo = join(pastaDeTeste(), 'copiando.mp4');
  await writeFile(arquivo, 'half a copy');
  const metade = await stat(arquivo);
  // Undefined means that nothing is known yet; the null after the probe is a remembered answer, so
  // this version isn't probed again.
  assert.equal(midiaLembrada(arquivo, metade), undefined);
  assert.equal(await sondarMidia(arquivo), null);
  assert.equal(midiaLembrada(arquivo, metade), null);

  await writeFile(arquivo, await readFile(await video({ largura: 32, altura: 32 })));
  const inteiro = await stat(arquivo);
  // One call brings its version and the other looks it up. Both arrive at the same key, under
  // which the running probe is shared.
  const iguais = await Promise.all([sondarMidia(arquivo), sondarMidia(arquivo, inteiro)]);
  assert.equal(iguais[0]?.largura, 32);
  // One record: one run of ffprobe.
  assert.equal(iguais[0], iguais[1]);
  assert.equal(await sondarMidia(arquivo), iguais[0]);
  // The bytes stay the same, but the new time makes a new key and so a new record. Strict
  // `notEqual` compares the objects themselves, not their contents.
  await utimes(arquivo, 1, 1);
  assert.notEqual(await sondarMidia(arquivo), iguais[0]);
});

test('a late probe says nothing about its file, which is probed again a minute later or when somebody insists', async (t) => {
  // Only `Date` is mocked: the rest period stands still until `tick`, while the probe's own time
  // limit still runs on real timers.
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  const filme = await video({ largura: 32, altura: 32 });
  // Few files are probed in this process, and many by one of their own.
  for (const quantos of [2, 10]) {
    // The count is part of the name, so that the second round doesn't find the records of the
    // first.
    const nomes = Array.from({ length: quantos }, (_, i) => `${filme}-${i}-de-${quantos}.mp4`);
    await Promise.all(nomes.map((nome) => copyFile(filme, nome)));
    const midias = await Promise.all(
      nomes.map(async (caminho) => ({ caminho, versao: await stat(caminho) })),
    );
    // Null is kept apart from undefined, because `info?.duracao` alone would turn both into
    // undefined.
    const duracoes = async () =>
      (await sondarTodas(midias)).map((info) => (info === null ? null : info?.duracao));
    const semResposta = nomes.map(() => undefined);

    process.env.QB_PROBE_TIMEOUT_MS = '1';
    assert.deepEqual(await duracoes(), semResposta);
    delete process.env.QB_PROBE_TIMEOUT_MS;
    // One millisecond short of the 60,000 for which a file is left alone: the limit is gone by
    // now, yet nobody is asked.
    t.mock.timers.tick(59_999);
    assert.deepEqual(await duracoes(), semResposta);
    // Insisting passes over the rest period of this file only, and its answer is remembered. The
    // others go on resting until the next tick completes their minute.
    assert.equal((await sondarMidia(nomes[0]!, undefined, { insistir: true }))?.duracao, 1);
    assert.deepEqual(await duracoes(), [1, ...semResposta.slice(1)]);
    t.mock.timers.tick(1);
    assert.deepEqual(
      await duracoes(),
      nomes.map(() => 1),
    );
  }
});

test('a late probe that has ended by itself says nothing about its file either', async () => {
  const filme = await video({ largura: 32, altura: 32 });
  const pasta = join(pastaDeTeste(), 'atrasado');
  await mkdir(pasta);
  // What it leaves behind holds its output open until the time is over.
  await writeFile(join(pasta, 'ffprobe'), '#!/bin/sh\nsleep 2 &\nexit 1\n', { mode: 0o755 });
  const caminhoReal = process.env.PATH;
  process.env.PATH = pasta + delimiter + caminhoReal;
  process.env.QB_PROBE_TIMEOUT_MS = '200';
  try {
    // An exit code of 1 alone would count as a file that can't be read, and give null.
    assert.equal(await sondarMidia(filme), undefined);
  } finally {
    process.env.PATH = caminhoReal;
    delete process.env.QB_PROBE_TIMEOUT_MS;
  }
});

test('many files are looked at by a process of its own, which ends with them', async () => {
  const filme = await video({ largura: 32, altura: 32 });
  // Ten is more than the eight that `sondarTodas` still probes in this process.
  const nomes = Array.from({ length: 10 }, (_, i) => `${filme}-${i}.mp4`);
  await Promise.all(nomes.map((nome, i) => (i === 3 ? writeFile(nome, 'no film') : copyFile(filme, nome))));
  const midias = await Promise.all(nomes.map(async (caminho) => ({ caminho, versao: await stat(caminho) })));
  // Fired beforehand, so each worker stops before its first probe. Nothing is recorded, and the
  // second call can still ask about all ten.
  const desistir = AbortSignal.abort();
  assert.deepEqual(await sondarTodas(midias, desistir), Array(10).fill(undefined));
  const larguras = (await sondarTodas(midias)).map((info) => info?.largura ?? info);
  // Four workers share one queue and may finish in any order, but each answer is stored at its
  // file's index. The unreadable fourth stays null without disturbing the rest.
  assert.deepEqual(larguras, [32, 32, 32, null, 32, 32, 32, 32, 32, 32]);
});
