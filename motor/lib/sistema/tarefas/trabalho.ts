// What engine and worker agree on: kinds of work, and the messages about one job.

import type { ConexaoExterna } from '../../../../comum/api.ts';

/** The longest reason that a worker gives for a failure. */
export const LETRAS_DO_MOTIVO = 600;

/** One kind of work. What it gives is what its task shows once it is ready; both travel as JSON. */
export type Trabalho = (args: never, avisos: Avisos) => object | Promise<object>;

export type Avisos = {
  log(linha: string): void;
  /** For work that can count: percent. */
  progresso(porcento: number): void;
};

export type Trabalhos = { readonly [tipo: string]: Trabalho };

/** The one request that a worker serves. */
export type PedidoDeTrabalho = { tipo: string; args: object };

export type MensagemDoTrabalho<Resultado = object> =
  | { log: string }
  | { progresso: number }
  | { rede: ConexaoExterna[] }
  | { erro: string }
  | { fim: true; resultado: Resultado };
