// Runs the upscaler over a folder of images.

import { mkdir, readdir } from 'node:fs/promises';
import { erroDeFilho, MAQUINA, type Maquina } from '../../sistema/plataforma.ts';
import { exigirPrograma, type OpcoesDePrograma } from '../../sistema/processo.ts';
import { binario, escalaDe, exigirModelo, nomeDoModelo, pastaModelos } from './modelos.ts';
import { naVez } from './trava.ts';

export type OpcoesDeAmpliar = {
  /** Instead of the model's own. */
  escala?: number;
  /** Gets a line when another upscale has to end first. */
  aviso?: ((linha: string) => void) | undefined;
  signal?: AbortSignal | undefined;
  /** Of the program's run, such as a time-out: waiting for its turn doesn't count. */
  spawn?: OpcoesDePrograma;
};

/** Enlarges every image of `entrada` into `saida`, under the same name; tells how many stand there then. */
export async function ampliar(
  entrada: string,
  saida: string,
  modelo: string,
  { escala = escalaDe(modelo), aviso, signal, spawn }: OpcoesDeAmpliar = {},
  maquina: Maquina = MAQUINA,
): Promise<number> {
  exigirModelo(modelo, maquina);
  await mkdir(saida, { recursive: true });
  const args = [
    ...['-i', entrada, '-o', saida, '-n', nomeDoModelo(modelo), '-s', String(escala)],
    ...['-f', 'png', '-m', pastaModelos(maquina)],
  ];
  // The program writes a line for every tile of every image.
  const execucao = { maxBuffer: 512 * 1024 * 1024, ...(signal && { signal }), ...spawn };
  await naVez(() => exigirPrograma(binario(maquina), args, execucao), { aviso, signal }).catch((erro) => {
    throw erroDeFilho(erro, 'realesrgan');
  });
  return (await readdir(saida)).filter((nome) => nome.endsWith('.png')).length;
}
