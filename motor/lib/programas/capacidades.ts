// What the present ffmpeg can do is asked of the program itself: every build has other filters and
// encoders, and a hardware encoder may be listed where there is no such hardware.

import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Licenca } from '../../../comum/api.ts';
import { gravarAtomico } from '../sistema/gravar.ts';
import { bin, pastaDados, vemJunto } from '../sistema/plataforma.ts';
import { ficouMudo, rodarPrograma } from '../sistema/processo.ts';

export type Capacidades = {
  /** Null when there is no ffmpeg. */
  versao: string | null;
  filtros: ReadonlySet<string>;
  encoders: ReadonlySet<string>;
  licenca: Licenca;
  /** A copy shipped with the app, not one from the search path. */
  embarcado: boolean;
  caminho: string;
};

/** Hardware encoders refuse small frames: NVIDIA's those below 145 pixels, VideoToolbox on Intel Macs larger ones. */
const QUADRO_DE_PROVA = '640x360';
const DE_HARDWARE = /_(videotoolbox|nvenc|qsv|amf|vaapi|mf|mediacodec)$/;

/** Milliseconds until an encoder that was late is tried again. */
const DESCANSO = 60_000;

let pergunta: Promise<Capacidades> | undefined;
let resposta: Capacidades | undefined;

/** Asks the program once per process, and again after a question that it left without an answer. */
export function sondar(): Promise<Capacidades> {
  pergunta ??= perguntarTudo().then(({ respondeu, ...capacidades }) => {
    if (!respondeu) pergunta = undefined;
    // What a late program doesn't list is not missing: the answer before is nearer the truth.
    if (respondeu || !resposta) resposta = capacidades;
    return resposta;
  });
  return pergunta;
}

export function temFiltro(nome: string): boolean {
  return sabidas().filtros.has(nome);
}

export function temEncoder(nome: string): boolean {
  return sabidas().encoders.has(nome);
}

/** Listed, and able to encode on this machine. */
export async function encoderFunciona(nome: string): Promise<boolean> {
  const capacidades = await sondar();
  if (!capacidades.encoders.has(nome)) return false;
  // A software encoder works wherever it is compiled in.
  if (!DE_HARDWARE.test(nome)) return true;
  const doPrograma = await provasDe(capacidades);
  const { conhecidas, tentativas } = doPrograma;
  const conhecida = conhecidas.get(nome);
  if (conhecida !== undefined) return conhecida;
  const tentativa = tentativas.get(nome) ?? provar(nome, capacidades, doPrograma);
  tentativas.set(nome, tentativa);
  return tentativa;
}

/** The first that works here; those after it are not tried. */
export async function encoderUtil(...nomes: readonly string[]): Promise<string | null> {
  for (const nome of nomes) if (await encoderFunciona(nome)) return nome;
  return null;
}

export async function resumo() {
  const { versao, licenca, embarcado, caminho, filtros, encoders } = await sondar();
  return {
    versao,
    licenca,
    embarcado,
    caminho,
    drawtext: filtros.has('drawtext'),
    filtros: filtros.size,
    encoders: encoders.size,
  };
}

/** For a program that was replaced. Look-ups keep the old answer until the new one is there. */
export function recarregar(): Promise<Capacidades> {
  pergunta = undefined;
  return sondar();
}

function sabidas(): Capacidades {
  if (!resposta) throw new Error('capacidades: await sondar() before looking up filters and encoders');
  return resposta;
}

async function perguntarTudo(): Promise<Capacidades & { respondeu: boolean }> {
  const caminho = bin('ffmpeg');
  let respondeu = true;
  const perguntar = async (assunto: string): Promise<string> => {
    const fim = await rodarPrograma(caminho, [assunto], { timeout: 20_000, maxBuffer: 32 * 1024 * 1024 });
    if (ficouMudo(fim)) respondeu = false;
    // The banner goes to standard error, and in older versions the lists do too.
    return fim.stdout + fim.stderr;
  };
  const [filtros, encoders] = await Promise.all([perguntar('-filters'), perguntar('-encoders')]);
  // The banner before a list tells version and build options, unless a wrapper script hides it.
  const versao = lerVersao(filtros) ? filtros : await perguntar('-version');
  return {
    respondeu,
    versao: lerVersao(versao),
    filtros: lerFiltros(filtros),
    encoders: lerEncoders(encoders),
    licenca: lerLicenca(versao),
    embarcado: vemJunto(caminho),
    caminho,
  };
}

function lerVersao(texto: string): string | null {
  return /ffmpeg version (\S+)/.exec(texto)?.[1] ?? null;
}

/** The flags column is two characters wide since FFmpeg 9 and three before it. */
export function lerFiltros(texto: string): Set<string> {
  return nomes(texto, /^\s*[TSCN.|]{2,3}\s+(\S+)\s+\S+->\S+/);
}

/** The legend above the list has the form of an encoder named "=". */
export function lerEncoders(texto: string): Set<string> {
  return nomes(texto, /^\s*[VAS][F.][S.][X.][B.][D.]\s+([^\s=]+)\s/);
}

function nomes(texto: string, forma: RegExp): Set<string> {
  return new Set(texto.split('\n').flatMap((linha) => forma.exec(linha)?.[1] ?? []));
}

/** Shown so that a GPL build is noticed before it ends up in an installer that must ship an LGPL one. */
export function lerLicenca(texto: string): Licenca {
  if (texto.includes('--enable-nonfree')) return 'nonfree';
  if (texto.includes('--enable-gpl')) return 'gpl';
  return texto.includes('--enable-version3') ? 'lgplv3' : 'lgpl';
}

type Provas = {
  /** Verdicts that hold for this program on this machine, as the proof file has them. */
  conhecidas: Map<string, boolean>;
  /** Trials of this process, also those under way. */
  tentativas: Map<string, Promise<boolean>>;
};

const provas = new WeakMap<Capacidades, Promise<Provas>>();

function provasDe(capacidades: Capacidades): Promise<Provas> {
  const lidas = provas.get(capacidades) ?? lerProvas(capacidades);
  provas.set(capacidades, lidas);
  return lidas;
}

const arquivoDeProvas = (): string => join(pastaDados(), 'encoders-provados.json');

async function lerProvas({ versao, caminho }: Capacidades): Promise<Provas> {
  const conhecidas = new Map<string, boolean>();
  try {
    const gravadas: unknown = JSON.parse(await readFile(arquivoDeProvas(), 'utf8'));
    const valem =
      ehRegistro(gravadas) &&
      gravadas.versao === versao &&
      gravadas.caminho === caminho &&
      gravadas.quadro === QUADRO_DE_PROVA;
    if (valem) {
      for (const [nome, funciona] of Object.entries(gravadas.mapa ?? {}))
        if (typeof funciona === 'boolean') conhecidas.set(nome, funciona);
    }
  } catch {
    // No file yet, or one cut short: the encoders are tried again.
  }
  return { conhecidas, tentativas: new Map() };
}

function ehRegistro(valor: unknown): valor is Record<string, unknown> {
  return typeof valor === 'object' && valor !== null;
}

/** Encodes one black frame. */
async function provar(
  nome: string,
  { versao, caminho }: Capacidades,
  { conhecidas, tentativas }: Provas,
): Promise<boolean> {
  const quadro = ['-f', 'lavfi', '-i', `color=c=black:s=${QUADRO_DE_PROVA}:d=1`, '-frames:v', '1'];
  const fim = await rodarPrograma(
    caminho,
    ['-hide_banner', '-loglevel', 'error', '-y', ...quadro, '-c:v', nome, '-f', 'matroska', '-'],
    { timeout: 25_000, maxBuffer: 8 * 1024 * 1024, encoding: 'buffer' },
  );
  const funciona = fim.status === 0 && !fim.error;
  // On a busy machine any encoder is late. One that hangs would keep each light copy waiting if it were tried at once.
  if (fim.error) setTimeout(() => tentativas.delete(nome), DESCANSO).unref();
  // A driver that crashed or hung may do better next time: only a run that ended by itself is stored.
  if (fim.status !== null && !fim.error) {
    conhecidas.set(nome, funciona);
    const mapa = Object.fromEntries(conhecidas);
    const texto = JSON.stringify({ versao, caminho, quadro: QUADRO_DE_PROVA, mapa });
    // When it can't be written, the next process tries the encoder again.
    await gravarAtomico(arquivoDeProvas(), texto).catch(() => {});
  }
  return funciona;
}
