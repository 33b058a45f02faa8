// Asks the running engine for JSON, and follows the tasks that it starts.

import assert from 'node:assert/strict';
import { type Registro, registro } from '../comum/registro.ts';
import { esperar, PRAZO_LONGO } from './esperar.ts';
import type { Motor } from './motor.ts';

/** Takes a function, since a test file starts its engine only in `before`. */
export function perguntarA(motor: () => Motor) {
  /** The status and the answer. `corpo` makes it a POST. */
  async function pedir(caminho: string, corpo?: unknown): Promise<[number, Registro]> {
    const resposta = await motor().pedir(caminho, corpo);
    return [resposta.status, registro(await resposta.json())];
  }

  /** The task as it ends. */
  async function acabar(caminho: string, corpo: object): Promise<Registro> {
    const [status, { id }] = await pedir(caminho, corpo);
    assert.equal(status, 200);
    const acabada = async () => {
      const [, tarefa] = await pedir(`/api/tarefa?id=${id}`);
      return tarefa.estado !== 'rodando' && { id, ...tarefa };
    };
    return esperar(`the task of ${caminho} to end`, acabada, PRAZO_LONGO);
  }

  return { pedir, acabar };
}
