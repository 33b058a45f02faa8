// Makes a fresh clone ready to run: packages, FFmpeg, build. With the word `testes` also what only
// the tests need. Plain JavaScript without packages, because it runs before there are any.
// Each step is skipped when it is already done, and one that fails is simply done again next time.

import { spawn, spawnSync } from 'node:child_process';
import {
  copyFileSync,
  existsSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { delimiter, join, relative } from 'node:path';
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
const LINUX = process.platform === 'linux';

/** Programs and files of the system: how to see that they are there, and how each system gets them. */
const FFMPEG = [
  {
    nome: 'ffmpeg',
    presente: () => temPrograma('ffmpeg') && temPrograma('ffprobe'),
    apt: 'ffmpeg',
    brew: 'ffmpeg',
    winget: 'Gyan.FFmpeg',
  },
];
const DOS_TESTES = [
  {
    nome: 'Chromium',
    presente: () =>
      ['chromium', 'chromium-browser', 'google-chrome'].some(temPrograma) ||
      existsSync('/Applications/Chromium.app') ||
      existsSync('/Applications/Google Chrome.app') ||
      existsSync('C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe'),
    apt: 'chromium',
    brew: '--cask chromium',
    winget: 'Google.Chrome',
  },
  // The page's tests are cheaper in this one, and take the whole browser where there is no such package.
  {
    nome: 'Chromium sem janelas',
    presente: () => !ehDebian() || temPrograma('chromium-headless-shell'),
    apt: 'chromium-headless-shell',
    opcional: true,
  },
  {
    nome: 'Pillow',
    presente: temPillow,
    apt: 'python3-pil',
    brew: 'pillow',
    winget: 'Python.Python.3.12 && py -m pip install pillow',
  },
  // macOS brings these two, and Windows has other programs for their work. Tests that lack lsof are skipped.
  { nome: 'lsof', presente: () => !LINUX || temPrograma('lsof'), apt: 'lsof', opcional: true },
  { nome: 'ps', presente: () => !LINUX || temPrograma('ps'), apt: 'procps' },
  {
    nome: 'fontes DejaVu',
    presente: () => temFonte('truetype/dejavu/DejaVuSans.ttf'),
    apt: 'fonts-dejavu-core',
  },
  {
    nome: 'fontes WenQuanYi',
    presente: () => temFonte('truetype/wqy/wqy-microhei.ttc'),
    apt: 'fonts-wqy-microhei',
  },
];

// The terminal's Ctrl+C reaches the running program as well. Wait for it: npm first undoes what it has
// written, and would undo the next install with it.
let interrompido = false;
process.on('SIGINT', () => {
  interrompido = true;
});

await prepararPacotes();
if (!SEM_PROGRAMAS) await prepararSistema(PARA_TESTES ? [...FFMPEG, ...DOS_TESTES] : FFMPEG);
await construir();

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

async function prepararSistema(itens) {
  const faltando = itens.filter((item) => !item.presente());
  if (faltando.length === 0) return;
  const nomes = faltando.map((item) => item.nome).join(', ');
  const prefixo = aptSemPergunta();
  if (!prefixo) {
    const aviso = `Falta instalar: ${nomes}. ${comoInstalar(faltando)}`;
    return faltando.every((item) => item.opcional) ? dizer(aviso) : parar(aviso);
  }
  dizer(`Instalando do sistema: ${nomes}…`);
  // sudo lets no variable through but those of its own command line.
  const [programa, ...args] = [...prefixo, 'env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get'];
  // The update also fails over a single dead source of the person's, which needn't matter here.
  await rodar(programa, [...args, 'update', '-qq']);
  // A fresh system may still be updating itself, and lets nobody else install meanwhile.
  const instalar = ['-o', 'DPkg::Lock::Timeout=300', 'install', '-y', '-qq'];
  await exigir(programa, [...args, ...instalar, ...faltando.map((item) => item.apt)], {
    stdio: ['ignore', 'ignore', 'inherit'],
  });
}

/** What stands before `apt-get` to run it without a question, or null where that can't be done. */
function aptSemPergunta() {
  if (!temPrograma('apt-get')) return null;
  if (process.getuid?.() === 0) return [];
  return spawnSync('sudo', ['-n', 'true'], { stdio: 'ignore' }).status === 0 ? ['sudo', '-n'] : null;
}

function comoInstalar(itens) {
  if (process.platform === 'darwin')
    return `No macOS: ${itens.map((item) => `brew install ${item.brew}`).join(' && ')}`;
  if (WINDOWS) return `No Windows: ${itens.map((item) => `winget install ${item.winget}`).join(' && ')}`;
  return `No Debian e no Ubuntu: sudo apt-get install ${itens.map((item) => item.apt).join(' ')}`;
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

function temPrograma(nome) {
  const arquivo = WINDOWS ? `${nome}.exe` : nome;
  const daqui = join(RAIZ, 'ferramentas/bin');
  const pastas = [
    join(daqui, `${process.platform}-${process.arch}`),
    daqui,
    ...(process.env.PATH ?? '').split(delimiter),
  ];
  return pastas.some((pasta) => pasta && existsSync(join(pasta, arquivo)));
}

function ehDebian() {
  return existsSync('/etc/os-release') && /^ID=debian$/m.test(readFileSync('/etc/os-release', 'utf8'));
}

function temPillow() {
  const nomes = WINDOWS ? ['python'] : ['python3'];
  if (LINUX) nomes.push('/usr/bin/python3');
  return nomes.some((nome) => spawnSync(nome, ['-c', 'import PIL'], { stdio: 'ignore' }).status === 0);
}

/** Only Linux may lack these: the other systems bring fonts for every script. */
function temFonte(caminho) {
  return !LINUX || existsSync(join('/usr/share/fonts', caminho));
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
