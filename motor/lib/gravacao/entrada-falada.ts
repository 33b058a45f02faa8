// What the person says to the program: a short take on a track of its own, kept only until it is transcribed.

import { rm } from 'node:fs/promises';
import type { GravacaoDeAudio } from '../../../comum/api.ts';
import * as gravacao from './audio.ts';
import { entradas } from './audio-io.ts';
import { MICROFONE_NEGADO } from './negado.ts';

export type EntradaFalada = {
  trilha: string;
  /** Seconds. A take that reaches the longest is deleted: nobody is holding the button any more. */
  minimo: number;
  maximo: number;
  curtoDemais: string;
  /** How the id of the input begins that is taken when none is the system's default. */
  reserva: string;
};

export const COMANDO: EntradaFalada = {
  trilha: '__comando-voz__',
  minimo: 0.3,
  maximo: 30,
  curtoDemais: 'não deu para ouvir — segure enquanto fala',
  reserva: 'simulado:fala',
};

export const DIRETOR: EntradaFalada = {
  trilha: '__diretor-voz__',
  minimo: 0.4,
  maximo: 60,
  curtoDemais: 'não deu para ouvir — segure o botão enquanto fala',
  reserva: '',
};

/** Without `entrada`, a microphone is chosen. */
export async function comecarAOuvir(tipo: EntradaFalada, entrada = ''): Promise<GravacaoDeAudio> {
  return gravacao.iniciar({
    trilha: tipo.trilha,
    entrada: entrada || (await escolherMicrofone(tipo)),
    canais: 1,
    ate: tipo.maximo,
    descartavel: true,
  });
}

/**
 * Gives the file, which the caller deletes. With `soltou` nobody spoke into it: the button was let go before the microphone
 * was open, however much that has heard since.
 */
export async function pararDeOuvir(tipo: EntradaFalada, id: string, soltou = false): Promise<string> {
  const atual = gravacao.daTrilha(tipo.trilha);
  // The id of a track's take must not get that take deleted, nor may two stops share one file.
  if (atual?.id !== id || atual.estado === 'parando') throw new Error(gravacao.JA_PAROU);
  const { arquivo, duracao, aviso } = await gravacao.parar(id);
  if (duracao >= tipo.minimo && !soltou) return arquivo;
  await rm(arquivo, { force: true });
  throw new Error(aviso === MICROFONE_NEGADO ? aviso : tipo.curtoDemais);
}

async function escolherMicrofone({ reserva }: EntradaFalada): Promise<string> {
  const microfones = (await entradas()).filter(({ somDoComputador }) => !somDoComputador);
  const escolhido =
    microfones.find(({ padrao }) => padrao) ??
    microfones.find(({ id }) => id.startsWith(reserva)) ??
    microfones[0];
  if (!escolhido) throw new Error('nenhum microfone encontrado — conecte um e tente de novo');
  return escolhido.id;
}
