// Runs the tests (all, or the written files given as arguments) so that nothing of the person's is read
// or changed and nothing is left behind. With the word `medir` it runs the measures in the same way.

import { spawn } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const RAIZ = fileURLToPath(new URL('..', import.meta.url));
const base = mkdtempSync(join(tmpdir(), 'quobrin-testes-'));

const env = { ...process.env };
// Each of them would lead out of the test's own place, or change what the tests expect.
for (const nome of Object.keys(env))
  if (/^(XDG_|APPDATA$|LOCALAPPDATA$|QB_|QUOBRIN_)/.test(nome)) delete env[nome];
env.QUOBRIN_TESTES = base;

const pedidos = process.argv.slice(2);
const lugar = new URL('lugar-de-teste.mjs', import.meta.url).href;
const trabalho =
  pedidos[0] === 'medir'
    ? ['dist/testes/medidas/medir.js', ...pedidos.slice(1)]
    : ['--test', '--test-reporter=spec', ...(pedidos.length > 0 ? pedidos : todos())];
const testes = spawn(process.execPath, ['--import', lugar, ...trabalho], {
  cwd: RAIZ,
  env,
  stdio: 'inherit',
});
for (const sinal of ['SIGINT', 'SIGTERM']) process.on(sinal, () => testes.kill(sinal));
testes.on('close', (status) => {
  rmSync(base, { recursive: true, force: true });
  process.exitCode = status ?? 1;
});

/** One by one, because the versions of Node don't agree on what a folder or a pattern means. */
function todos() {
  const escritos = readdirSync(join(RAIZ, 'dist'), { recursive: true });
  return escritos.filter((nome) => nome.endsWith('.test.js')).map((nome) => join('dist', nome));
}
