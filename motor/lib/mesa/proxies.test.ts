/*
 * Checks how the proxy queue orders, limits, reports, cancels and retries jobs, with promises in
 * place of encoders. A helper gives the queue a job function that stays pending until the test
 * settles it. The tests then request jobs, end them by key, and compare the start order or the
 * states that the queue reports. Requests and endings both wait one turn of the event loop, since
 * the queue starts jobs and frees places in promise callbacks.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setImmediate as passo } from 'node:timers/promises';
import { type Executar, FilaDeProxies } from './proxies.ts';

type Trabalho = { progresso: (valor: number) => void; fim: (erro?: unknown) => Promise<void> };

/** A queue whose jobs are ended by the test; `comecados` holds their keys in the order of their starts. */
function filaDeTeste(maximo?: number) {
  const comecados: string[] = [];
  const trabalhos = new Map<string, Trabalho>();
  const executar: Executar = ({ chave }, progresso) =>
    new Promise<void>((concluir, falhar) => {
      comecados.push(chave);
      const fim = (erro?: unknown): Promise<void> => {
        if (erro) falhar(erro);
        else concluir();
        // `setImmediate` comes after pending promise callbacks, so by then the queue has dropped
        // this job and started what fits next.
        return passo();
      };
      // A retry runs under the same key and replaces this entry, so `trabalho` has to be called
      // afresh after each start.
      trabalhos.set(chave, { progresso, fim });
    });
  const fila = new FilaDeProxies(executar, maximo);
  const pedir = async (chave: string, prioridade?: number) => {
    // The state is taken at the moment of the request; the wait after it just lets the job
    // function be called.
    const estado = fila.pedir({ chave, nome: `${chave}.mov`, arquivo: `/m/${chave}.mov` }, prioridade);
    await passo();
    return estado;
  };
  return { fila, pedir, comecados, trabalho: (chave: string) => trabalhos.get(chave)! };
}

test('the most urgent job starts first, equal ones in the order of their requests', async () => {
  const { pedir, comecados, trabalho } = filaDeTeste(1);
  // Priority 0 also uses up the one extra urgent place, so 'e' has to wait even when it is raised
  // to 0 below.
  await pedir('agora', 0);
  for (const [chave, prioridade] of [
    ['a', 2],
    ['b', 1],
    ['c', 2],
    ['d', 9],
    ['e', 8],
  ] as const)
    await pedir(chave, prioridade);
  // A repeated request only ever moves a job forward, and it keeps its turn among equals.
  assert.equal((await pedir('d', 2)).posicao, 4);
  assert.equal((await pedir('b', 5)).posicao, 1);
  assert.equal((await pedir('e', 0)).posicao, 1);
  // A job can't be ended before it has started, so this loop has to follow the expected order.
  for (const chave of ['agora', 'e', 'b', 'a', 'c', 'd']) await trabalho(chave).fim();
  assert.deepEqual(comecados, ['agora', 'e', 'b', 'a', 'c', 'd']);
});

test('one job that the person waits for gets a place beyond the limit, and nobody overtakes the next', async () => {
  const { fila, pedir, comecados, trabalho } = filaDeTeste(2);
  for (const chave of ['a', 'b', 'c']) await pedir(chave);
  assert.equal((await pedir('ja', 0)).estado, 'gerando');
  assert.equal((await pedir('depois', 0)).posicao, 1);
  await trabalho('a').fim();
  // Two still run, 'b' and 'ja', and 'ja' is urgent, so 'depois' gets no extra place; 'c' may not
  // slip past it.
  assert.deepEqual(comecados, ['a', 'b', 'ja']);
  await trabalho('ja').fim();
  assert.deepEqual(comecados, ['a', 'b', 'ja', 'depois']);
  await trabalho('b').fim();
  assert.deepEqual(comecados, ['a', 'b', 'ja', 'depois', 'c']);
  await pedir('d');
  // Rounded down to 3: with 'depois' and 'c' running, 'd' fits at once, without any job ending.
  fila.definirMaximo(3.9);
  await passo();
  assert.equal(comecados.at(-1), 'd');
});

test('a job tells how far it is, and the queue how far all are', async () => {
  const { fila, pedir, trabalho } = filaDeTeste(1);
  const vazio = { ativos: [], naFila: [], total: 0, falhas: 0, ocupado: false, progressoGeral: 1 };
  assert.deepEqual(fila.resumo(), { ...vazio, concluidos: 0 });
  for (const chave of ['a', 'b', 'c', 'd']) await pedir(chave, 3);
  // Progress never goes back, and what is no finite number is ignored.
  const vistos = [0.5, 0.3, Number.NaN].map((valor) => {
    trabalho('a').progresso(valor);
    return fila.estado('a').progresso;
  });
  assert.deepEqual(vistos, [0.5, 0.5, 0.5]);
  const { ativos, naFila, ...resto } = fila.resumo();
  const a = { chave: 'a', nome: 'a.mov', arquivo: '/m/a.mov', prioridade: 3 };
  assert.deepEqual(ativos, [{ ...a, progresso: 0.5 }]);
  assert.deepEqual(naFila.map(({ chave }) => chave).join(''), 'bcd');
  // One job of four is half done: 0.5 / 4 = 0.125.
  assert.deepEqual(resto, { total: 4, concluidos: 0, falhas: 0, ocupado: true, progressoGeral: 0.125 });
  trabalho('a').progresso(2);
  const gerando = { estado: 'gerando', gerando: true, naFila: false, posicao: 0, progresso: 1 };
  assert.deepEqual(await pedir('a', 0), gerando);

  assert.deepEqual(
    ['a', 'c', 'x'].map((chave) => fila.cancelar(chave)),
    [false, true, false],
  );
  for (const chave of ['a', 'b', 'd']) await trabalho(chave).fim();
  await fila.ocioso();
  assert.deepEqual(fila.resumo(), { ...vazio, concluidos: 3 });
  assert.equal(fila.estado('a').estado, 'ocioso');
});

test('a job that fails frees its place, and its reason is kept until it is asked for again', async () => {
  const { fila, pedir, trabalho } = filaDeTeste(1);
  await pedir('a');
  await pedir('b');
  await trabalho('a').fim(new Error('x'.repeat(400)));
  const fora = { gerando: false, naFila: false, posicao: 0, progresso: 0 };
  assert.deepEqual(fila.estado('a'), { ...fora, estado: 'falhou', erro: 'x'.repeat(300) });
  assert.equal(fila.estado('b').estado, 'gerando');
  assert.equal(fila.resumo().falhas, 1);
  assert.equal((await pedir('a')).estado, 'na-fila');
  assert.equal(fila.resumo().falhas, 0);

  // This one throws at once instead of returning a rejected promise, which must count as a failure
  // too and let the next job start.
  const fracassos = new FilaDeProxies(() => {
    throw new Error('não');
  }, 1);
  for (const chave of ['a', 'b', 'c']) fracassos.pedir({ chave, nome: '', arquivo: '' });
  await fracassos.ocioso();
  assert.equal(fracassos.resumo().falhas, 3);
  assert.throws(() => fila.pedir({ chave: '', nome: '', arquivo: '' }), {
    message: 'o pedido de proxy precisa de uma chave',
  });
});

test('a job that failed is tried again by itself, after a while and not for ever', async (t) => {
  // Just `setTimeout` is faked, before the first failure sets its timer; `passo` needs the real
  // `setImmediate`.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { fila, pedir, trabalho } = filaDeTeste();
  await pedir('a');
  const estados: string[] = [];
  // The first two waits match the retry pauses; after the third failure there is none left, so
  // even an hour changes nothing.
  for (const espera of [5000, 60_000, 3_600_000]) {
    await trabalho('a').fim(new Error('ocupado'));
    estados.push(fila.estado('a').estado);
    t.mock.timers.tick(espera);
    await passo();
    estados.push(fila.estado('a').estado);
  }
  assert.deepEqual(estados, ['falhou', 'gerando', 'falhou', 'gerando', 'falhou', 'falhou']);
});
