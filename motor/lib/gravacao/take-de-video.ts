// What the takes of screen, camera and phone share: their folder, their encoder, and the record of a finished
// one. Length, size and rate are read from the file, never from the clock.

import { basename, join } from 'node:path';
import { chave } from '../../../comum/a-traduzir.ts';
import type { MedidasDoVideo, TakeDeVideo, TakeDeVideoFalho, TakeDeVideoPronto } from '../../../comum/api.ts';
import { arredondar, numero } from '../../../comum/numeros.ts';
import { registro, registros } from '../../../comum/registro.ts';
import { AAC, encoderDe } from '../programas/codecs.ts';
import { probe, quadrosPorSegundo } from '../programas/ff.ts';
import { tamanhoDe } from '../sistema/existe.ts';
import { pastaRenders } from '../sistema/pastas.ts';

/** What is known about a take before its file is measured. */
export type Captura = Pick<TakeDeVideoPronto, 'id' | 'arquivo' | 'inicioNaLinha' | 'interrompida' | 'aviso'>;

/** H.264 in yuv420p needs both sides even. */
export const LADOS_PARES = 'scale=trunc(iw/2)*2:trunc(ih/2)*2';
export const SOM_DO_TAKE = [...AAC, '-b:a', '160k', '-ac', '2'];

export const pastaDosTakes = (): string => join(pastaRenders(), 'gravacoes');

/** A name's beginning in letters that every disk takes; may be empty. */
export function nomeSeguro(nome: string | undefined, letras: number): string {
  return (
    (nome ?? '')
      .replace(/\.[^.]*$/, '')
      .replace(/[^\w.-]+/g, '-')
      // A dot in front would hide the take from the person.
      .replace(/^[.-]+|-+$/g, '')
      .slice(0, letras)
  );
}

/** The present moment in UTC, as 2026-03-05-14-07-09. */
export const carimbo = (): string => new Date().toISOString().slice(0, 19).replace(/\D/g, '-');

/** Every build of ffmpeg has mpeg4. */
export async function encoderDosTakes(): Promise<string> {
  return (await encoderDe('h264')) ?? 'mpeg4';
}

export async function takeMedido(captura: Captura): Promise<TakeDeVideo> {
  const { arquivo } = captura;
  const take = {
    ...captura,
    ...(await medir(arquivo)),
    nome: basename(arquivo),
    tamanho: await tamanhoDe(arquivo),
  };
  if (take.duracao > 0) return { ...take, estado: 'pronto' };
  return {
    ...take,
    estado: 'falhou',
    aviso: chave('o arquivo gravado não tem duração legível — grave de novo'),
  };
}

export function takeFalho(id: string, aviso: string, arquivo: string | null = null): TakeDeVideoFalho {
  return { id, estado: 'falhou', arquivo, duracao: 0, aviso };
}

/** Generous: a take that can't be measured counts as failed, and the person is asked to record it again. */
const PRAZO = 120_000;

/** All zeros for a file that can't be read. */
export async function medir(arquivo: string): Promise<MedidasDoVideo> {
  const campos = 'stream=codec_type,width,height,r_frame_rate,duration:format=duration';
  const { streams, format } = await probe(arquivo, { campos, como: 'json' }, { timeout: PRAZO })
    .then((texto) => registro(JSON.parse(texto)))
    .catch(() => registro(null));
  const faixas = registros(streams);
  const imagem = registro(faixas.find((faixa) => faixa.codec_type === 'video'));
  return {
    duracao: arredondar(numero(registro(format).duration) || numero(imagem.duration), 3),
    largura: numero(imagem.width),
    altura: numero(imagem.height),
    fps: arredondar(quadrosPorSegundo(imagem), 2),
    temAudio: faixas.some((faixa) => faixa.codec_type === 'audio'),
  };
}
