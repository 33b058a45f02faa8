// ffmpeg as the previews run it: what goes wrong is told on the card, in one line.

import { rodar } from '../../programas/ff.ts';

/** Gives ffmpeg's standard output. */
export async function exigirFfmpeg(args: readonly string[], input?: Uint8Array): Promise<Buffer> {
  const fim = await rodar(args, {
    encoding: 'buffer',
    timeout: 60_000,
    killSignal: 'SIGKILL',
    ...(input && { input }),
  });
  if (fim.status === 0 && !fim.error) return fim.stdout;
  const linhas = fim.stderr.trim().split('\n').slice(-3).join(' | ');
  throw new Error(`ffmpeg falhou: ${linhas || fim.error?.message || fim.signal}`);
}
