// Runs the tests so that nothing of the person's is read or changed and nothing is left behind. Source
// paths choose some of them, and options such as --test-name-pattern=… go to Node's runner. With the words
// `ffmpeg 7` the tests run on that version, and with `medir` the measures run in the same way.

import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { emLevas, testesComFfmpeg, testesDe, todosOsTestes } from './escolher-testes.mjs';

const RAIZ = fileURLToPath(new URL('..', import.meta.url));
/** What must hold for the whole tree before a run of all tests. Each row is a command line for Node. */
const CONFERENCIAS = [['node_modules/@biomejs/biome/bin/biome', 'ci'], ['ferramentas/conferir-imports.mjs']];
const INSTALAR_NEURAL = 'ferramentas/instalar-neural.sh';
/**
 * Page faults are a third of the tests' processor time in a virtual machine. With these settings glibc takes
 * memory in huge pages and keeps what is freed. Other systems ignore the variable.
 */
const MENOS_FALTAS_DE_PAGINA = Object.entries({
  hugetlb: 1,
  arena_max: 1,
  top_pad: 16 * 2 ** 20,
  mmap_threshold: 32 * 2 ** 20,
  trim_threshold: 2 ** 30,
})
  .map(([nome, valor]) => `glibc.malloc.${nome}=${valor}`)
  .join(':');

const pedidos = process.argv.slice(2);
let interrompido = false;
if (pedidos[0] === 'medir') await rodarIsolado(['dist/testes/medidas/medir.js', ...pedidos.slice(1)]);
else if (pedidos[0] === 'ffmpeg') {
  usarFfmpeg(pedidos[1]);
  await testar(pedidos.slice(2), testesComFfmpeg);
} else {
  if (pedidos.length === 0) prepararTudo();
  await testar(pedidos, todosOsTestes);
}

function usarFfmpeg(versao = '') {
  const { status, stdout } = spawnSync('bash', [join(RAIZ, 'ferramentas/instalar-ffmpeg.sh'), versao], {
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  if (status !== 0) parar('Sem esse FFmpeg, nenhum teste rodou.');
  for (const pasta of ['ferramentas/bin', `ferramentas/bin/${process.platform}-${process.arch}`])
    if (existsSync(join(RAIZ, pasta, 'ffmpeg')))
      parar(`O ffmpeg de ${pasta} passaria à frente do FFmpeg ${versao}.`);
  process.env.PATH = stdout.trim() + delimiter + process.env.PATH;
}

/** What only a run of all tests waits for: the checks of the whole tree, and the optional programs. */
function prepararTudo() {
  const opcoes = { cwd: RAIZ, stdio: ['ignore', 'inherit', 'inherit'] };
  for (const args of CONFERENCIAS)
    if (spawnSync(process.execPath, args, opcoes).status !== 0) process.exit(1);
  // Only on Linux does the script get by without Homebrew or a download by hand.
  if (process.platform === 'linux' && spawnSync('bash', [INSTALAR_NEURAL, 'programas'], opcoes).status !== 0)
    console.error(`Não deu certo: ${INSTALAR_NEURAL}. Os testes do programa que faltou serão pulados.`);
}

async function testar(argumentos, semCaminhos) {
  const opcoes = argumentos.filter((argumento) => argumento.startsWith('-'));
  const caminhos = argumentos.filter((argumento) => !argumento.startsWith('-'));
  const testes = caminhos.length > 0 ? new Set(caminhos.flatMap(exigirTestes)) : semCaminhos(RAIZ);
  // Only here: the measures must see the programs as people run them.
  process.env.GLIBC_TUNABLES ??= MENOS_FALTAS_DE_PAGINA;
  // Tests put stand-ins before the programs of the search path, so all must be found there.
  const { pastasDoHomebrew } = await import('../dist/motor/lib/sistema/plataforma.js');
  process.env.PATH = [...pastasDoHomebrew(), process.env.PATH].join(delimiter);
  // Every Node would read these certificates when it starts, and no test leaves the machine.
  delete process.env.NODE_EXTRA_CA_CERTS;
  for (const leva of emLevas([...testes]))
    if (!interrompido)
      await rodarIsolado(['--enable-source-maps', '--test', '--test-reporter=spec', ...opcoes, ...leva]);
}

function exigirTestes(caminho) {
  // npm runs its scripts in the root, and tells in INIT_CWD where the command was typed.
  const testes = testesDe(RAIZ, resolve(process.env.INIT_CWD ?? '', caminho));
  if (testes.length === 0)
    parar(`Não há teste em ${caminho}. Indique um arquivo .test.ts, o módulo dele ou uma pasta.`);
  return testes;
}

async function rodarIsolado(trabalho) {
  const base = mkdtempSync(join(tmpdir(), 'quobrin-testes-'));
  const env = { ...process.env };
  // Each of these would lead out of the test's own place, or change what the tests expect. Three are meant for a test.
  for (const nome of Object.keys(env))
    if (/^(XDG_|APPDATA$|LOCALAPPDATA$|QB_|QUOBRIN_(?!FILMES$|SEMENTE$|SEQUENCIAS$))/.test(nome))
      delete env[nome];
  // A new machine reads ffprobe itself from a cold disk, and all its cores are busy.
  env.QB_PROBE_TIMEOUT_MS = '60000';
  env.QUOBRIN_TESTES = base;
  env.QUOBRIN_AMOSTRAS = join(base, 'amostras');

  const lugar = new URL('lugar-de-teste.mjs', import.meta.url).href;
  const filho = spawn(process.execPath, ['--import', lugar, ...trabalho], {
    cwd: RAIZ,
    env,
    stdio: 'inherit',
  });
  for (const sinal of ['SIGINT', 'SIGTERM'])
    process.on(sinal, () => {
      interrompido = true;
      filho.kill(sinal);
    });
  const [status] = await once(filho, 'close');
  // Of a file that the watchdog has ended, the runner's own summary says only "test failed".
  const parados = join(base, 'parados.txt');
  if (existsSync(parados)) console.error(`\n${readFileSync(parados, 'utf8')}`);
  // A program that a test has left may still be writing there as it ends.
  rmSync(base, { recursive: true, force: true, maxRetries: 20 });
  if (status !== 0 || interrompido) process.exitCode = status || 1;
}

function parar(texto) {
  console.error(texto);
  process.exit(1);
}
