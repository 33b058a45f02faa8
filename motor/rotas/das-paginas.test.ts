/*
 * Runs two takes against a mocked interval timer, one that a page keeps asking about and one that
 * nobody asks about, and watches which is ended.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { TakeDeVideo } from '../../comum/api.ts';
import { criarDasPaginas } from './das-paginas.ts';

const MINUTO = 60_000;

test('a take ends when no page has asked about it for three minutes, and can still be collected', async (t) => {
  t.mock.timers.enable({ apis: ['setInterval'] });
  const paradas: string[] = [];
  const paginas = criarDasPaginas(async (id): Promise<TakeDeVideo> => {
    paradas.push(id);
    return { id, estado: 'falhou', arquivo: null, duracao: 0, aviso: '' };
  });
  for (const id of ['vista', 'só']) paginas.seguir(id, { destroyed: false });
  for (const _ of [1, 2, 3]) {
    t.mock.timers.tick(MINUTO);
    // A hidden page may ask no more often.
    paginas.ouvir('vista');
  }
  // A minute is twelve looks, so `só` reached 36 on the third tick; this fourth one must not end
  // it again.
  t.mock.timers.tick(MINUTO);
  assert.deepEqual(paradas, ['só']);
  assert.equal((await paginas.parar('só')).id, 'só');
  assert.deepEqual([paradas, paginas.ids()], [['só'], ['vista']]);
});
