// What a route of the engine is. The families beside this file are lists of such rows; the server puts
// them in one table, which decides order, gate and dispatch.

import type { IncomingMessage, ServerResponse } from 'node:http';

export type Pedido = {
  req: IncomingMessage;
  /** As it came: percent escapes stay, dot segments are resolved. */
  caminho: string;
  /** A repeated name keeps its last value. */
  query: ReadonlyMap<string, string>;
};

export type Rota = {
  caminho: string;
  /** Absent takes any method. */
  metodo?: 'GET' | 'POST';
  /** The query's `f` must name a file that the person's folders hold, before the route runs. */
  arquivo?: true;
  /** A thrown error that carries a `status` is answered with it, any other one with 500. */
  atender(pedido: Pedido, resposta: ServerResponse): Promise<void> | void;
};

/** A refusal that the client brought about: its message is the whole answer. */
export class Recusa extends Error {
  readonly status: number;

  constructor(status: number, mensagem: string) {
    super(mensagem);
    this.status = status;
  }
}
