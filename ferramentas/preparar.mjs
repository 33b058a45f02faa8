// Makes a fresh clone ready to run: packages, FFmpeg, build. With the word `testes` also what only
// the tests need. Plain JavaScript without packages, because it runs before there are any.
// Each step is skipped when it is already done, and one that fails is simply done again next time.

import { spawnSync } from 'node:child_process';
import { existsSync, readdirSync, rmSync, statSync } from 'node:fs';
import { delimiter, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';

const RAIZ = fileURLToPath(new URL('..', import.meta.url));
const WINDOWS = process.platform === 'win32';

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
  { nome: 'Pillow', presente: temPillow, apt: 'python3-pil', brew: 'pillow', winget: 'Python.Python.3.12' },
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

prepararPacotes();
prepararSistema(process.argv[2] === 'testes' ? [...FFMPEG, ...DOS_TESTES] : FFMPEG);
construir();

function prepararPacotes() {
  if (Number(process.versions.node.split('.')[0]) < 20) {
    parar(`O Quobrin precisa do Node 20 ou mais novo; este é o ${process.version}.`);
  }
  // npm writes this file last, so a broken-off install doesn't have it.
  const instalados = data(join(RAIZ, 'node_modules/.package-lock.json'));
  if (instalados >= data(join(RAIZ, 'package-lock.json'))) return;
  dizer('Instalando os pacotes…');
  // On Windows npm is a script that only the command interpreter starts; all arguments are fixed.
  rodar('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], { shell: WINDOWS });
}

function prepararSistema(itens) {
  const faltando = itens.filter((item) => !item.presente());
  if (faltando.length === 0) return;
  const nomes = faltando.map((item) => item.nome).join(', ');
  const prefixo = aptSemPergunta();
  if (!prefixo) parar(`Falta instalar: ${nomes}. Neste sistema: ${comando(faltando)}`);
  dizer(`Instalando do sistema: ${nomes}…`);
  const [programa, ...args] = [...prefixo, 'apt-get'];
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  rodar(programa, [...args, 'update', '-qq'], { env });
  rodar(programa, [...args, 'install', '-y', '-qq', ...faltando.map((item) => item.apt)], {
    env,
    stdio: ['ignore', 'ignore', 'inherit'],
  });
}

/** What stands before `apt-get` to run it without a question, or null where that can't be done. */
function aptSemPergunta() {
  if (!temPrograma('apt-get')) return null;
  if (process.getuid?.() === 0) return [];
  return spawnSync('sudo', ['-n', 'true'], { stdio: 'ignore' }).status === 0 ? ['sudo', '-n'] : null;
}

function comando(itens) {
  if (process.platform === 'darwin') return itens.map((item) => `brew install ${item.brew}`).join(' && ');
  if (WINDOWS) return itens.map((item) => `winget install ${item.winget}`).join(' && ');
  return `sudo apt-get install ${itens.map((item) => item.apt).join(' ')}`;
}

/** Checks the shared room without Node, then writes dist/ and removes files whose source is gone. */
function construir() {
  const tsc = join(RAIZ, 'node_modules/typescript/bin/tsc');
  rodar(process.execPath, [tsc, '-p', join(RAIZ, 'comum')]);
  rodar(process.execPath, [tsc, '-p', RAIZ]);
  limpar(join(RAIZ, 'dist'));
}

function limpar(pasta) {
  for (const item of readdirSync(pasta, { withFileTypes: true })) {
    const caminho = join(pasta, item.name);
    const fonte = join(RAIZ, relative(join(RAIZ, 'dist'), caminho).replace(/\.js$/, '.ts'));
    if (!existsSync(fonte)) rmSync(caminho, { recursive: true });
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

function temPillow() {
  const nomes = WINDOWS ? ['python'] : ['python3', '/usr/bin/python3'];
  return nomes.some((nome) => spawnSync(nome, ['-c', 'import PIL'], { stdio: 'ignore' }).status === 0);
}

/** Only Linux may lack these: the other systems bring fonts for every script. */
function temFonte(caminho) {
  return process.platform !== 'linux' || existsSync(join('/usr/share/fonts', caminho));
}

function data(arquivo) {
  return statSync(arquivo, { throwIfNoEntry: false })?.mtimeMs ?? 0;
}

function rodar(programa, args, opcoes = {}) {
  const fim = spawnSync(programa, args, { cwd: RAIZ, stdio: 'inherit', ...opcoes });
  if (fim.status !== 0)
    parar(`Não deu certo: ${programa} ${args.join(' ')}${fim.error ? ` (${fim.error.message})` : ''}`);
}

function dizer(texto) {
  console.error(texto);
}

function parar(texto) {
  dizer(texto);
  process.exit(1);
}
