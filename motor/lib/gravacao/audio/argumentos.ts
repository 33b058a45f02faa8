// What ffmpeg is told for a take and for a listen.

import type { ParametrosDeGravacao } from '../../../../comum/api.ts';
import { MEDIDOR } from '../../analise/medidor.ts';

const BITS = { 16: 'pcm_s16le', 24: 'pcm_s24le', 32: 'pcm_f32le' } as const;

const INICIO = ['-hide_banner', '-loglevel', 'info'];

/** Time is counted in samples: avfoundation's own timestamps make a take of 3 s declare over 10. */
const CONTADO = 'asetpts=N/SR/TB';

/** From the end of the buffer before, whose length is in `ld(1)`, to the start of this one. */
const FURO = 'PTS-PREV_INPTS-ld(1)';
/** The clock of the samples, with the holes so far, which are in `ld(0)`. */
const POSICAO = 'N/SR/TB+ld(0)';
/**
 * avfoundation keeps one buffer of sound, and loses it when the next arrives before ffmpeg has read it. Only the
 * timestamps tell, so a jump of more than half a buffer moves the samples on, and silence fills the hole. Smaller
 * ones are the card's own clock. A timestamp that runs ahead of the real time is wrong, and is not followed.
 */
const SEM_FUROS = [
  `asetpts='st(0,ld(0)+if(gt(${FURO},ld(1)/2)*lt((${POSICAO}+${FURO})*TB,(RTCTIME-RTCSTART)/1e6+1),${FURO}));` +
    `st(1,S/SR/TB);${POSICAO}'`,
  'aresample=async=1:min_hard_comp=0.001',
] as const;

/** There is no `-t`: a take with a set length is stopped like any other, by the progress that it reports. */
export function argumentosDoTake(op: ParametrosDeGravacao, arquivo: string): string[] {
  // Unless it is asked, DirectShow opens the smallest format that the card announces.
  const formato = ['-sample_rate', `${op.taxa}`, '-channels', `${op.canaisDisponiveis}`];
  return [
    ...INICIO,
    ...entrada(op, formato),
    // The meter's branch is no output: FFmpeg 7 reports the progress of the slowest one, and the meter's steps
    // of 100 ms would go into the latency.
    ...['-filter_complex', `[0:a]${cadeia(op)},asplit=2[gravar][medir];[medir]${MEDIDOR},anullsink`],
    // Without the flush, an ffmpeg that has to be killed takes the last second or two with it.
    ...['-map', '[gravar]', '-c:a', BITS[op.bits], '-ar', `${op.taxa}`, '-flush_packets', '1', '-y', arquivo],
    ...['-progress', 'pipe:1', '-nostats', '-stats_period', '0.05'],
  ];
}

export function argumentosDaEscuta(op: ParametrosDeGravacao): string[] {
  return [...INICIO, ...entrada(op, []), '-af', `${cadeia(op)},${MEDIDOR}`, '-f', 'null', '-'];
}

function entrada({ abrir, taxa, canaisDisponiveis }: ParametrosDeGravacao, noDshow: string[]): string[] {
  // avfoundation has no buffer option, and ffmpeg refuses the whole command for one.
  if (abrir.formato === 'avfoundation') return ['-f', 'avfoundation', '-i', abrir.entrada];
  if (abrir.formato === 'dshow')
    return ['-f', 'dshow', '-audio_buffer_size', '50', ...noDshow, '-i', abrir.entrada];
  return [
    // ffmpeg would listen to a pipe for over a second before it writes anything.
    ...['-probesize', '32', '-analyzeduration', '0'],
    ...['-f', 'f32le', '-ar', `${taxa}`, '-ac', `${canaisDisponiveis}`],
    ...['-i', (abrir.formato === 'simulado' && abrir.fifo) || 'pipe:0'],
  ];
}

function cadeia({ abrir, canais, canal, canaisDisponiveis }: ParametrosDeGravacao): string {
  const [relogio, ...depois] = abrir.formato === 'avfoundation' ? SEM_FUROS : [CONTADO];
  return [relogio, cadeiaDeCanais(canais, canal, canaisDisponiveis), ...depois].join(',');
}

/** Always spelled out, never left to ffmpeg's own conversion. `canal` counts from 1, as on the card. */
export function cadeiaDeCanais(canais: number, canal: number | null, canaisDisponiveis: number): string {
  const unico = `c${canal === null ? 0 : Math.max(0, Math.trunc(canal) - 1)}`;
  const osDois = canal === null && canaisDisponiveis > 1;
  if (canais === 2) return osDois ? 'pan=stereo|c0=c0|c1=c1' : `pan=stereo|c0=${unico}|c1=${unico}`;
  return osDois ? 'pan=mono|c0=0.5*c0+0.5*c1' : `pan=mono|c0=${unico}`;
}
