// Some FFmpegs, 7.1 among them, lose the start time of an MPEG or Ogg file when they seek in it and its
// earliest stream is not read: the cut then lands seconds or hours beside its place. They get the seek
// right when it is told as a timestamp of the file, which would mislead the others in the same way.

import { novoLixo } from '../sistema/lixo.ts';
import { exec, rodar } from './ff.ts';

let resposta: Promise<boolean> | undefined;

/** Whether the present ffmpeg is one of them. It is tried once, on a file of one second. */
export function buscaPorCarimbo(): Promise<boolean> {
  resposta ??= provar();
  return resposta;
}

async function provar(): Promise<boolean> {
  const lixo = novoLixo();
  const prazo = { timeout: 60_000, killSignal: 'SIGKILL' } as const;
  try {
    const arquivo = await lixo.temporario('qb-busca', '.ts');
    // The sound begins a little before the picture.
    const fontes = ['-filter_complex', 'color=s=16x16:d=1;sine=d=1', '-c:v', 'mpeg2video', '-c:a', 'mp2'];
    await exec(['-y', '-v', 'error', ...fontes, '-g', '1', arquivo], prazo);
    const primeiro = ['-map', '0:v', '-vf', 'showinfo', '-frames:v', '1', '-f', 'null', '-'];
    const { stderr } = await rodar(['-ss', '0.6', '-i', arquivo, ...primeiro], prazo);
    return Number(/pts_time:(\S+)/.exec(stderr)?.[1]) > 0.3;
  } catch {
    // A build without these encoders seeks in the usual way.
    return false;
  } finally {
    await lixo.esvaziar();
  }
}
