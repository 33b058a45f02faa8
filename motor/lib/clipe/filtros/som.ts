// The sound of one clip: from its file to a stereo stream that stands at the clip's place on the
// timeline, in step with the picture to the millisecond after any change of speed.

import type { Clipe } from '../../../../comum/projeto/tipos.ts';
import { curto, decimais, finito, linha, tempo } from '../../programas/grafo.ts';
import { cadeia as tratamento } from '../audio-cadeia.ts';
import {
  avancoAtempo,
  cadeiaAtempo,
  type Fatia,
  fatiasDeAudio,
  passosAtempo,
  pontos,
  ativa as rampaAtiva,
  tempoDeFonte,
} from '../velocidade.ts';
import { campo } from './campo.ts';

export type ContextoDeAudio = {
  /** The label of what the clip uses of its file, from the first sample on. */
  rotuloFonte: string;
  info: { temAudio: boolean };
  /** Where the clip starts and how long it lasts on the timeline, in seconds. */
  offset: number;
  duracaoFinal: number;
  /** The output label. */
  rotulo: string;
};

export type CadeiaDeAudio = { parte: string; rotulo: string };

/** Two channels from the start: every delay below gives one value for each. */
const FORMATO = 'aformat=sample_fmts=fltp:sample_rates=48000:channel_layouts=stereo';
/**
 * After a cut the first packet may be shorter than a delay, which then emits silence without a
 * timestamp: the fade-in would take the whole clip for its start. Valid timestamps stay, gaps included.
 */
const PTS_DE_AMOSTRAS = "asetpts='if(isnan(PTS),0,PTS)'";
/** Seconds that a slice reads past its end, since atempo swallows the tail of every stream. */
const FOLGA = 0.1;
/** A length that no file has. */
const SEM_FIM = 1e9;
/** A cut without any fade clicks. */
const FADE_MINIMO = 0.02;

export function temSom(clipe: Clipe, { temAudio }: ContextoDeAudio['info']): boolean {
  return finito(clipe.volume ?? 1, 'volume') !== 0 && !clipe.mudo && temAudio;
}

/** The clip's graph lines and the label of its sound; null when it gives none. */
export function cadeiaAudio(clipe: Clipe, ctx: ContextoDeAudio): CadeiaDeAudio | null {
  if (!temSom(clipe, ctx.info)) return null;

  const volume = finito(clipe.volume ?? 1, 'volume');
  const { rotuloFonte: fonte, rotulo } = ctx;
  const comRampa = rampaAtiva(clipe.envelopeVelocidade);
  const velocidade = campo(clipe, 'velocidade') || 1;
  const entrada = [FORMATO, ...(clipe.reverso ? ['areverse'] : [])];
  const saida = [
    // Before volume and fades, or a compressor would lift the tail of a fade.
    ...tratamento(clipe.audio),
    ...(volume === 1 ? [] : [`volume=${curto(volume)}`]),
    ...fades(clipe, ctx.duracaoFinal),
    FORMATO,
    ...atraso(ctx.offset),
  ];
  const partes = comRampa
    ? [
        ...rampa(fatias(clipe.envelopeVelocidade, ctx.duracaoFinal), fonte, entrada, rotulo),
        linha([`${rotulo}r`], [FORMATO, ...saida], [rotulo]),
      ]
    : [linha([fonte], [...entrada, ...velocidadeConstante(velocidade), ...saida], [rotulo])];
  return { parte: partes.join(';'), rotulo };
}

/**
 * atempo delivers its sound early. Silence in front of it, stretched with the sound, puts everything
 * back where the picture has it.
 */
function velocidadeConstante(v: number): string[] {
  const passos = passosAtempo(v);
  return [
    ...compensar(avancoAtempo(v)),
    ...passos.map((passo, i) => `atempo=${decimais(passo, i < passos.length - 1 ? 1 : 4)}`),
  ];
}

/** What the clip uses of its file follows from its time on the timeline; not every file tells its length. */
function fatias(envelope: string, duracaoFinal: number): Fatia[] {
  return fatiasDeAudio(envelope, tempoDeFonte(pontos(envelope, SEM_FIM), duracaoFinal));
}

/** The ramp as slices of one speed each, from the label `fonte` to the label `<rotulo>r`. */
function rampa(
  fatias: readonly Fatia[],
  fonte: string,
  entrada: readonly string[],
  rotulo: string,
): string[] {
  const copias = fatias.map((_, k) => `${rotulo}s${k}`);
  const prontas = fatias.map((_, k) => `${rotulo}t${k}`);
  return [
    linha([fonte], [...entrada, `asplit=${fatias.length}`], copias),
    ...fatias.map((fatia, k) => linha([copias[k]!], tocar(fatia), [prontas[k]!])),
    linha(prontas, [`concat=n=${fatias.length}:v=0:a=1`], [`${rotulo}r`]),
  ];
}

/** One slice at its speed, read as much earlier as atempo runs ahead, and cut to its exact length. */
function tocar({ de, ate, v }: Fatia): string[] {
  const avanco = avancoAtempo(v);
  return [
    `atrim=start=${decimais(Math.max(0, de - avanco), 4)}:end=${decimais(ate + FOLGA, 4)}`,
    'asetpts=PTS-STARTPTS',
    ...compensar(avanco - de),
    cadeiaAtempo(v) || 'anull',
    'apad',
    // Where the file's sound ends before its picture, all is padding, which has no timestamps of its own.
    'asetpts=N/SR/TB',
    `atrim=end=${tempo((ate - de) / v)}`,
  ];
}

function fades(clipe: Clipe, duracao: number): string[] {
  const entra = Math.max(FADE_MINIMO, campo(clipe, 'fadeAudioEntrada'));
  const sai = Math.max(FADE_MINIMO, campo(clipe, 'fadeAudioSaida'));
  const inicio = decimais(Math.max(0, duracao - sai), 3);
  return [`afade=t=in:st=0:d=${curto(entra)}`, `afade=t=out:st=${inicio}:d=${curto(sai)}`];
}

function compensar(segundos: number): string[] {
  const silencio = atraso(segundos);
  return silencio.length ? [...silencio, PTS_DE_AMOSTRAS] : [];
}

/** Silence in front, in whole milliseconds for each of the two channels. */
function atraso(segundos: number): string[] {
  const ms = Math.round(segundos * 1000);
  return ms > 0 ? [`adelay=${ms}|${ms}`] : [];
}
