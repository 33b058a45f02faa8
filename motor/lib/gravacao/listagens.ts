// The capture devices as ffmpeg lists them on macOS and on Windows. The list is read anew at each call:
// plugging anything in renumbers it.

import { rodar } from '../programas/ff.ts';
import { MAQUINA, type Maquina } from '../sistema/plataforma.ts';

export type Dispositivo = {
  /** Counted apart for picture and sound. */
  indice: number;
  nome: string;
  /** DirectShow's unique name, which tells two equal cards apart. */
  alternativo?: string;
};

export type Listagem = { video: Dispositivo[]; audio: Dispositivo[] };

/** What ffmpeg prints when it is run with these arguments. */
export type Listar = (args: readonly string[]) => Promise<string>;

export const ESPERA_PELA_LISTA = 15_000;

/** Empty on other systems, and when ffmpeg fails. */
export async function listarDispositivos(
  maquina: Maquina = MAQUINA,
  listar: Listar = saidaDe,
): Promise<Listagem> {
  const pedir = (formato: string, entrada: string) =>
    listar(['-hide_banner', '-f', formato, '-list_devices', 'true', '-i', entrada]);
  if (maquina.sistema === 'darwin') return lerAvfoundation(await pedir('avfoundation', ''));
  if (maquina.sistema === 'win32') return lerDshow(await pedir('dshow', 'dummy'));
  return { video: [], audio: [] };
}

/** After a listing ffmpeg always ends with an error, because it was given no real input. */
export async function saidaDe(args: readonly string[]): Promise<string> {
  const { stderr, stdout } = await rodar(args, { timeout: ESPERA_PELA_LISTA, killSignal: 'SIGKILL' });
  return stderr + stdout;
}

export function lerAvfoundation(texto: string): Listagem {
  const listagem: Listagem = { video: [], audio: [] };
  let secao: Dispositivo[] | undefined;
  for (const linha of texto.split(/\r?\n/)) {
    if (/AVFoundation video devices/i.test(linha)) secao = listagem.video;
    else if (/AVFoundation audio devices/i.test(linha)) secao = listagem.audio;
    const [, indice, nome] = /\[(\d+)\]\s+(.*\S)/.exec(linha) ?? [];
    if (nome && !/^\[AVFoundation indev @[^\]]*\]$/i.test(nome))
      secao?.push({ indice: Number(indice), nome });
  }
  return listagem;
}

export function lerDshow(texto: string): Listagem {
  const listagem: Listagem = { video: [], audio: [] };
  const linhas = texto.split(/\r?\n/);
  for (const [i, linha] of linhas.entries()) {
    const [, nome, tipo] = /"(.+)"\s*\((video|audio)(?:,[^)]*)?\)/i.exec(linha) ?? [];
    if (!nome) continue;
    const secao = tipo?.toLowerCase() === 'video' ? listagem.video : listagem.audio;
    const alternativo = /Alternative name\s*"(.+)"/.exec(linhas[i + 1] ?? '')?.[1];
    secao.push({ indice: secao.length, nome, ...(alternativo && { alternativo }) });
  }
  return listagem;
}
