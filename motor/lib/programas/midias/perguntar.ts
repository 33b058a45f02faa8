// Asks ffprobe for what the page is told about a media file.

import type { InfoDaMidia } from '../../../../comum/api.ts';
import { RE_IMAGEM } from '../../../../comum/midia.ts';
import { numero } from '../../../../comum/numeros.ts';
import { type Cabecalho, lerCabecalho } from '../cabecalho.ts';
import { ficouSemResposta } from '../ff.ts';
import { duracaoPelosPacotes } from '../sonda/comprimento.ts';
import { daFotoInteira, lerResposta } from '../sonda.ts';

/** Null for a file that can't be read, undefined where the probe gave no answer. */
export async function perguntar(arquivo: string): Promise<InfoDaMidia | null | undefined> {
  try {
    const foto = RE_IMAGEM.test(arquivo);
    const resposta = await lerCabecalho(arquivo);
    if (foto) resposta.streams = await daFotoInteira(arquivo, resposta.streams);
    const info = interpretarSonda(resposta, foto);
    // Subtitles under a film's name, or a picture cut off within its header.
    if (!info.temAudio && !info.largura) return null;
    // ffprobe gives a JPEG the length of one frame.
    if (foto) return { ...info, duracao: 0 };
    const duracao = info.duracao || (await duracaoPelosPacotes(arquivo, resposta.format?.start_time));
    return { ...info, duracao };
  } catch (erro) {
    return ficouSemResposta(erro) ? undefined : null;
  }
}

export function interpretarSonda(resposta: Cabecalho, foto = false): InfoDaMidia {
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
    largura,
    altura,
    rotacao,
    duracao: numero(video?.duration) || numero(audio?.duration) || numero(format?.duration),
    ...(duracaoDoSom && { duracaoDoSom }),
    tamanho: numero(format?.size),
    temAudio,
    canais,
    taxa: numero(audio?.sample_rate),
    arranjo: audio?.channel_layout ?? ARRANJOS[canais] ?? '',
    codecAudio: audio?.codec_name ?? null,
    codecVideo,
    transfer,
    primaries,
    soAudio: temAudio && codecVideo === null,
  };
}

/** For files that only count their channels. */
const ARRANJOS: readonly string[] = ['', 'mono', 'stereo'];
