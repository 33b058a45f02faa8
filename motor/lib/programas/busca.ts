// How ffmpeg is told where to begin reading a file.
//
// Some FFmpegs, 7.1 among them, lose the start time of an MPEG or Ogg file when they seek in it and its
// earliest stream is not read: the cut then lands seconds or hours beside its place. They get the seek
// right when it is told as a timestamp of the file, which would mislead the others in the same way.

import { arredondar } from '../../../comum/numeros.ts';
import { respostasDeProgramas } from '../sistema/lembrar.ts';
import { novoLixo } from '../sistema/lixo.ts';
import { ficouMudo } from '../sistema/processo.ts';
import { exec, ficouSemResposta, rodar } from './ff.ts';
import { curto } from './grafo.ts';
import type { Relogio } from './sonda.ts';

/** Seconds: the start time of an MP3 is no more than its encoder's delay. */
const INICIO_DESPREZIVEL = 0.03;

/** ffmpeg's options for reading a piece of the file that follows: nothing before it is decoded. */
export function cortar({ de, ate }: { de: number; ate: number }, origem?: number): string[] {
  return [...buscar(de, origem), '-t', emSegundos(ate - de)];
}

/** With `origem`, the timestamp of the file's start, the place is told as a timestamp too. */
export function buscar(de: number, origem?: number): string[] {
  if (!de) return [];
  return origem === undefined
    ? ['-ss', emSegundos(de)]
    : ['-seek_timestamp', '1', '-ss', emSegundos(origem + de)];
}

const emSegundos = (segundos: number): string => curto(arredondar(segundos, 6));

const perguntar = respostasDeProgramas(false);

/** The file's `origem` for `buscar`; undefined where a plain seek lands in its place. */
export async function origemDe({ indexado, inicio }: Relogio): Promise<number | undefined> {
  if (indexado || inicio <= INICIO_DESPREZIVEL) return undefined;
  return (await perguntar('', perdeOInicio)) ? inicio : undefined;
}

/** Tries the present ffmpeg on a file of one second; undefined where it gave no answer. */
async function perdeOInicio(): Promise<boolean | undefined> {
  const lixo = novoLixo();
  const prazo = { timeout: 60_000, killSignal: 'SIGKILL' } as const;
  try {
    const arquivo = await lixo.temporario('qb-busca', '.ts');
    // The sound begins a little before the picture.
    const fontes = ['-filter_complex', 'color=s=16x16:d=1;sine=d=1', '-c:v', 'mpeg2video', '-c:a', 'mp2'];
    await exec(['-y', '-v', 'error', ...fontes, '-g', '1', arquivo], prazo);
    const primeiro = ['-map', '0:v', '-vf', 'showinfo', '-frames:v', '1', '-f', 'null', '-'];
    const fim = await rodar(['-ss', '0.6', '-i', arquivo, ...primeiro], prazo);
    return ficouMudo(fim) ? undefined : Number(/pts_time:(\S+)/.exec(fim.stderr)?.[1]) > 0.3;
  } catch (erro) {
    // A build without these encoders seeks in the usual way.
    return ficouSemResposta(erro) ? undefined : false;
  } finally {
    await lixo.esvaziar();
  }
}
