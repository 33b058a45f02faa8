// The outside programs that Quobrin needs, and the report on those that are missing: what each is for
// and the command that brings it.

import { mkdir } from 'node:fs/promises';
import { chave } from '../../../comum/a-traduzir.ts';
import type { Ambiente, EstadoDeRequisito } from '../../../comum/api.ts';
import {
  funciona,
  INSTALADOR,
  MAQUINA,
  type Maquina,
  pastasDeBinario,
  pythonComPillow,
} from '../sistema/plataforma.ts';
import { whisperACaminho } from './a-caminho.ts';
import { recarregar, sondar, temFiltro } from './capacidades.ts';
import { disponivel } from './neural.ts';

export type Requisito = {
  id: string;
  nome: string;
  teste: () => Promise<boolean>;
  /** A question where it depends on what else is installed. */
  essencial: boolean | (() => Promise<boolean>);
  para: string;
  comoMac: string;
  comoWin: string;
  comoLinux: string;
  /** Whether it is being installed. */
  aCaminho?: (maquina: Maquina) => Promise<boolean>;
};

/** In a text: the folder for programs that the person puts into place. */
const PASTA = '{pasta}';

const COMO_TER_FFMPEG = {
  comoMac: 'já vem dentro do aplicativo; para o modo de desenvolvimento, brew install ffmpeg-full',
  comoWin: 'já vem dentro do aplicativo; para o modo de desenvolvimento, winget install Gyan.FFmpeg',
  comoLinux: 'sudo apt-get install ffmpeg',
};

export const REQUISITOS: readonly Requisito[] = [
  {
    id: 'ffmpeg',
    nome: 'FFmpeg',
    teste: () => funciona('ffmpeg'),
    essencial: true,
    para: 'cortar, converter e exportar — sem ele nada funciona',
    ...COMO_TER_FFMPEG,
  },
  {
    id: 'ffprobe',
    nome: 'FFprobe',
    teste: () => funciona('ffprobe'),
    essencial: true,
    para: 'ler duração, resolução e codec dos arquivos',
    ...COMO_TER_FFMPEG,
  },
  {
    id: 'python',
    nome: 'Python com Pillow',
    teste: async () => (await pythonComPillow()) !== null,
    essencial: async () => !(await temDrawtext()),
    para: 'desenhar texto e legenda quando o ffmpeg não tem drawtext',
    comoMac: 'brew install ffmpeg-full, que tem drawtext, ou brew install python pillow',
    comoWin: 'winget install Python.Python.3.12 && py -m pip install pillow',
    comoLinux: 'sudo apt-get install python3-pil',
  },
  {
    id: 'whisper',
    nome: 'whisper.cpp',
    teste: () => funciona('whisper-cli', '--help'),
    essencial: false,
    para: 'transcrever a fala para legenda automática e edição por texto',
    comoMac: 'brew install whisper-cpp',
    comoWin: `baixe em https://github.com/ggml-org/whisper.cpp/releases e ponha o whisper-cli.exe, com as DLLs dele, em ${PASTA}`,
    comoLinux: INSTALADOR,
    aCaminho: whisperACaminho,
  },
  {
    id: 'neural',
    nome: 'Real-ESRGAN',
    teste: async () => disponivel(),
    essencial: false,
    para: 'ampliar vídeo de IA com rede neural',
    comoMac: 'já vem junto em ferramentas/',
    comoWin: 'já vem junto em ferramentas/',
    comoLinux: INSTALADOR,
  },
];

/** Runs every test now. Only a missing essential program makes `ok` false. */
export async function conferir(
  requisitos: readonly Requisito[] = REQUISITOS,
  maquina: Maquina = MAQUINA,
): Promise<Ambiente> {
  const tudo = await Promise.all(requisitos.map((requisito) => avaliar(requisito, maquina)));
  const faltando = tudo.filter((estado) => !estado.presente);
  return { ok: !faltando.some((estado) => estado.essencial), faltando, tudo };
}

async function avaliar(requisito: Requisito, maquina: Maquina): Promise<EstadoDeRequisito> {
  const { id, nome, para, essencial, teste, aCaminho } = requisito;
  const presente = await teste();
  const instalando = !presente && ((await aCaminho?.(maquina)) ?? false);
  const como = comoTer(requisito, maquina);
  const pasta = pastaDosProgramas(maquina);
  // An installed package may lie where only an administrator can make one.
  if (!presente && como.includes(pasta)) await mkdir(pasta, { recursive: true }).catch(() => {});
  return {
    id,
    nome,
    para,
    essencial: typeof essencial === 'boolean' ? essencial : await essencial(),
    presente,
    como: instalando ? chave('já está sendo instalado — tente de novo em alguns minutos') : como,
    instalando,
  };
}

function comoTer({ comoMac, comoWin, comoLinux }: Requisito, maquina: Maquina): string {
  const { sistema } = maquina;
  if (sistema === 'win32') return comoWin.replace(PASTA, () => pastaDosProgramas(maquina));
  return sistema === 'darwin' ? comoMac : comoLinux;
}

/** Where they are looked for first. */
const pastaDosProgramas = (maquina: Maquina): string => pastasDeBinario(maquina)[0]!;

/** Without it, the first step of a film would fail and blame something else, such as the codec. */
export async function exigirFfmpeg(): Promise<void> {
  if ((await sondar()).versao) return;
  const como = comoTer(REQUISITOS.find(({ id }) => id === 'ffmpeg')!, MAQUINA);
  throw new Error(
    `o FFmpeg não abre neste computador, e sem ele nada se exporta (${como}). Nada foi gerado.`,
  );
}

export async function relatorio(): Promise<string> {
  return escrever(await conferir());
}

export function escrever({ ok, faltando }: Ambiente): string {
  if (faltando.length === 0) return 'Tudo pronto.';
  const titulo = ok
    ? 'O QUOBRIN funciona, mas alguns recursos ficam de fora:'
    : 'Falta algo essencial para o QUOBRIN funcionar:';
  const itens = faltando.flatMap(({ essencial, nome, para, como, instalando }) => [
    `${essencial ? '🔴 ' : '⚠️  '}${nome} — ${para}`,
    instalando ? `   ${como}` : `   instale com:  ${como}`,
  ]);
  return [titulo, '', ...itens].join('\n');
}

async function temDrawtext(): Promise<boolean> {
  // An ffmpeg installed since the last question.
  if (!(await sondar()).versao) await recarregar();
  return temFiltro('drawtext');
}
