// How much of a file is really there. An MP4 that was cut short keeps a whole header, which still tells the
// full length; only its packets show the loss. They are read, not decoded.

import { arredondar, numero } from '../../../../comum/numeros.ts';
import { type Pergunta, probe } from '../../programas/ff.ts';
import type { Sonda } from './medir.ts';

type Faixa = { duracao: number | null; inicio: number };

/** Seconds by which the packets may end before the header says. */
const FOLGA = 0.1;

/** What the header tells, with the length that the packets have wherever they end early. */
export async function peloQueHa(arquivo: string, cabecalho: Sonda): Promise<Sonda> {
  // The length of an Ogg is read from its last page, so it never tells too much. Its packets would tell too
  // little: ffprobe lists none for the frames of a picture that stands still at the end.
  if ((await probe(arquivo, { campos: 'format=format_name', como: 'valores' })).trim() === 'ogg')
    return cabecalho;
  const { container, video, audio } = cabecalho;
  const [fimDoVideo, fimDoAudio] = await Promise.all([
    video && fimDosPacotes(arquivo, 'V:0'),
    audio && fimDosPacotes(arquivo, 'a:0'),
  ]);
  // Matroska and WebM tell a length only for the whole file.
  const soDoTodo = (video?.duracao ?? audio?.duracao ?? null) === null && (video ?? audio) !== null;
  const fimDoTodo = Math.max(fimDoVideo ?? 0, fimDoAudio ?? 0);
  return {
    container: soDoTodo ? oQueHa(container, fimDoTodo) : container,
    // Without a packet of moving picture, the stream is the cover art of a sound file.
    video: video && (fimDoVideo === null ? video : ateOFim(video, fimDoVideo)),
    audio: audio && ateOFim(audio, fimDoAudio ?? audio.inicio),
  };
}

/** Null for a stream without packets. */
async function fimDosPacotes(arquivo: string, faixas: string): Promise<number | null> {
  const pergunta: Pergunta = { campos: 'packet=pts_time,dts_time,duration_time', faixas, como: 'valores' };
  const pacotes = await probe(arquivo, pergunta, { timeout: 300_000 });
  let fim: number | null = null;
  // The last packet is not the last that is shown, and those of an AVI only tell when they are decoded.
  for (const [, pts, dts, duracao] of pacotes.matchAll(/^([^,\n]+),([^,\n]+),([^,\n]+)/gm))
    fim = Math.max(fim ?? 0, numero(pts, numero(dts)) + numero(duracao));
  return fim;
}

function ateOFim<F extends Faixa>(faixa: F, fim: number): F {
  return { ...faixa, duracao: oQueHa(faixa.duracao, fim - faixa.inicio) };
}

function oQueHa(declarada: number | null, lida: number): number | null {
  return declarada !== null && declarada - lida > FOLGA ? arredondar(lida, 6) : declarada;
}
