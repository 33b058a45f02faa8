/*
 * Sends two real requests to a local server and ties a start to each response through
 * `cancelarSeSaiu`. One client stays and the other leaves before its start is done; only the
 * second one's id may reach the canceller, while both starts still give their value.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { createServer, get } from 'node:http';
import type { AddressInfo } from 'node:net';
import { test } from 'node:test';
import { esperar } from '../../testes/esperar.ts';
import { cancelarSeSaiu } from './ate-sair.ts';

test('a start is cancelled only when its client has left before the answer', async (t) => {
  const servidor = createServer().listen(0, '127.0.0.1');
  // No request here is answered, so the connection of the client that stays would keep the server
  // open if it weren't cut.
  t.after(() => servidor.close().closeAllConnections());
  await esperar('the port', once(servidor, 'listening'));
  const cancelados: string[] = [];
  for (const id of ['fica', 'sai']) {
    const { port } = servidor.address() as AddressInfo;
    const cliente = get({ host: '127.0.0.1', port, agent: false }).on('error', () => {});
    const [, resposta] = await esperar('the request', once(servidor, 'request'));
    const inicio = async () => {
      // The listener is in place before `destroy` runs, so the close can't be missed, and the
      // start ends only after it.
      if (id === 'sai') await Promise.all([once(resposta, 'close'), cliente.destroy()]);
      return { id };
    };
    const atendido = cancelarSeSaiu(resposta, inicio(), async (aberto) => cancelados.push(aberto));
    assert.deepEqual(await esperar('the start', atendido), { id });
  }
  assert.deepEqual(cancelados, ['sai']);
});
