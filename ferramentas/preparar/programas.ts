// The programs and files that Quobrin needs of the system: how to see that they are there, and how each
// system gets them.

import { readFileSync } from 'node:fs';
import { lerFiltros } from '../../motor/lib/programas/capacidades.ts';
import {
  bin,
  caminhosDe,
  MAQUINA,
  type Maquina,
  pythonComPillow,
} from '../../motor/lib/sistema/plataforma.ts';
import { rodarPrograma } from '../../motor/lib/sistema/processo.ts';

export type Item = {
  nome: string;
  presente(maquina: Maquina): boolean | Promise<boolean>;
  apt?: string;
  brew?: string;
  winget?: string;
  opcional?: true;
};

export const DO_QUOBRIN: readonly Item[] = [
  {
    nome: 'ffmpeg',
    presente: temFfmpeg,
    apt: 'ffmpeg',
    brew: 'ffmpeg-full',
    winget: 'Gyan.FFmpeg',
  },
  // Homebrew's plain one lacks it. Everywhere else each build has it.
  {
    nome: 'ffmpeg com o filtro drawtext, que escreve os textos do filme (o que está instalado não o tem)',
    presente: async (maquina) =>
      maquina.sistema !== 'darwin' ||
      !temFfmpeg(maquina) ||
      (await escreveTextos(maquina)) ||
      (await pythonComPillow(undefined, maquina)) !== null,
    brew: 'ffmpeg-full',
  },
];

export const DOS_TESTES: readonly Item[] = [
  {
    nome: 'Chromium',
    presente: (maquina) =>
      ['chromium', 'chromium-browser', 'google-chrome'].some((nome) => temPrograma(nome, maquina)) ||
      maquina.existe('/Applications/Chromium.app') ||
      maquina.existe('/Applications/Google Chrome.app') ||
      maquina.existe('C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe'),
    apt: 'chromium',
    brew: '--cask chromium',
    winget: 'Google.Chrome',
  },
  // The page's tests are cheaper in this one, and take the whole browser where there is no such package.
  {
    nome: 'Chromium sem janelas',
    presente: (maquina) => !ehDebian(maquina) || temPrograma('chromium-headless-shell', maquina),
    apt: 'chromium-headless-shell',
    opcional: true,
  },
  {
    nome: 'Pillow',
    presente: async (maquina) => (await pythonComPillow(undefined, maquina)) !== null,
    apt: 'python3-pil',
    brew: 'python pillow',
    winget: 'Python.Python.3.12 && py -m pip install pillow',
  },
  // macOS brings these two, and Windows has other programs for their work. Tests that lack lsof are skipped.
  {
    nome: 'lsof',
    presente: soNoLinux((maquina) => temPrograma('lsof', maquina)),
    apt: 'lsof',
    opcional: true,
  },
  { nome: 'ps', presente: soNoLinux((maquina) => temPrograma('ps', maquina)), apt: 'procps' },
  // The other systems bring fonts for every script.
  {
    nome: 'fontes DejaVu',
    presente: soNoLinux(({ existe }) => existe('/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf')),
    apt: 'fonts-dejavu-core',
  },
  {
    nome: 'fontes WenQuanYi',
    presente: soNoLinux(({ existe }) => existe('/usr/share/fonts/truetype/wqy/wqy-microhei.ttc')),
    apt: 'fonts-wqy-microhei',
  },
];

export async function queFaltam(itens: readonly Item[], maquina: Maquina = MAQUINA): Promise<Item[]> {
  const presentes = await Promise.all(itens.map((item) => item.presente(maquina)));
  return itens.filter((_, i) => !presentes[i]);
}

/** The sentence for a person who has to install them by hand. */
export function comoInstalar(itens: readonly Item[], { sistema }: Maquina = MAQUINA): string {
  const nomes = itens.map(({ nome }) => nome).join(', ');
  const comando = (instalar: string, qual: 'brew' | 'winget'): string =>
    itens.map((item) => `${instalar} ${item[qual]}`).join(' && ');
  const como = {
    darwin: `No macOS, com o Homebrew (https://brew.sh): ${comando('brew install', 'brew')}`,
    win32: `No Windows: ${comando('winget install', 'winget')}`,
    linux: `No Debian e no Ubuntu: sudo apt-get install ${itens.map(({ apt }) => apt).join(' ')}`,
  };
  return `Falta instalar: ${nomes}. ${sistema === 'darwin' || sistema === 'win32' ? como[sistema] : como.linux}`;
}

function soNoLinux(presente: (maquina: Maquina) => boolean): Item['presente'] {
  return (maquina) => maquina.sistema !== 'linux' || presente(maquina);
}

function temFfmpeg(maquina: Maquina): boolean {
  return temPrograma('ffmpeg', maquina) && temPrograma('ffprobe', maquina);
}

async function escreveTextos(maquina: Maquina): Promise<boolean> {
  const { stdout, stderr } = await rodarPrograma(bin('ffmpeg', maquina), ['-hide_banner', '-filters']);
  return lerFiltros(stdout + stderr).has('drawtext');
}

/** Where the engine would find it. */
export function temPrograma(nome: string, maquina: Maquina = MAQUINA): boolean {
  const { delimiter, isAbsolute, join } = caminhosDe(maquina);
  const achado = bin(nome, maquina);
  const pastas = (maquina.env.PATH ?? '').split(delimiter).filter(Boolean);
  return isAbsolute(achado) || pastas.some((pasta) => maquina.existe(join(pasta, achado)));
}

function ehDebian({ existe }: Maquina): boolean {
  return existe('/etc/os-release') && /^ID=debian$/m.test(readFileSync('/etc/os-release', 'utf8'));
}
