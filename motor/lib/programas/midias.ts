// What the page is told about a media file: the size as displayed, the length, sound and colour. Asked of
// ffprobe once per version of the file.

import type { Stats } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { InfoDaMidia } from '../../../comum/api.ts';
import { RE_IMAGEM } from '../../../comum/midia.ts';
import { numero } from '../../../comum/numeros.ts';
import { emComum } from '../sistema/uma-vez.ts';
import { type Pergunta, probe } from './ff.ts';
import { abrirSondador, type Sondador } from './midias/ao-lado.ts';
import { duracaoPelosPacotes } from './sonda/comprimento.ts';
import type { Formato } from './sonda/relogio.ts';
import { daFotoInteira, lerResposta, type RespostaDoProbe } from './sonda.ts';

/** Tells one version of a file from the next. */
export type Versao = Pick<Stats, 'size' | 'mtimeMs'>;

const PERGUNTA: Pergunta = {
  campos: [
    'stream=index,codec_type,codec_name,width,height,sample_aspect_ratio,duration,channels,sample_rate,channel_layout,color_transfer,color_primaries',
    'stream_side_data=rotation',
    'format=start_time,duration,size',
  ].join(':'),
  como: 'json',
};

const SONDAS_POR_VEZ = 4;
/** So few files are probed in this process; more go to one of their own. */
const POUCAS = 8;
const MAXIMO_LEMBRADAS = 5000;
const RECENTE = 10 * 60 * 1000;

/** The file asked about longest ago first. A file that can't be read is remembered too. */
const lembradas = new Map<string, { info: InfoDaMidia | null; vista: number }>();
const juntos = emComum<InfoDaMidia | null>();

type Opcoes = {
  /** Asks again about a file that couldn't be read: the disk may only have been slow. */
  insistir?: boolean;
  /** Who runs ffprobe. */
  sondador?: Pick<Sondador, 'probe'>;
};

/** Null for what is missing or can't be read. `versao` spares a look at the disk. */
export async function sondarMidia(
  arquivo: string,
  versao?: Versao,
  { insistir = false, sondador = { probe } }: Opcoes = {},
): Promise<InfoDaMidia | null> {
  const atual = versao ?? (await stat(arquivo).catch(() => null));
  if (!atual) return null;
  const lembrada = midiaLembrada(arquivo, atual);
  if (lembrada || (lembrada === null && !insistir)) return lembrada;
  const chave = chaveDe(arquivo, atual);
  const info = await juntos(chave, () => perguntar(arquivo, sondador));
  lembrar(chave, info);
  return info;
}

/** What is known without asking anybody; undefined for a version never asked about. */
export function midiaLembrada(arquivo: string, versao: Versao): InfoDaMidia | null | undefined {
  const chave = chaveDe(arquivo, versao);
  const lembrada = lembradas.get(chave);
  if (lembrada) lembrar(chave, lembrada.info);
  return lembrada?.info;
}

/** What is known of each, in order, four probes at a time. Once `sinal` fires it gives up the rest. */
export async function sondarTodas(
  midias: readonly { caminho: string; versao: Versao }[],
  sinal?: AbortSignal,
): Promise<(InfoDaMidia | null | undefined)[]> {
  const infos = midias.map(({ caminho, versao }) => midiaLembrada(caminho, versao));
  const novas = midias.map((midia, i) => ({ ...midia, i })).filter(({ i }) => infos[i] === undefined);
  const ajudante = novas.length > POUCAS ? abrirSondador() : undefined;
  const fila = novas.values();
  const atender = async (): Promise<void> => {
    for (const { caminho, versao, i } of fila) {
      if (sinal?.aborted) return;
      infos[i] = await sondarMidia(caminho, versao, ajudante && { sondador: ajudante });
    }
  };
  await Promise.all(Array.from({ length: SONDAS_POR_VEZ }, atender));
  ajudante?.fechar();
  return infos;
}

function chaveDe(arquivo: string, { size, mtimeMs }: Versao): string {
  return `${arquivo}|${Math.round(mtimeMs)}|${size}`;
}

/** Forgets the oldest, but nothing recent: a folder with more files than that would never be known whole. */
function lembrar(chave: string, info: InfoDaMidia | null): void {
  const agora = Date.now();
  lembradas.delete(chave);
  lembradas.set(chave, { info, vista: agora });
  for (const [antiga, { vista }] of lembradas) {
    if (lembradas.size <= MAXIMO_LEMBRADAS || vista > agora - RECENTE) break;
    lembradas.delete(antiga);
  }
}

async function perguntar(arquivo: string, { probe }: Pick<Sondador, 'probe'>): Promise<InfoDaMidia | null> {
  try {
    const foto = RE_IMAGEM.test(arquivo);
    const resposta: RespostaDaSonda = JSON.parse(await probe(arquivo, PERGUNTA));
    if (foto) resposta.streams = await daFotoInteira(arquivo, resposta.streams);
    const info = interpretarSonda(resposta, foto);
    // Subtitles under a film's name, or a picture cut off within its header.
    if (!info.temAudio && !info.largura) return null;
    // ffprobe gives a JPEG the length of one frame.
    if (foto) return { ...info, duracao: 0 };
    const duracao = info.duracao || (await duracaoPelosPacotes(arquivo, resposta.format?.start_time, probe));
    return { ...info, duracao };
  } catch {
    return null;
  }
}

type Faixa = NonNullable<RespostaDoProbe['streams']>[number] & {
  codec_name?: string;
  channels?: number;
  sample_rate?: string;
  channel_layout?: string;
};

export type RespostaDaSonda = { streams?: Faixa[]; format?: Formato };

export function interpretarSonda(resposta: RespostaDaSonda, foto = false): InfoDaMidia {
  const { streams = [], format } = resposta;
  const { largura, altura, rotacao, temAudio, transfer, primaries, duracaoDoSom } = lerResposta(
    resposta,
    foto,
  );
  const video = streams.find((faixa) => faixa.codec_type === 'video');
  const audio = streams.find((faixa) => faixa.codec_type === 'audio');
  const canais = numero(audio?.channels);
  const codecVideo = video?.codec_name ?? null;
  return {
    ...{ largura, altura, rotacao },
    duracao: numero(video?.duration) || numero(audio?.duration) || numero(format?.duration),
    ...(duracaoDoSom && { duracaoDoSom }),
    tamanho: numero(format?.size),
    ...{ temAudio, canais },
    taxa: numero(audio?.sample_rate),
    arranjo: audio?.channel_layout ?? ARRANJOS[canais] ?? '',
    codecAudio: audio?.codec_name ?? null,
    codecVideo,
    ...{ transfer, primaries },
    soAudio: temAudio && codecVideo === null,
  };
}

/** For files that only count their channels. */
const ARRANJOS: readonly string[] = ['', 'mono', 'stereo'];
