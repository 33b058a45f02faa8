// How the engine serves a row of `Rotas`. The families beside this file hold one handler under
// each row's name; the server puts them in one table, which decides gate and dispatch.

import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Bytes, CorpoDe, QueryDe, RespostaDe, RespostaErro, Rota } from '../../comum/api.ts';

/** Write `satisfies Familia` after a family: the table then still knows which routes it serves. */
export type Familia = { readonly [R in Rota]?: Atendente<R> };

export type Atendente<R extends Rota> = Acesso & {
  /** An error that it throws is logged and answered: with its `status` when it carries one, else with 500. */
  atender(pedido: Pedido<R>, resposta: ServerResponse): Retorno<RespostaDe<R>>;
};

export type Acesso = {
  /** Fetched by the page's image, video and font loaders, which can't send the page's mark. */
  midia?: true;
  /** The query's `f` must name a media file in a folder that the person opened. */
  arquivo?: true;
  /** Without it, a GET that is the only route of its path takes any method, HEAD among them. */
  soGet?: true;
};

export type Pedido<R extends Rota> = {
  req: IncomingMessage;
  /** A repeated name keeps its last value. */
  query: { get(nome: Chaves<QueryDe<R>>): string | undefined };
  /** Reads the body as a JSON record; an empty body is an empty record. */
  lerCorpo(): Promise<CorpoLido<R>>;
};

/** The row names the keys, but anyone may have sent the values: they are unknown until checked. */
export type CorpoLido<R extends Rota> = { readonly [Chave in Chaves<CorpoDe<R>>]?: unknown };

/** A refusal that belongs to the daily use of the page. Returned instead of thrown, it stays out of the log. */
export class Negativa {
  readonly status: number;
  readonly corpo: RespostaErro;

  constructor(status: number, corpo: RespostaErro) {
    this.status = status;
    this.corpo = corpo;
  }
}

/** What is returned goes out as JSON. A route that answers bytes writes them itself. */
type Retorno<Resposta> = [Resposta] extends [Bytes]
  ? Promise<void>
  : Resposta | Negativa | Promise<Resposta | Negativa>;

/** The keys of every member of a union. */
type Chaves<T> = T extends object ? keyof T & string : never;
