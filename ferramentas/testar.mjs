// Runs the tests so that nothing of the person's is read or changed and nothing is left behind. Source
// paths choose some of them, and options such as --test-name-pattern=… go to Node's runner. With the word
// `medir` it runs the measures in the same way.

import { spawn, spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { testesDe, todosOsTestes } from './escolher-testes.mjs';

const RAIZ = fileURLToPath(new URL('..', import.meta.url));
/** What must hold for the whole tree before a run of all tests. Each row is a command line for Node. */
const CONFERENCIAS = [['node_modules/@biomejs/biome/bin/biome', 'ci']];

const pedidos = process.argv.slice(2);
if (pedidos[0] === 'medir') rodarIsolado(['dist/testes/medidas/medir.js', ...pedidos.slice(1)]);
else testar(pedidos);

function testar(argumentos) {
  const opcoes = argumentos.filter((argumento) => argumento.startsWith('-'));
  const caminhos = argumentos.filter((argumento) => !argumento.startsWith('-'));
  if (argumentos.length === 0) conferir();
  const testes = caminhos.length > 0 ? new Set(caminhos.flatMap(exigirTestes)) : todosOsTestes(RAIZ);
  rodarIsolado(['--enable-source-maps', '--test', '--test-reporter=spec', ...opcoes, ...testes]);
}

function conferir() {
  for (const args of CONFERENCIAS)
    if (spawnSync(process.execPath, args, { cwd: RAIZ, stdio: 'inherit' }).status !== 0) process.exit(1);
}

function exigirTestes(caminho) {
  // npm runs its scripts in the root, and tells in INIT_CWD where the command was typed.
  const testes = testesDe(RAIZ, resolve(process.env.INIT_CWD ?? '', caminho));
  if (testes.length > 0) return testes;
  console.error(`Não há teste em ${caminho}. Indique um arquivo .test.ts, o módulo dele ou uma pasta.`);
  process.exit(1);
}

function rodarIsolado(trabalho) {
  const base = mkdtempSync(join(tmpdir(), 'quobrin-testes-'));
  const env = { ...process.env };
  // Each of these would lead out of the test's own place, or change what the tests expect.
  for (const nome of Object.keys(env))
    if (/^(XDG_|APPDATA$|LOCALAPPDATA$|QB_|QUOBRIN_)/.test(nome)) delete env[nome];
  env.QUOBRIN_TESTES = base;

  const lugar = new URL('lugar-de-teste.mjs', import.meta.url).href;
  const filho = spawn(process.execPath, ['--import', lugar, ...trabalho], {
    cwd: RAIZ,
    env,
    stdio: 'inherit',
  });
  for (const sinal of ['SIGINT', 'SIGTERM']) process.on(sinal, () => filho.kill(sinal));
  filho.on('close', (status) => {
    // Of a file that the watchdog has ended, the runner's own summary says only "test failed".
    const parados = join(base, 'parados.txt');
    if (existsSync(parados)) console.error(`\n${readFileSync(parados, 'utf8')}`);
    rmSync(base, { recursive: true, force: true });
    process.exitCode = status ?? 1;
  });
}
