// Has one of ffmpeg's measuring filters listen to a whole file, and reads what such a run reports.

import { basename } from 'node:path';
import { rodar } from '../programas/ff.ts';
import { type LeituraDeSom, lerNoRelogio } from '../programas/som.ts';
import type { Fim, OpcoesDePrograma } from '../sistema/processo.ts';

/** The level, in dB or LUFS, that stands for no sound at all. */
export const SILENCIO = -120;

/** Throws unless ffmpeg heard the file to its end: half a report would read like that of a shorter file. */
export async function ouvirInteiro(
  { filtros = [], ...leitura }: Omit<LeituraDeSom, 'saida'>,
  arquivo: string,
  opcoes?: OpcoesDePrograma,
): Promise<Fim> {
  // Handing small frames from thread to thread costs more than measuring them. So the filters get one
  // thread, and the sound leaves them in large frames.
  const escuta = await lerNoRelogio(arquivo, {
    ...leitura,
    filtros: [...filtros, 'asetnsamples=n=48000:p=0'],
    saida: ['-f', 'null', '-'],
  });
  const comum = ['-hide_banner', '-nostats', '-v', 'info', '-filter_threads', '1'];
  const fim = await rodar([...comum, ...escuta], opcoes);
  if (fim.error) throw fim.error;
  if (fim.status === 0) return fim;
  throw new Error(
    `não consegui ouvir "${basename(arquivo)}" até o fim — abra-o num player para conferir; ` +
      'se não tocar, exporte-o de novo.',
  );
}

/** A level as a filter prints it. Silence comes as "-inf", as "nan" or as a number far below any sound. */
export function nivelDe(escrito: string): number {
  const nivel = Number(escrito);
  return Number.isNaN(nivel) ? SILENCIO : Math.max(SILENCIO, nivel);
}

/** Seconds of the file that ffmpeg opened; null when the report doesn't tell them. */
export function duracaoDe(relatorio: string): number | null {
  const [, horas, minutos, segundos] = /^ {2}Duration: (\d+):(\d+):([\d.]+)/m.exec(relatorio) ?? [];
  return segundos ? Number(horas) * 3600 + Number(minutos) * 60 + Number(segundos) : null;
}
