import assert from 'node:assert/strict';
import { test } from 'node:test';
import { criarEnvio } from './envio.ts';

/** Sends three slices, the second of them empty, to a server that refuses the first `recusas` requests. */
async function enviar(recusas: number) {
  const fatos: (string | number)[] = [];
  const envio = criarEnvio(
    async (rota) => fatos.push(rota) > 0 && recusas-- <= 0,
    () => fatos.push('caiu'),
    async (ms) => void fatos.push(ms),
  );
  for (const conteudo of ['a', '', 'b']) envio.enviar(new Blob([conteudo]));
  return { inteiro: await envio.terminar(), fatos };
}

test('a slice is sent again until it is taken, and no later one overtakes it', async () => {
  const fatos = ['chunk?n=0', 600, 'chunk?n=0', 1200, 'chunk?n=0', 'chunk?n=1', 'fim?total=2'];
  assert.deepEqual(await enviar(2), { inteiro: true, fatos });
});

test('the eighth failure stops all later slices and the end notice', async () => {
  assert.equal((await enviar(7)).inteiro, true);
  const { inteiro, fatos } = await enviar(8);
  assert.deepEqual([inteiro, fatos.slice(-3)], [false, [4200, 'chunk?n=0', 'caiu']]);
});
