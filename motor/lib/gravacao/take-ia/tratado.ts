// The file that a treatment writes: beside the take, never over it, and in the take's own resolution.

import { join, parse, resolve } from 'node:path';
import { numero } from '../../../../comum/numeros.ts';
import { exigirAudio } from '../../programas/cabecalho.ts';
import { exec, probeSpawn } from '../../programas/ff.ts';
import { PREENCHER_SOM } from '../../programas/som.ts';
import { porInteiro } from '../../sistema/uma-vez.ts';

/** Of a take's first audio stream; empty and 0 where ffprobe can't tell. */
export type Formato = { codec: string; taxa: number };

const ACEITAM_PCM = new Set(['.wav', '.w64', '.caf', '.mov', '.mkv', '.mka', '.avi']);
/** These hold big-endian samples, so they serve only for the codec that they came with. */
const ACEITAM_O_PROPRIO_PCM = new Set(['.aif', '.aiff']);
const PCM_PADRAO = 'pcm_s24le';

/** Refuses a file without the sound that is needed for `paraQue`. */
export async function formatoDe(take: string, paraQue: string): Promise<Formato> {
  const { stdout } = await probeSpawn(
    take,
    { campos: 'stream=codec_name,sample_rate', faixas: 'a:0', como: 'valores' },
    { timeout: 10_000 },
  );
  const [codec = '', taxa] = stdout.trim().split(/[,\s]/);
  if (!codec) await exigirAudio(take, paraQue);
  return { codec, taxa: numero(taxa) };
}

/** Writes the take's sound through the filters `cadeia`, whole or not at all, and gives the new file. */
export function gravarTratado(
  take: string,
  sufixo: string,
  formato: Formato,
  cadeia: string,
  ...mais: readonly string[]
): Promise<string> {
  const { arquivo, codec } = destinoDe(take, sufixo, formato.codec);
  return porInteiro(arquivo, (parcial) =>
    exec(
      [
        // A WAV has no times: of a sound that begins after its picture, it would lose the delay.
        ...['-hide_banner', '-loglevel', 'error', '-i', resolve(take), '-af', `${PREENCHER_SOM},${cadeia}`],
        ...[...mais, '-c:a', codec, '-c:v', 'copy', '-y', resolve(parcial)],
      ],
      { timeout: 600_000 },
    ),
  );
}

/** The treated sound is always PCM: a take whose container can't hold that becomes a WAV. */
export function destinoDe(take: string, sufixo: string, codec: string): { arquivo: string; codec: string } {
  const { dir, name, ext } = parse(take);
  const ehPcm = codec.startsWith('pcm_');
  const tipo = ext.toLowerCase();
  if (ACEITAM_PCM.has(tipo) || (ehPcm && ACEITAM_O_PROPRIO_PCM.has(tipo)))
    return { arquivo: join(dir, name + sufixo + ext), codec: ehPcm ? codec : PCM_PADRAO };
  const amostra = /^pcm_([sf]\d\d)[lb]e$/.exec(codec)?.[1];
  return { arquivo: join(dir, `${name}${sufixo}.wav`), codec: amostra ? `pcm_${amostra}le` : PCM_PADRAO };
}
