/*
 * Checks that pictures and waveforms follow the state of their media file. One test puts a script
 * in ffmpeg's place, which changes the film just before the real program starts; the other swaps
 * and then deletes a film, and compares the paths of the pictures.
 */
import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { copyFile, mkdir, rm, utimes, writeFile } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste, video } from '../../../testes/midia.ts';
import { envelopeEmCache } from './envelope-de-som.ts';
import { miniatura, quadroDaTira } from './miniaturas.ts';

test('a film that is written to while it is read gives its pictures and its waveform all the same', async (t) => {
  const pasta = join(pastaDeTeste(), 'figuras');
  await mkdir(pasta);
  const [arquivo, vez] = [join(pasta, 'filme.mp4'), join(pasta, 'vez')];
  await copyFile(await video(), arquivo);
  const { PATH } = process.env;
  t.after(() => Object.assign(process.env, { PATH }));
  // `rm` succeeds just once for each `vez`, so a repeated reading finds the film at rest. The
  // script sets the old PATH again, or `exec ffmpeg` would start the script itself.
  const escrever = `case "$*" in *'${arquivo}'*) rm '${vez}' 2>/dev/null && printf x >>'${arquivo}';; esac`;
  const script = `#!/bin/sh\nPATH='${PATH}'\n${escrever}\nexec ffmpeg "$@"\n`;
  await writeFile(join(pasta, 'ffmpeg'), script, { mode: 0o755 });
  process.env.PATH = pasta + delimiter + PATH;
  for (const fazer of [miniatura, (filme: string) => quadroDaTira(filme, 0.5), envelopeEmCache]) {
    await writeFile(vez, '');
    await fazer(arquivo);
    // Proves that the film did change during this call.
    assert.ok(!existsSync(vez));
  }
});

test('a film that takes the place of another one gets pictures of its own, and the last one outlives it', async () => {
  const arquivo = join(pastaDeTeste(), 'abertura.mp4');
  await copyFile(await video(), arquivo);
  const antes = [await miniatura(arquivo), await quadroDaTira(arquivo, 0.5)];
  // Size and path stay the same, so the time of change alone must give new names.
  await utimes(arquivo, new Date(), new Date(2020, 0));
  const depois = [await miniatura(arquivo), await quadroDaTira(arquivo, 0.5)];
  assert.ok(depois.every((foto) => !antes.includes(foto)));
  await rm(arquivo);
  assert.equal(await miniatura(arquivo), depois[0]);
  await assert.rejects(miniatura(join(pastaDeTeste(), 'nunca.mp4')));
});
