// The technical facts of a reference film. What ffprobe doesn't tell stays null: a package guesses nothing.

import { arredondar, numero } from '../../../../comum/numeros.ts';
import { registro, registros } from '../../../../comum/registro.ts';
import { type Pergunta, probeSpawn, quadrosPorSegundo } from '../../programas/ff.ts';

export type Inventario = {
  /** Seconds. */
  duracao: number | null;
  /** Of the picture as it is shown, after its rotation. */
  largura: number | null;
  altura: number | null;
  fps: number | null;
  fpsVariavel: boolean | null;
  temVideo: boolean;
  temAudio: boolean;
  canais: number | null;
  taxaAudio: number | null;
};

/** The inventory of a file that can be measured. */
export type InventarioDeFilme = Inventario & { duracao: number };

const PERGUNTA: Pergunta = {
  campos: [
    'stream=codec_type,width,height,r_frame_rate,avg_frame_rate,duration,channels,sample_rate',
    'stream_side_data=rotation',
    'stream_disposition=attached_pic',
    'format=duration',
  ].join(':'),
  como: 'json',
};

export async function inventario(arquivo: string): Promise<Inventario> {
  const { status, stdout } = await probeSpawn(arquivo, PERGUNTA, { timeout: 60_000 });
  if (status !== 0) throw new Error('ffprobe recusou o arquivo');
  return lerInventario(JSON.parse(stdout));
}

export function lerInventario(resposta: unknown): Inventario {
  const { streams, format } = registro(resposta);
  // ffprobe lists the cover of a song as a video stream.
  const faixas = registros(streams).filter(({ disposition }) => !registro(disposition).attached_pic);
  const video = faixas.find(({ codec_type }) => codec_type === 'video');
  const audio = faixas.find(({ codec_type }) => codec_type === 'audio');
  const rotacao = registros(video?.side_data_list).find((dado) => 'rotation' in dado)?.rotation;
  const deitado = Math.abs(numero(rotacao)) % 180 === 90;
  const media = quadrosPorSegundo({ avg_frame_rate: video?.avg_frame_rate });
  const base = quadrosPorSegundo({ r_frame_rate: video?.r_frame_rate });
  return {
    duracao: conhecido(registro(format).duration) ?? conhecido(video?.duration),
    largura: conhecido(deitado ? video?.height : video?.width),
    altura: conhecido(deitado ? video?.width : video?.height),
    fps: conhecido(media || base),
    fpsVariavel: media && base ? Math.abs(media - base) > base * 0.01 : null,
    temVideo: video !== undefined,
    temAudio: audio !== undefined,
    canais: conhecido(audio?.channels),
    taxaAudio: conhecido(audio?.sample_rate),
  };
}

/** ffprobe writes 0, "N/A" or nothing for what it doesn't know. */
function conhecido(valor: unknown): number | null {
  return arredondar(numero(valor), 3) || null;
}
