// The loudness of a file, measured the way the networks do.

import { resolve } from 'node:path';
import type { RespostaAudio } from '../../../comum/api.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { VOLUME_DA_REDE, VOLUME_DO_DESTINO } from '../../../comum/volume-da-rede.ts';
import { rodar } from '../programas/ff.ts';

const { youtube, instagram, tiktok } = VOLUME_DO_DESTINO;
/** LUFS. */
const ALVOS = { youtube, instagram, tiktok, spotify: VOLUME_DA_REDE };

export const MEDIDOR = 'ebur128=peak=true';

/** LUFS, LU, dBFS and LUFS; minus infinity is the peak of silence, null a line that isn't there. */
export type ResumoEbur = Record<'integrado' | 'lra' | 'picoReal' | 'limiar', number | null>;

type Medicao = Pick<RespostaAudio, 'lufs' | 'faixa' | 'picoReal' | 'limiar'>;

/** Fails only when ffmpeg can't be started. */
export async function medirSom(arquivo: string, signal?: AbortSignal): Promise<RespostaAudio> {
  const args = ['-hide_banner', ...ouvirCom(MEDIDOR, arquivo)];
  const fim = await rodar(args, { timeout: 90_000, killSignal: 'SIGKILL', ...(signal && { signal }) });
  if (fim.error && !fim.signal) throw fim.error;
  return julgar(lerResumo(fim.stderr));
}

/** The arguments that play a file to a measuring filter: without the picture, whose decoding takes longest. */
export function ouvirCom(filtro: string, arquivo: string): string[] {
  return ['-i', resolve(arquivo), '-vn', '-af', filtro, '-f', 'null', '-'];
}

export function lerResumo(texto: string): Medicao {
  const resumo = lerSummaryEbur(texto);
  const medida = (nome: keyof ResumoEbur) => (resumo && Number.isFinite(resumo[nome]) ? resumo[nome] : null);
  return {
    lufs: medida('integrado'),
    faixa: medida('lra'),
    picoReal: medida('picoReal'),
    limiar: medida('limiar'),
  };
}

/** The meter reports while it listens, from -70 LUFS on: only its last word counts. */
export function lerSummaryEbur(texto: string): ResumoEbur | null {
  const inicio = texto.lastIndexOf('Summary:');
  if (inicio < 0) return null;
  const resumo = texto.slice(inicio);
  return {
    integrado: lerNivel(resumo, 'I', 'LUFS'),
    lra: lerNivel(resumo, 'LRA', 'LU'),
    picoReal: lerNivel(resumo, 'Peak', 'dBFS'),
    // The first of two: the other belongs to the range.
    limiar: lerNivel(resumo, 'Threshold', 'LUFS'),
  };
}

/** The first level of this name in a filter's report; null for none, and for the "nan" of no samples. */
export function lerNivel(texto: string, nome: string, unidade = ''): number | null {
  const valor = new RegExp(`\\b${nome}:\\s*(-inf|-?\\d+(?:\\.\\d+)?)\\s*${unidade}`).exec(texto)?.[1];
  return valor === undefined ? null : Number(valor.replace('inf', 'Infinity'));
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
