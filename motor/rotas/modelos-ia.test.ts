/*
 * Leads one model through its whole life, from partly there to paused, ready and deleted, and then
 * tries what must be refused. The models come from a server that the test publishes, which also
 * notes each request, so resuming can be proved by the byte it began at. The motor gets its
 * settings from that server and must start after it.
 */
import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { after, before, test } from 'node:test';
import { registros } from '../../comum/registro.ts';
import { esperar } from '../../testes/esperar.ts';
import { parteDoModelo, publicarModelo } from '../../testes/modelos.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { perguntarA } from '../../testes/perguntar.ts';
import { destinoDe, parcialDe } from '../lib/modelos.ts';

let motor: Motor;
let publicado: Awaited<ReturnType<typeof publicarModelo>>;
before(async () => {
  publicado = await publicarModelo();
  motor = await subirMotor(publicado.env);
});
after(async () => {
  publicado.fechar();
  await motor.parar();
});

const { pedir } = perguntarA(() => motor);

/**
 * The fields come in a fixed order, and those the model lacks are undefined. An `id` that isn't
 * listed makes this throw.
 */
async function linha(id: string): Promise<unknown[]> {
  const [, { itens }] = await pedir('/api/modelos-ia');
  const { estado, mb, progresso, removivel } = registros(itens).find((item) => item.id === id)!;
  return [estado, mb, progresso, removivel];
}

test('a model comes once, stops when told to, goes on from there, and can be deleted', async () => {
  const maxima = { id: 'legenda-maxima' };
  const nosso = (acao: string) => pedir(`/api/modelos-ia/${acao}`, maxima);
  const [, { itens, usadosMb, livreMb }] = await pedir('/api/modelos-ia');
  assert.deepEqual(
    registros(itens).map(({ id }) => id),
    [
      ...['recorte', 'legenda-rapida', 'legenda-precisa', 'legenda-maxima', 'ampliar'],
      ...['vozes-neurais', 'locucao-idiomas', 'trilha'],
    ],
  );
  assert.deepEqual(
    [await linha(maxima.id), Number(livreMb) > 0],
    [['baixar', 1500, undefined, undefined], true],
  );

  parteDoModelo(630_000_000);
  // 630 MB of the 1500 announced are 42 percent.
  assert.deepEqual(await linha(maxima.id), ['pausado', 1500, 42, undefined]);
  // Sent together, both requests must lead to one task: the second gets the same `id` and is told
  // that it is under way.
  const respostas = await Promise.all([nosso('baixar'), nosso('baixar')]);
  const [[, { id }]] = respostas;
  assert.deepEqual(
    respostas.map(([, resposta]) => resposta),
    [{ id }, { id, jaBaixando: true }],
  );
  // Once the server has noted a request the download is really running, so there is something to
  // pause.
  await esperar('the model to arrive', () => publicado.pedidos.length);
  assert.equal((await nosso('remover'))[0], 404);
  assert.deepEqual(await nosso('pausar'), [200, { ok: true }]);
  const acabou = async () => (await pedir(`/api/tarefa?id=${id}`))[1].estado !== 'rodando';
  // The second pause is refused only when the task has ended, hence the wait.
  await esperar('the paused task to end', acabou);
  assert.deepEqual(await nosso('pausar'), [404, { erro: 'esse modelo não está baixando agora' }]);

  parteDoModelo();
  await nosso('baixar');
  await esperar('the model to be ready', async () => (await linha(maxima.id))[0] === 'pronto');
  assert.deepEqual(await linha(maxima.id), ['pronto', 1400, undefined, true]);
  // The space used grows by the 1400 MB that arrived, not by the 1500 announced before.
  assert.equal((await pedir('/api/modelos-ia'))[1].usadosMb, Number(usadosMb) + 1400);
  // Each entry is a path and the byte asked from. The first goes on from the 630 MB laid there,
  // the second from the last byte of 1400000000.
  assert.deepEqual(publicado.pedidos, ['/ggml-medium.bin 630000000', '/ggml-medium.bin 1399999999']);
  assert.equal((await nosso('baixar'))[0], 409);
  assert.deepEqual(await nosso('remover'), [200, { liberadoMb: 1400 }]);
  assert.deepEqual([existsSync(destinoDe('medium')), existsSync(parcialDe('medium'))], [false, false]);
});

test('a model that the program does not bring is neither downloaded nor deleted', async () => {
  // An unknown model can't be downloaded (404), and "trilha" is refused with a conflict (409).
  // Removing or pausing gives 404 where there is nothing to remove or pause.
  const casos = [
    ['baixar', 'nada', 404],
    ['baixar', 'trilha', 409],
    ['remover', 'ampliar', 404],
    ['remover', 'legenda-precisa', 404],
    ['pausar', 'trilha', 404],
  ] as const;
  for (const [acao, id, status] of casos) {
    const [recebido, { erro }] = await pedir(`/api/modelos-ia/${acao}`, { id });
    assert.deepEqual([recebido, typeof erro], [status, 'string'], `${acao} ${id}`);
  }
});
