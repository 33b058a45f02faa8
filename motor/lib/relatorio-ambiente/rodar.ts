// Runs a program for the report: under a time limit, and with its output anonymous from the start.

import { rodarPrograma } from '../sistema/processo.ts';
import { anonimizar } from './anonimo.ts';

export type Execucao = {
  /** Null when it never started or was killed. */
  status: number | null;
  /** Why it didn't start or end by itself; empty when it did. */
  erro: string;
  /** Standard output, then standard error. */
  saida: string;
  ms: number;
};

export async function rodar(programa: string, args: readonly string[], timeout = 20_000): Promise<Execucao> {
  const inicio = Date.now();
  const { status, error, stdout, stderr } = await rodarPrograma(programa, args, {
    timeout,
    killSignal: 'SIGKILL',
    maxBuffer: 16 * 1024 * 1024,
  });
  return {
    status,
    erro: anonimizar(error?.message),
    saida: anonimizar(stdout + stderr),
    ms: Date.now() - inicio,
  };
}

/** Trimmed, without the blank ones. */
export function linhasDe({ saida }: Execucao): string[] {
  return saida
    .split('\n')
    .map((linha) => linha.trim())
    .filter(Boolean);
}
