// What the header of a file says about its times, and whether that is enough to cut it by.

import { numero } from '../../../../comum/numeros.ts';
import { quadrosPorSegundo } from '../ff.ts';

/** Of a file that may stand still, lack an index or break off: only its packets can tell. */
export type Relogio = {
  /** The timestamp of its start, in seconds. */
  inicio: number;
  /** Seconds that it claims for its longest stream. */
  total: number;
  /** A seek lands on a keyframe. */
  indexado: boolean;
  /** Its picture is the cover of a song. */
  capa: boolean;
  /** Seconds by which its picture begins late, in the formats whose picture ffmpeg counts from 0 when it reads no sound. */
  atrasoDaImagem?: number;
  /** The same of its sound, which counts from 0 when no picture is read. */
  atrasoDoSom?: number;
};

export type Tempos = {
  /** Seconds; only of a video whose sound outlasts its picture. */
  duracaoDoSom?: number;
  /** Absent where the header shows that the file is whole and its frames are evenly spaced. */
  relogio?: Relogio;
};

export type FaixaNoTempo = {
  codec_type?: string;
  start_time?: string;
  duration?: string;
  bit_rate?: string;
  nb_frames?: string;
  r_frame_rate?: string;
  disposition?: { attached_pic?: number };
};

export type Formato = { format_name?: string; start_time?: string; duration?: string; size?: string };

/** Seconds by which the two streams of an ordinary video end apart, at most. */
export const DESENCONTRO = 0.2;
/** Seconds that an encoder may add to the end of a sound. */
const SOBRA = 0.03;
/** At this rate the shortest piece of a clip still holds a frame. */
const TAXA_MINIMA = 20;

export function lerTempos(faixas: readonly FaixaNoTempo[], formato: Formato = {}): Tempos {
  const [video, audio] = ['video', 'audio'].map((tipo) => faixas.find((faixa) => faixa.codec_type === tipo));
  const [imagem, som] = [numero(video?.duration), numero(audio?.duration)];
  const nome = formato.format_name ?? '';
  const capa = Boolean(video?.disposition?.attached_pic);
  const regular = !video || (nome.includes('mp4') && !capa && uniforme(video) && som <= imagem + DESENCONTRO);
  const atrasoDe = (faixa?: FaixaNoTempo): number =>
    /^(?:mpeg|ogg)/.test(nome) && faixa?.start_time
      ? numero(faixa.start_time) - numero(formato.start_time)
      : 0;
  const [atrasoDaImagem, atrasoDoSom] = [atrasoDe(video), atrasoDe(audio)];
  const relogio = {
    inicio: numero(formato.start_time),
    total: numero(formato.duration),
    indexado: /mp4|matroska|avi/.test(nome),
    capa,
    ...(atrasoDaImagem > 0 && { atrasoDaImagem }),
    ...(atrasoDoSom > 0 && { atrasoDoSom }),
  };
  return {
    ...(imagem > 0 && som > imagem + SOBRA && { duracaoDoSom: som }),
    ...(!(regular && cabem([video, audio], numero(formato.size))) && { relogio }),
  };
}

/** Whether the stream has as many frames as its rate and its length call for. */
function uniforme({ duration, nb_frames, r_frame_rate }: FaixaNoTempo): boolean {
  const taxa = quadrosPorSegundo({ r_frame_rate });
  return taxa >= TAXA_MINIMA && Math.abs(numero(duration) * taxa - numero(nb_frames)) < 1.5;
}

/** Whether the file has the bytes that its streams claim; false where a stream claims none. */
function cabem(faixas: readonly (FaixaNoTempo | undefined)[], tamanho: number): boolean {
  const bytes = faixas.flatMap((faixa) =>
    faixa ? (numero(faixa.bit_rate) * numero(faixa.duration)) / 8 : [],
  );
  return bytes.every(Boolean) && bytes.reduce((soma, parte) => soma + parte, 0) <= tamanho;
}
