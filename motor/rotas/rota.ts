// What a route of the engine is. The families beside this file are lists of such rows; the server puts
// them in one table, which decides gate and dispatch.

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
  /** Absent takes any method. To the others the path doesn't exist. */
  metodo?: 'GET' | 'POST';
  /** Fetched by the page's image, video and font loaders, which can't send the page's mark. */
  midia?: true;
  /** The query's `f` must name a media file in a folder that the person opened. */
  arquivo?: true;
  /** An error that it throws is answered: with its `status` when it carries one, else with 500. */
  atender(pedido: Pedido, resposta: ServerResponse): Promise<void> | void;
};
