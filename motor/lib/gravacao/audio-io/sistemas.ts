// How macOS and Windows tell their sound devices. ffmpeg knows what it can open and under which number;
// only the system knows makers, connections and outputs.

import { chave } from '../../../../comum/a-traduzir.ts';
import type {
  AberturaDeAudio,
  DispositivosDeAudio,
  EntradaDeAudio,
  SaidaDeAudio,
} from '../../../../comum/api.ts';
import { numero } from '../../../../comum/numeros.ts';
import { escrito, type Registro, registro, registros } from '../../../../comum/registro.ts';
import type { Maquina } from '../../sistema/plataforma.ts';
import { rodarPrograma } from '../../sistema/processo.ts';
import {
  type Dispositivo,
  ESPERA_PELA_LISTA,
  type Listar,
  listarDispositivos,
  saidaDe,
} from '../listagens.ts';
import { ehSomDoComputador } from './som-do-computador.ts';

/** What ffmpeg and the system's own programs print. */
export type Fontes = { ffmpeg: Listar; programa(nome: string, args: readonly string[]): Promise<string> };

type Sistema = {
  listar(maquina: Maquina, fontes: Fontes): Promise<DispositivosDeAudio>;
  abrir(id: string, maquina: Maquina, fontes: Fontes): Promise<AberturaDeAudio | null>;
};

export const FONTES: Fontes = {
  ffmpeg: saidaDe,
  programa: async (nome, args) =>
    (await rodarPrograma(nome, args, { timeout: ESPERA_PELA_LISTA, maxBuffer: 8 * 1024 * 1024 })).stdout,
};

export const SISTEMAS: Partial<Record<NodeJS.Platform, Sistema>> = {
  darwin: { listar: listarNoMac, abrir: abrirNoMac },
  win32: { listar: listarNoWindows, abrir: abrirNoWindows },
};

const PLACAS_DO_WINDOWS =
  'Get-CimInstance Win32_SoundDevice | Select-Object Name,Manufacturer,Status | ConvertTo-Json -Compress';

export function ehBluetooth(transporte: string): boolean {
  return /bluetooth/i.test(transporte);
}

async function listarNoMac(maquina: Maquina, fontes: Fontes): Promise<DispositivosDeAudio> {
  const [perfil, { audio }] = await Promise.all([
    fontes.programa('system_profiler', ['SPAudioDataType', '-json']),
    listarDispositivos(maquina, fontes.ffmpeg),
  ]);
  const itens = registros(registro(lerJson(perfil)).SPAudioDataType).flatMap((grupo) =>
    registros(grupo._items),
  );
  const entradas = audio.map(({ nome }): EntradaDeAudio => {
    // A headset is listed twice under one name, as an input and as an output.
    const iguais = itens.filter((item) => mesmoNome(escrito(item._name), nome));
    const item = iguais.find((igual) => numero(igual.coreaudio_device_input) > 0) ?? iguais[0] ?? {};
    const dados = doCoreAudio(nome, item, 'input');
    return {
      ...dados,
      somDoComputador: ehSomDoComputador(nome),
      aviso: avisoDe(dados.transporte, dados.taxa),
    };
  });
  const saidas = itens
    .map((item) => doCoreAudio(escrito(item._name), item, 'output'))
    .filter(({ canais }) => canais > 0)
    .map((saida) => ({ ...saida, aviso: avisoDe(saida.transporte, 0) }));
  return { entradas, saidas };
}

function doCoreAudio(nome: string, item: Registro, lado: 'input' | 'output'): SaidaDeAudio {
  return {
    id: nome,
    nome,
    fabricante: escrito(item.coreaudio_device_manufacturer),
    // 0 when unknown: a made-up 2 would become a stereo file with one silent channel.
    canais: numero(item[`coreaudio_device_${lado}`]),
    taxa: numero(item.coreaudio_device_srate),
    transporte:
      escrito(item.coreaudio_device_transport).replace('coreaudio_device_type_', '') || 'desconhecido',
    padrao: item[`coreaudio_default_audio_${lado}_device`] === 'spaudio_yes',
  };
}

async function abrirNoMac(id: string, maquina: Maquina, fontes: Fontes): Promise<AberturaDeAudio | null> {
  const { audio } = await listarDispositivos(maquina, fontes.ffmpeg);
  const achado = audio.find(({ nome }) => nome === id) ?? audio.find(({ nome }) => mesmoNome(nome, id));
  return achado ? { formato: 'avfoundation', entrada: `:${achado.indice}`, nome: achado.nome } : null;
}

/** An accent may come composed in one listing and decomposed in the next. */
function mesmoNome(a: string, b: string): boolean {
  return a.normalize('NFC') === b.normalize('NFC');
}

async function listarNoWindows(maquina: Maquina, fontes: Fontes): Promise<DispositivosDeAudio> {
  const [placas, { audio }] = await Promise.all([
    fontes.programa('powershell', ['-NoProfile', '-Command', PLACAS_DO_WINDOWS]),
    listarDispositivos(maquina, fontes.ffmpeg),
  ]);
  const entradas = await Promise.all(audio.map((dispositivo) => doDshow(dispositivo, fontes)));
  // PowerShell writes a single device without a list around it.
  const saidas = registros([lerJson(placas)].flat())
    .filter(({ Name }) => Name)
    .map(({ Name, Manufacturer, Status }) => ({
      id: escrito(Name),
      nome: escrito(Name),
      fabricante: escrito(Manufacturer),
      canais: 2,
      taxa: 0,
      transporte: 'sistema',
      padrao: false,
      ok: escrito(Status).toUpperCase() === 'OK',
    }));
  return { entradas, saidas };
}

/** Of the formats that a card announces, the best is told: DirectShow's own choice is the smallest. */
async function doDshow(dispositivo: Dispositivo, fontes: Fontes): Promise<EntradaDeAudio> {
  const { nome, alternativo = '' } = dispositivo;
  const pergunta = ['-hide_banner', '-f', 'dshow', '-list_options', 'true', '-i', noDshow(dispositivo)];
  const formatos = [
    ...(await fontes.ffmpeg(pergunta)).matchAll(/ch=\s*(\d+)[\s,]*bits=\s*(\d+)[\s,]*rate=\s*(\d+)/g),
  ];
  const maior = (campo: number) => Math.max(0, ...formatos.map((formato) => Number(formato[campo])));
  return {
    id: nome,
    nome,
    alternativo,
    fabricante: '',
    somDoComputador: ehSomDoComputador(nome),
    canais: maior(1),
    bits: maior(2),
    taxa: maior(3),
    transporte: 'dshow',
    padrao: false,
    aviso: avisoDe('', maior(3)),
  };
}

async function abrirNoWindows(id: string, maquina: Maquina, fontes: Fontes): Promise<AberturaDeAudio | null> {
  const { audio } = await listarDispositivos(maquina, fontes.ffmpeg);
  const achado = audio.find(({ nome, alternativo }) => id === nome || id === alternativo);
  return achado ? { formato: 'dshow', entrada: noDshow(achado), nome: achado.nome } : null;
}

/** Two equal cards share their friendly name, which then opens the first. */
function noDshow({ nome, alternativo }: Dispositivo): string {
  return `audio=${alternativo ?? nome}`;
}

function avisoDe(transporte: string, taxa: number): string {
  if (ehBluetooth(transporte))
    return chave(
      'Bluetooth: o sistema muda para perfil de chamada e a gravação cai para 16 kHz. Para gravar valendo, use cabo.',
    );
  return taxa > 0 && taxa < 44_100
    ? chave('Esta entrada está em {n} Hz — abaixo de qualidade de áudio.').replace('{n}', `${taxa}`)
    : '';
}

/** Null when the program failed: the lists then go on without what it knows. */
function lerJson(texto: string): unknown {
  try {
    return JSON.parse(texto);
  } catch {
    return null;
  }
}
