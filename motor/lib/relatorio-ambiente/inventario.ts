// What is there: the machine, the outside programs, and what its ffmpeg offers.

import { readdir, stat } from 'node:fs/promises';
import { cpus, release, totalmem, version } from 'node:os';
import { dirname, isAbsolute, sep } from 'node:path';
import { arredondar } from '../../../comum/numeros.ts';
import { encoderFunciona, sondar } from '../programas/capacidades.ts';
import { encoderDe } from '../programas/codecs.ts';
import { existe } from '../sistema/existe.ts';
import {
  bin,
  discos,
  EH_WIN,
  MAQUINA,
  pastaDados,
  pastasDeMidia,
  pastaVideos,
  vemJunto,
} from '../sistema/plataforma.ts';
import { versaoDoApp } from '../sistema/versao.ts';
import { anonimizar } from './anonimo.ts';
import { linhasDe, rodar } from './rodar.ts';

export type Versoes = Readonly<Record<string, string | undefined>>;

/**
 * The optional fields are missing for a shipped program whose file isn't there, since it is never
 * run.
 */
export type Binario = {
  nome: string;
  caminho: string;
  /** Shipped with the app, not left to the search path. */
  noPacote: boolean;
  /**
   * True only for a full path with a file behind it. A program left to the search path says false
   * here even when it answers.
   */
  existe: boolean;
  tamanhoMB: number;
  /**
   * It started and ended by itself; an exit status other than 0 still counts as an answer.
   */
  respondeu?: boolean;
  /**
   * The first line that isn't blank, from standard output if that has one, else from standard
   * error.
   */
  versao?: string;
  erro?: string;
};

/** Each program, and the question that makes it say what it is. */
const PROGRAMAS = {
  ffmpeg: '-version',
  ffprobe: '-version',
  'whisper-cli': '--help',
  'realesrgan-ncnn-vulkan': '-h',
  rosto: '--help',
  'quobrin-captura': '--help',
  python3: '--version',
};

/**
 * These are only looked up in ffmpeg's list, whereas the encoders below are also tried: one may be
 * listed and still not work on this machine's hardware.
 */
const FILTROS = [
  ...['drawtext', 'lut3d', 'xfade', 'arnndn', 'loudnorm'],
  ...['zscale', 'minterpolate', 'subtitles', 'eq', 'hqdn3d'],
];
const ENCODERS = [
  ...['h264_nvenc', 'h264_qsv', 'h264_amf', 'libopenh264', 'h264_videotoolbox'],
  ...['hevc_nvenc', 'hevc_qsv', 'hevc_amf', 'prores_ks', 'libvpx-vp9', 'libsvtav1', 'aac'],
];
const PERFIS = ['h264', 'h265', 'prores_hq', 'vp9', 'av1'];

/**
 * Text that could hold a name or a personal path goes through `anonimizar` before it enters the
 * report. Under plain Node the default has no Electron or Chrome version, and those fields become
 * null.
 */
export async function ambiente(versoes: Versoes = process.versions) {
  // May be empty where the system tells nothing of its processors; the model is then an empty text
  // and the count 0.
  const processadores = cpus();
  // A folder that can't be read counts as one without libraries, so it doesn't cost the report
  // this whole part.
  const aoLadoDoFfmpeg = await readdir(dirname(bin('ffmpeg'))).catch(() => []);
  return {
    quobrin: versaoDoApp(),
    plataforma: process.platform,
    arquitetura: process.arch,
    sistema: anonimizar(release()),
    sistemaVersao: anonimizar(version()),
    cpu: processadores[0]?.model.trim() ?? '',
    nucleos: processadores.length,
    memoriaGB: arredondar(totalmem() / 2 ** 30, 1),
    node: versoes.node ?? null,
    electron: versoes.electron ?? null,
    chrome: versoes.chrome ?? null,
    instalado: MAQUINA.pacote !== null,
    pastaDados: anonimizar(pastaDados()),
    pastaDadosExiste: await existe(pastaDados()),
    pastaVideos: anonimizar(pastaVideos()),
    pastasDeMidia: (await pastasDeMidia()).map((pasta) => anonimizar(pasta)),
    discos: (await discos()).map(({ caminho }) => anonimizar(caminho)),
    separador: sep,
    dllsAoLadoDoFfmpeg: aoLadoDoFfmpeg.filter((nome) => /\.dll$/i.test(nome)).length,
    idioma: new Intl.DateTimeFormat().resolvedOptions().locale,
    paginaDeCodigo: EH_WIN ? (linhasDe(await rodar('cmd', ['/c', 'chcp']))[0] ?? '') : '',
  };
}

export async function binarios(): Promise<Binario[]> {
  const lista: Binario[] = [];
  // One at a time, in the order of `PROGRAMAS`, which the report keeps and its test compares.
  for (const [nome, pergunta] of Object.entries(PROGRAMAS)) lista.push(await examinar(nome, pergunta));
  return lista;
}

/**
 * If the first query throws, the whole part is lost, and `coletar` puts the error message in its
 * place.
 */
export async function capacidades() {
  const { filtros, encoders } = await sondar();
  // ffmpeg prints a heading above the names, which is filtered out below.
  const aceleracoes = linhasDe(await rodar(bin('ffmpeg'), ['-hide_banner', '-hwaccels']));
  return {
    filtros: await tabelar(FILTROS, async (nome) => filtros.has(nome)),
    encoders: await tabelar(ENCODERS, async (nome) => ({
      listado: encoders.has(nome),
      funciona: await encoderFunciona(nome),
    })),
    escolhido: await tabelar(PERFIS, encoderDe),
    hwaccels: aceleracoes.filter((linha) => !/Hardware acceleration methods/i.test(linha)),
  };
}

async function examinar(nome: string, pergunta: string): Promise<Binario> {
  const caminho = bin(nome);
  const noPacote = vemJunto(caminho);
  // A bare name would be looked up in the current folder, which says nothing about the search
  // path, so only full paths are examined.
  const arquivo = isAbsolute(caminho) ? await stat(caminho).catch(() => null) : null;
  // In units of 2^20 bytes: a file of 52,428,800 bytes gives 50, and a missing one 0.
  const tamanhoMB = arredondar((arquivo?.size ?? 0) / 2 ** 20, 1);
  const achado = { nome, caminho: anonimizar(caminho), noPacote, existe: arquivo !== null, tamanhoMB };
  // Running it could only fail, and `existe: false` already says why.
  if (noPacote && !arquivo) return achado;
  const fim = await rodar(caminho, [pergunta], 15_000);
  return {
    ...achado,
    respondeu: fim.status !== null && !fim.erro,
    versao: (linhasDe(fim)[0] ?? '').slice(0, 140),
    ...(fim.erro && { erro: fim.erro.slice(0, 160) }),
  };
}

/** One after the other: a graphics card takes only so many encoders at once. */
async function tabelar<Valor>(
  nomes: readonly string[],
  valorDe: (nome: string) => Promise<Valor>,
): Promise<Record<string, Valor>> {
  const tabela: Record<string, Valor> = {};
  for (const nome of nomes) tabela[nome] = await valorDe(nome);
  return tabela;
}
