// The loudness of a file, measured the way the networks do.

import type { RespostaAudio } from '../../comum/api.ts';
import { arredondar } from '../../comum/numeros.ts';
import { rodar } from './ff.ts';

/** LUFS. */
const ALVOS = { youtube: -14, instagram: -14, tiktok: -13, spotify: -14 };

/** Fails only when ffmpeg can't be started. */
export async function medirSom(arquivo: string, signal?: AbortSignal): Promise<RespostaAudio> {
  // Without the picture, whose decoding takes most of the time.
  const args = ['-hide_banner', '-i', arquivo, '-vn', '-af', 'ebur128=peak=true', '-f', 'null', '-'];
  const fim = await rodar(args, { timeout: 90_000, killSignal: 'SIGKILL', ...(signal && { signal }) });
  if (fim.error && !fim.signal) throw fim.error;
  return julgar(lerResumo(fim.stderr));
}

type Medicao = Pick<RespostaAudio, 'lufs' | 'faixa' | 'picoReal' | 'limiar'>;

/** The meter reports while it listens, from -70 LUFS on: only its last word counts. */
export function lerResumo(texto: string): Medicao {
  const inicio = texto.lastIndexOf('Summary:');
  const resumo = inicio < 0 ? '' : texto.slice(inicio);
  const medida = (nome: string, unidade: string): number | null => {
    const valor = new RegExp(`\\b${nome}:\\s*(-?\\d+(?:\\.\\d+)?)\\s*${unidade}`).exec(resumo)?.[1];
    return valor === undefined ? null : Number(valor);
  };
  return {
    lufs: medida('I', 'LUFS'),
    faixa: medida('LRA', 'LU'),
    picoReal: medida('Peak', 'dBFS'),
    // The first of two: the other belongs to the range.
    limiar: medida('Threshold', 'LUFS'),
  };
}

export function julgar(medicao: Medicao): RespostaAudio {
  const { lufs, picoReal } = medicao;
  const resposta: RespostaAudio = { ...medicao, alvos: ALVOS };
  if (lufs !== null) {
    resposta.ajuste = arredondar(ALVOS.youtube - lufs, 1);
    resposta.veredito = veredito(resposta.ajuste);
  }
  if (picoReal !== null && picoReal > -1)
    resposta.aviso = `pico em ${picoReal} dBFS: acima de −1 a conversão para AAC distorce`;
  return resposta;
}

function veredito(ajuste: number): string {
  if (Math.abs(ajuste) < 1) return 'no ponto';
  return ajuste > 0
    ? `${ajuste} dB baixo demais — o vídeo vai soar tímido no feed`
    : `${-ajuste} dB alto demais — a plataforma vai abaixar`;
}
