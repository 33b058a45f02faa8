import assert from 'node:assert/strict';
import { writeFile } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { midia, pastaDeTeste } from '../../../testes/midia.ts';
import { ondeQuebra } from './pacotes.ts';
import { sondar } from './sonda.ts';

test('a whole file is not called broken off because its disk failed for a moment', async (t) => {
  const caminho = await midia('inteiro.mkv', [
    '-f',
    'lavfi',
    '-i',
    'color=s=16x16:d=4',
    '-c:v',
    'mpeg2video',
  ]);
  const { relogio } = await sondar(caminho);
  assert.ok(relogio);
  const { PATH } = process.env;
  t.after(() => Object.assign(process.env, { PATH }));
  const pasta = pastaDeTeste();
  // Works once: the first call can delete it and gets only three lines of the answer, later calls
  // fail to and run the real ffprobe in full.
  const vez = join(pasta, 'vez');
  await writeFile(vez, '');
  // ffprobe gives what it has read until then, and ends with 0.
  const script = `#!/bin/sh\nPATH='${PATH}'\nif rm '${vez}' 2>/dev/null; then ffprobe "$@" | head -n 3; else exec ffprobe "$@"; fi\n`;
  await writeFile(join(pasta, 'ffprobe'), script, { mode: 0o755 });
  process.env.PATH = pasta + delimiter + PATH;
  assert.equal(await ondeQuebra({ caminho, relogio }), null);
});
