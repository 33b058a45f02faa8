// The length of a file whose header tells none: a browser writes its recordings as they come, and never goes back
// to fill it in.

import { numero } from '../../../../comum/numeros.ts';
import { type Pergunta, probe } from '../ff.ts';

/** Behind the end of any file, where ffprobe gives the last packets that it can seek to. */
const FIM: Pergunta = { campos: 'packet=pts_time,duration_time', intervalo: '99999%', como: 'valores' };

/** `inicio` is the timestamp of the file's start, in seconds. */
export async function duracaoPelosPacotes(arquivo: string, inicio: unknown): Promise<number> {
  const fins = (await probe(arquivo, FIM)).split('\n').map((linha) => {
    const [tempo, duracao] = linha.split(',');
    return numero(tempo) + numero(duracao);
  });
  const fim = fins.reduce((maior, um) => Math.max(maior, um), 0);
  return fim && fim - numero(inicio);
}
