// Turns the failure of a library into the refusal that a route answers.

import { Recusa } from './rota.ts';

/** For `catch`: the client gets the message as it is. */
export function recusarCom(status: number): (erro: unknown) => never {
  return (erro) => {
    throw new Recusa(status, erro instanceof Error ? erro.message : String(erro));
  };
}
