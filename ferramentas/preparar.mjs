// Makes a fresh clone ready to run: packages, build, FFmpeg. With the word `testes` also what only
// the tests need. Plain JavaScript without packages, because it runs before there are any.
// Each step is skipped when it is already done, and one that fails is simply done again next time.

import { spawn } from 'node:child_process';
import {
  copyFileSync,
  existsSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { digital, FONTES } from './digital.mjs';

const RAIZ = fileURLToPath(new URL('..', import.meta.url));
const PAGINA = join(RAIZ, 'dist/pagina');
/** What the last whole build was made of, and what it made. */
const CARIMBO = join(RAIZ, 'dist/.carimbo');
const PARA_TESTES = process.argv[2] === 'testes';
/** For the environment report, which must also run where FFmpeg is what is missing. */
const SEM_PROGRAMAS = process.argv[2] === 'sem-programas';
const WINDOWS = process.platform === 'win32';

// The terminal's Ctrl+C reaches the running program as well. Wait for it: npm first undoes what it has
// written, and would undo the next install with it.
let interrompido = false;
process.on('SIGINT', () => {
  interrompido = true;
});

await prepararPacotes();
await construir();
// What follows has nothing to undo, and would go on installing.
process.removeAllListeners('SIGINT');
// Its own part looks for the system's programs where the engine does.
if (!SEM_PROGRAMAS) await import('../dist/ferramentas/preparar/sistema.js');

async function prepararPacotes() {
  if (Number(process.versions.node.split('.')[0]) < 20) {
    parar(`O Quobrin precisa do Node 20 ou mais novo; este é o ${process.version}.`);
  }
  // npm writes this file last, so a broken-off install doesn't have it.
  const instalados = data(join(RAIZ, 'node_modules/.package-lock.json'));
  if (instalados >= data(join(RAIZ, 'package-lock.json'))) return;
  dizer('Instalando os pacotes…');
  // On Windows npm is a script that only the command interpreter starts; all arguments are fixed.
  await exigir('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], { shell: WINDOWS });
}

/** Checks each room against what it may use, writes dist/ and removes files whose source is gone. */
async function construir() {
  const fontes = digital(FONTES);
  // Not only for speed: a Quobrin that runs would lose its page for a moment, and take itself for outdated.
  if (!PARA_TESTES && existsSync(CARIMBO) && readFileSync(CARIMBO, 'utf8') === fontes + digital(['dist']))
    return;
  const tsc = join(RAIZ, 'node_modules/typescript/bin/tsc');
  for (const sala of ['comum', 'painel', 'app', '.', ...(PARA_TESTES ? ['testes'] : [])])
    await exigir(process.execPath, [tsc, '-p', join(RAIZ, sala)]);
  limpar(join(RAIZ, 'dist'));
  // The signing hook reads this file beside itself, and the compiler copies only code.
  copyFileSync(join(RAIZ, 'app/direitos.plist'), join(RAIZ, 'dist/app/direitos.plist'));
  // Not among the imports: they need a package, and that may just have been installed.
  const { empacotar } = await import('./empacotar.mjs');
  const { juntarProgramas } = await import('./juntar-programas.mjs');
  await Promise.all([empacotar(PAGINA), juntarProgramas(join(RAIZ, 'dist'))]);
  writeFileSync(CARIMBO, fontes + digital(['dist']));
}

function limpar(pasta) {
  for (const item of readdirSync(pasta, { withFileTypes: true })) {
    const caminho = join(pasta, item.name);
    if (caminho === PAGINA) continue;
    const fonte = relative(join(RAIZ, 'dist'), caminho).replace(/\.(c?)js(\.map)?$/, '.$1ts');
    if (!existsSync(join(RAIZ, fonte))) rmSync(caminho, { recursive: true });
    else if (item.isDirectory()) limpar(caminho);
  }
}

function data(arquivo) {
  return statSync(arquivo, { throwIfNoEntry: false })?.mtimeMs ?? 0;
}

async function exigir(programa, args, opcoes) {
  const { status, erro } = await rodar(programa, args, opcoes);
  if (status !== 0) parar(`Não deu certo: ${programa} ${args.join(' ')}${erro ? ` (${erro.message})` : ''}`);
}

function rodar(programa, args, opcoes = {}) {
  return new Promise((resolver) => {
    const filho = spawn(programa, args, { cwd: RAIZ, stdio: 'inherit', ...opcoes });
    filho.on('error', (erro) => resolver({ status: null, erro }));
    filho.on('close', (status) => (interrompido ? process.exit(130) : resolver({ status })));
  });
}

function dizer(texto) {
  console.error(texto);
}

function parar(texto) {
  dizer(texto);
  process.exit(1);
}
