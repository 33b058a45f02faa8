// What a running capture tells about itself: the meter's readings, how much it has recorded, its complaints.

import type { EscutaDeAudio, GravacaoDeAudio } from '../../../../comum/api.ts';
import { PICO_ESTOURADO, SILENCIO } from '../diagnostico.ts';

/** What a take and a listen have in common. */
export type Leituras = Omit<EscutaDeAudio, 'id' | 'entrada' | 'estado'>;

const LINHAS_DO_LOG = 4;
const JANELA_DA_LATENCIA = 1000;

const NIVEL = String.raw`(-inf|-?[\d.]+)`;
const LINHA_DO_MEDIDOR = new RegExp(String.raw`\bM:\s*${NIVEL}.*FTPK:\s*${NIVEL}(?:\s+${NIVEL})?`);

export function semLeituras(aviso: string): Leituras {
  const nivel = { lufs: SILENCIO, picoE: SILENCIO, picoD: SILENCIO, quando: 0 };
  return { latenciaMs: null, gravadoS: 0, estourou: 0, nivel, aviso, log: [] };
}

/** A line of ffmpeg's standard error. */
export function lerRelato(leituras: Leituras, linha: string): void {
  const [, lufs, esquerdo, direito = esquerdo] = LINHA_DO_MEDIDOR.exec(linha) ?? [];
  if (lufs === undefined) {
    if (/[Ee]rror|não|Invalid|Unknown|No space left|^spawn /.test(linha)) anotar(leituras, linha.trim());
    return;
  }
  const [picoE, picoD] = [decibeis(esquerdo), decibeis(direito)];
  leituras.nivel = { lufs: decibeis(lufs), picoE, picoD, quando: Date.now() };
  if (Math.max(picoE, picoD) >= PICO_ESTOURADO) leituras.estourou++;
}

function decibeis(texto: string | undefined): number {
  return texto === '-inf' ? SILENCIO : Number(texto);
}

export function anotar(leituras: Leituras, linha: string): void {
  leituras.log = [...leituras.log, linha].slice(-LINHAS_DO_LOG);
}

/**
 * Reads the lines of `-progress`. The time since the request, less the sound recorded so far, is the latency
 * plus however late that line came: so the smallest of the first second is the nearest to the truth.
 */
export function leitorDeProgresso(
  gravacao: Pick<GravacaoDeAudio, 'disparo' | 'latenciaMs' | 'gravadoS'>,
): (linha: string, agora?: number) => void {
  let primeira: number | undefined;
  return (linha, agora = Date.now()) => {
    const micros = Number(/^out_time_us=(\d+)$/.exec(linha.trim())?.[1]);
    if (!(micros > 0)) return;
    gravacao.gravadoS = micros / 1e6;
    primeira ??= agora;
    if (agora - primeira > JANELA_DA_LATENCIA) return;
    const latencia = Math.max(0, Math.round(agora - gravacao.disparo - micros / 1000));
    gravacao.latenciaMs = Math.min(latencia, gravacao.latenciaMs ?? latencia);
  };
}
