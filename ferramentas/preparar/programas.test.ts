/*
 * Walks `queFaltam` and `comoInstalar` through the states of a pretend Mac whose root and whole
 * PATH are one temporary folder, with small shell scripts as its programs. Each step builds on the
 * scripts that earlier ones left there, so their order matters.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { MAQUINA, type Maquina } from '../../motor/lib/sistema/plataforma.ts';
import { comoInstalar, DO_QUOBRIN, queFaltam } from './programas.ts';

test('a Mac whose ffmpeg draws no text is told which one does, before the first start fails', async (t) => {
  const pasta = mkdtempSync(join(tmpdir(), 'programas-'));
  // PATH belongs to the whole process, so it is put back even when an assertion fails.
  const { PATH } = process.env;
  t.after(() => {
    process.env.PATH = PATH;
  });
  process.env.PATH = pasta;
  const por = (nome: string, corpo: string): void =>
    writeFileSync(join(pasta, nome), `#!/bin/sh\n${corpo}\n`, { mode: 0o755 });
  const dizer = async (): Promise<string> => {
    // Each start looks anew.
    const mac: Maquina = { ...MAQUINA, sistema: 'darwin', raiz: pasta, pacote: null };
    const faltam = await queFaltam(DO_QUOBRIN, mac);
    return faltam.length ? comoInstalar(faltam, mac) : '';
  };
  const comando = 'No macOS, com o Homebrew (https://brew.sh): brew install ffmpeg-full';
  // The drawtext item counts as present until ffmpeg and ffprobe both exist, so only one item is
  // named.
  assert.equal(await dizer(), `Falta instalar: ffmpeg. ${comando}`);

  // As Homebrew's plain one lists them.
  por('ffmpeg', "echo ' .. drawgrid          V->V       Draw a colored grid on the input video.'");
  por('ffprobe', '');
  por('python3', 'echo "ModuleNotFoundError: No module named \'PIL\'" >&2; exit 1');
  assert.match(await dizer(), /^Falta instalar: ffmpeg com o filtro drawtext.* brew install ffmpeg-full$/);
  // A python3 that exits with 0 counts as having Pillow, which makes up for the missing filter.
  por('python3', '');
  assert.equal(await dizer(), '');
  rmSync(join(pasta, 'python3'));
  por('ffmpeg', "echo ' T. drawtext          V->V       Draw text on top of video frames.'");
  assert.equal(await dizer(), '');
});
