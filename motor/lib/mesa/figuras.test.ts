import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { copyFile, mkdir, writeFile } from 'node:fs/promises';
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
  const escrever = `case "$*" in *'${arquivo}'*) rm '${vez}' 2>/dev/null && printf x >>'${arquivo}';; esac`;
  const script = `#!/bin/sh\nPATH='${PATH}'\n${escrever}\nexec ffmpeg "$@"\n`;
  await writeFile(join(pasta, 'ffmpeg'), script, { mode: 0o755 });
  process.env.PATH = pasta + delimiter + PATH;
  for (const fazer of [miniatura, (filme: string) => quadroDaTira(filme, 0.5), envelopeEmCache]) {
    await writeFile(vez, '');
    await fazer(arquivo);
    assert.ok(!existsSync(vez));
  }
});
