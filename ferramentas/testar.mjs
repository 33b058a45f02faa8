// Runs the tests (all, or the written files given as arguments) with a home and a temporary folder
// of their own, so that nothing of the person's is read or changed and nothing is left behind.

import { spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const base = mkdtempSync(join(tmpdir(), 'quobrin-testes-'));
const casa = join(base, 'pessoas', 'teste');
const temporaria = join(base, 'tmp');
mkdirSync(casa, { recursive: true });
mkdirSync(temporaria);

const env = {
  ...process.env,
  HOME: casa,
  USERPROFILE: casa,
  TMPDIR: temporaria,
  TEMP: temporaria,
  TMP: temporaria,
};
// Each of them would lead out of that home, or change what the tests expect.
for (const nome of Object.keys(env))
  if (/^(XDG_|APPDATA$|LOCALAPPDATA$|QB_|QUOBRIN_)/.test(nome)) delete env[nome];

const alvos = process.argv.length > 2 ? process.argv.slice(2) : ['dist'];
const testes = spawn(process.execPath, ['--test', '--test-reporter=spec', ...alvos], {
  cwd: fileURLToPath(new URL('..', import.meta.url)),
  env,
  stdio: 'inherit',
});
for (const sinal of ['SIGINT', 'SIGTERM']) process.on(sinal, () => testes.kill(sinal));
testes.on('close', (status) => {
  rmSync(base, { recursive: true, force: true });
  process.exitCode = status ?? 1;
});
