// The header of a media file, as ffprobe tells it. To start ffprobe costs more than to read most files, so there is one
// question for all who want to know something of a file, and it is asked once for each version of it.

import { stat } from 'node:fs/promises';
import { resolve } from 'node:path';
import { RE_IMAGEM } from '../../../comum/midia.ts';
import { existe } from '../sistema/existe.ts';
import { bin } from '../sistema/plataforma.ts';
import { emComum } from '../sistema/uma-vez.ts';
import { exigirResposta, type Pergunta, probe } from './ff.ts';
import type { FaixaDeImagem } from './rec709.ts';
import type { FaixaNoTempo, Formato } from './sonda/relogio.ts';

export type Faixa = FaixaDeImagem &
  FaixaNoTempo & {
    width?: number;
    sample_aspect_ratio?: string;
    color_range?: string;
    color_transfer?: string;
    color_primaries?: string;
    avg_frame_rate?: string;
    side_data_list?: { rotation?: number | string }[];
    codec_name?: string;
    channels?: number;
    sample_rate?: string;
    channel_layout?: string;
    tags?: { alpha_mode?: string };
  };

export type Cabecalho = { streams?: Faixa[]; format?: Formato };

const PERGUNTA: Pergunta = {
  campos: [
    'stream=index,codec_type,codec_name,width,height,sample_aspect_ratio,pix_fmt,start_time,duration,color_range,color_space,color_transfer,color_primaries,r_frame_rate,avg_frame_rate,nb_frames,bit_rate,channels,sample_rate,channel_layout',
    'stream_tags=alpha_mode',
    'stream_side_data=rotation',
    'stream_disposition=attached_pic',
    'format=format_name,start_time,duration,size',
  ].join(':'),
  como: 'json',
};
/** The turn that a camera notes in a photo (EXIF) is told of the decoded picture alone. */
const PERGUNTA_DE_FOTO: Pergunta = {
  ...PERGUNTA,
  campos: `${PERGUNTA.campos}:frame_side_data=rotation`,
  intervalo: '%+#1',
};
const MAXIMO_LEMBRADOS = 2000;

/** The answers, the oldest first. */
const lembrados = new Map<string, string>();
const juntos = emComum<string>();

/** Fails as `probe` does. */
export async function lerCabecalho(arquivo: string): Promise<Cabecalho> {
  const versao = await stat(arquivo).catch(() => null);
  const { ino, size, mtimeMs, ctimeMs } = versao ?? {};
  const chave = [bin('ffprobe'), resolve(arquivo), ino, size, mtimeMs, ctimeMs].join('|');
  const lembrado = lembrados.get(chave);
  if (lembrado) return interpretar(lembrado);
  const pergunta = RE_IMAGEM.test(arquivo) ? PERGUNTA_DE_FOTO : PERGUNTA;
  const resposta = await juntos(chave, () => probe(arquivo, pergunta));
  if (versao) lembrados.set(chave, resposta);
  const [antigo] = lembrados.keys();
  if (antigo && lembrados.size > MAXIMO_LEMBRADOS) lembrados.delete(antigo);
  return interpretar(resposta);
}

function interpretar(resposta: string): Cabecalho {
  const { frames, ...cabecalho }: Cabecalho & { frames?: Pick<Faixa, 'side_data_list'>[] } =
    JSON.parse(resposta);
  const [foto] = cabecalho.streams ?? [];
  if (foto) Object.assign(foto, frames?.[0]);
  return cabecalho;
}

/** False also for what can't be read. */
export async function temAudio(arquivo: string): Promise<boolean> {
  try {
    const { streams = [] } = await lerCabecalho(arquivo);
    return streams.some((faixa) => faixa.codec_type === 'audio');
  } catch (erro) {
    exigirResposta(erro, arquivo);
    return false;
  }
}

/** Refuses, before any work, a file without the sound that is needed for `paraQue`. */
export async function exigirAudio(arquivo: string, paraQue = 'esta função precisa do som'): Promise<void> {
  if (!(await existe(arquivo))) throw new Error(`o arquivo não existe: ${arquivo}`);
  if (!(await temAudio(arquivo)))
    throw new Error(`este arquivo não tem faixa de áudio — ${paraQue}: ${arquivo}`);
}
