// Runs ffmpeg for the text filter. What its expressions print stands in the log, on standard error.

import { bin } from '../../sistema/plataforma.ts';
import { rodarPrograma } from '../../sistema/processo.ts';
import { pastaDosTextos } from './escrita.ts';

export async function rodarFFmpeg(args: readonly string[]): Promise<{ status: number | null; log: string }> {
  const limites = { timeout: 60_000, maxBuffer: 32 * 1024 * 1024 };
  const fim = await rodarPrograma(bin('ffmpeg'), args, { cwd: await pastaDosTextos(), ...limites });
  if (fim.error) throw fim.error;
  return { status: fim.status, log: fim.stdout + fim.stderr };
}
