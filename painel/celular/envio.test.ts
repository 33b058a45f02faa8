/*
 * The tests run `criarEnvio` against a scripted server and check what it does when slices are
 * refused, lost or piled up. `enviar` passes in a fake request and a fake pause that write to one
 * list, so a single array shows requests, waits and notices in the order they happened. The last
 * test replaces the request with one that never ends.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { criarEnvio, type Entrega } from './envio.ts';

/** Sends three slices, the second of them empty, to a server that first answers like this. */
async function enviar(...respostas: Entrega[]) {
  const fatos: (string | number)[] = [];
  const envio = criarEnvio(
    async (rota) => {
      fatos.push(rota);
      return respostas.shift() ?? 'aceita';
    },
    { aoDesistir: () => fatos.push('desistiu'), aoEncher: () => fatos.push('encheu') },
    async (ms) => void fatos.push(ms),
  );
  for (const conteudo of ['a', '', 'b']) envio.enviar(new Blob([conteudo]));
  return { inteiro: await envio.terminar(), fatos };
}

test('a slice is sent again until it is taken, and no later one overtakes it', async () => {
  // The waits are 600 × 1 and 600 × 2. The empty slice takes no number, so "b" is 1 and the total
  // is 2.
  const fatos = ['chunk?n=0', 600, 'chunk?n=0', 1200, 'chunk?n=0', 'chunk?n=1', 'fim?total=2'];
  assert.deepEqual(await enviar('recusada', 'perdida'), { inteiro: true, fatos });
});

test('the eighth refusal stops all later slices and the end notice, and a lost network none', async () => {
  const oito = Array<Entrega>(8).fill('recusada');
  // Seven refusals stay one short of the limit, and the hundred losses don't count towards it.
  assert.equal((await enviar(...oito.slice(1), ...Array<Entrega>(100).fill('perdida'))).inteiro, true);
  const { inteiro, fatos } = await enviar(...oito);
  assert.deepEqual([inteiro, fatos.slice(-3)], [false, [4200, 'chunk?n=0', 'desistiu']]);
});

test('a phone that has been without a network for long stops while it still holds what it has', () => {
  const fatos: string[] = [];
  // As no request ever settles, no slice is let go and the stored bytes only grow.
  const envio = criarEnvio(() => new Promise(() => {}), {
    aoDesistir: () => fatos.push('desistiu'),
    aoEncher: () => fatos.push('encheu'),
  });
  // The size is faked, so 300 slices pass the 268,435,456 byte limit (at the 269th) without using
  // that memory.
  const segundo = Object.defineProperty(new Blob(['x']), 'size', { value: 1_000_000 });
  for (let n = 0; n < 300; n++) envio.enviar(segundo);
  assert.deepEqual(fatos, ['encheu']);
});
