/*
 * Runs jobs in real worker processes and looks at them as the page does, through HTTP requests to
 * a server on a free local port. A test makes a task, hands it to a worker or ends it by hand, and
 * reads its state, log and fields back. The tests share one map of tasks, so those before the last
 * must leave theirs ended: `/api/ocupado` counts whatever still runs, and the final pruning
 * expects one survivor.
 */
import assert from 'node:assert/strict';
import type { ChildProcess } from 'node:child_process';
import { EventEmitter, once } from 'node:events';
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setImmediate as passo } from 'node:timers/promises';
import { type Registro, registro } from '../../../comum/registro.ts';
import { esperar } from '../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { vivosCom } from '../../../testes/nativos.ts';
import { criarServidor } from '../../painel/servidor.ts';
import { estado } from './rede.ts';
import { trabalhador } from './tarefas/rodar.ts';
import type { Tabela } from './tarefas/trabalhador-de-teste.ts';
import type { Trabalho } from './tarefas/trabalho.ts';
import {
  anotar,
  cancelarTarefa,
  concluir,
  falhar,
  novaTarefa,
  podarTarefas,
  type Tarefa,
  tarefas,
} from './tarefas.ts';

const PROGRAMA = new URL('./tarefas/trabalhador-de-teste.js', import.meta.url);
const rodarEmFilho = trabalhador<Tabela>(PROGRAMA);
/**
 * The type lets a test ask for a name that plain objects inherit, which must not pass for a job.
 */
const outraTabela = trabalhador<{ constructor: Trabalho }>(PROGRAMA);

const servidor = criarServidor().listen(0, '127.0.0.1');
await esperar('the server to listen', once(servidor, 'listening'));
const { port: porta } = servidor.address() as AddressInfo;
after(() => servidor.close());

async function pedir(caminho: string, corpo?: object): Promise<[number, Registro]> {
  const resposta = await fetch(`http://127.0.0.1:${porta}${caminho}`, {
    headers: { 'X-Quobrin': '1', Connection: 'close' },
    ...(corpo && { method: 'POST', body: JSON.stringify(corpo) }),
  });
  return [resposta.status, registro(await resposta.json())];
}

const ler = async (tarefa: Tarefa) => (await pedir(`/api/tarefa?id=${tarefa.id}`))[1];

test('a job in the worker leaves its whole result on the task', async () => {
  const tarefa = novaTarefa('leg', { tipo: 'legenda' });
  assert.deepEqual(await ler(tarefa), { tipo: 'legenda', estado: 'rodando', progresso: 0, log: '' });
  // The result comes back with all of `onda`, but the last argument picks what the task keeps: the
  // text and a length of 5,000,000.
  await rodarEmFilho(tarefa, 'ouvir', { texto: 'olá' }, ({ texto, onda }) => ({
    texto,
    tamanho: onda.length,
  }));
  assert.deepEqual(await ler(tarefa), {
    tipo: 'legenda',
    texto: 'olá',
    tamanho: 5_000_000,
    estado: 'pronto',
    progresso: 100,
    log: 'Ouvindo a fala…\nMedindo as pausas…',
  });
  assert.equal((await pedir('/api/cancelar', { id: tarefa.id }))[0], 404, 'its process is forgotten');
});

test('a worker that writes more than a pipe holds still ends', async () => {
  const tarefa = novaTarefa('leg');
  await rodarEmFilho(tarefa, 'tagarelar', undefined);
  assert.equal(tarefa.situacao.estado, 'pronto');
});

test('whatever ends a job too early is named', async () => {
  const parou = (como: string) =>
    `a tarefa parou de repente ${como} Tente de novo; se repetir, use um modelo menor.`;
  const recusar = (): never => {
    throw new Error('não achei rosto');
  };
  // The program is spawned before the first await inside `rodarEmFilho`, so the path can be put
  // back at once and the other jobs start with the real one.
  const semExecutavel = async (tarefa: Tarefa): Promise<void> => {
    const { execPath } = process;
    process.execPath = '/nada/quobrin';
    const fim = rodarEmFilho(tarefa, 'tagarelar', undefined);
    process.execPath = execPath;
    await esperar('the job to end', fim);
  };
  // Each text is the last line of the log. Where `aoFim` refuses, the closing process is reported
  // as well, but the first end holds. Blank lines don't replace a complaint, so 'e a segunda' is
  // the one quoted.
  const casos: [string, (tarefa: Tarefa) => Promise<void>][] = [
    ['tarefa desconhecida: constructor', (t) => outraTabela(t, 'constructor', {} as never)],
    ['não achei rosto', (t) => rodarEmFilho(t, 'ouvir', { texto: '' }, recusar)],
    ['tropecei', (t) => rodarEmFilho(t, 'tropecar', undefined)],
    ['não consegui iniciar a tarefa: spawn /nada/quobrin ENOENT', semExecutavel],
    [parou('(SIGTERM).'), (t) => rodarEmFilho(t, 'morrer', { sinal: 'SIGTERM' })],
    [
      parou('(código 3). e a segunda'),
      (t) => rodarEmFilho(t, 'morrer', { codigo: 3, queixa: 'uma linha\ne a segunda\n\n' }),
    ],
    // It waits for something that can't happen.
    [parou('(código 0).'), (t) => rodarEmFilho(t, 'morrer', {})],
  ];
  const fins = casos.map(async ([, rodar]) => {
    const tarefa = novaTarefa('ro');
    await rodar(tarefa);
    const { estado, log } = await ler(tarefa);
    return [estado, String(log).split('\n').at(-1)];
  });
  assert.deepEqual(
    await Promise.all(fins),
    casos.map(([motivo]) => ['falhou', motivo]),
  );
});

test('progress stays between 0 and 99 until the end', async () => {
  const progressos = [150, -5, 42.6].map(async (porcento) => {
    const tarefa = novaTarefa('rc');
    await rodarEmFilho(tarefa, 'contar', { porcento });
    return tarefa.progresso;
  });
  // Rounded and limited, 150 becomes 99, -5 becomes 0 and 42.6 becomes 43. `concluir` would set
  // 100, so these jobs must end without a result for the value to stay.
  assert.deepEqual(await Promise.all(progressos), [99, 0, 43]);
});

test('connections of a job reach the receipt however it ends', async () => {
  const rodar = async (depois: 'acabar' | 'falhar' | 'ficar'): Promise<void> => {
    const tarefa = novaTarefa('leg');
    const fim = rodarEmFilho(tarefa, 'baixar', { motivo: depois, depois });
    if (depois === 'ficar') {
      await esperar('the first line of the log', () => tarefa.log.length > 0);
      await pedir('/api/cancelar', { id: tarefa.id });
    }
    await esperar('the job to end', fim);
  };
  await Promise.all([rodar('acabar'), rodar('falhar'), rodar('ficar')]);
  // `receber` takes connections before it looks at the state of the task, so those of a cancelled
  // job count too. The three jobs run at once, hence the sorting.
  const motivos = estado().externas.map(({ rotulo }) => rotulo);
  assert.deepEqual(motivos.sort(), ['acabar', 'falhar', 'ficar']);
});

test('a cancelled export leaves neither a program nor half a file', async () => {
  const pasta = join(pastaDeTeste(), 'entregas');
  mkdirSync(pasta);
  const exportar = (nome: string): Tarefa => {
    const parcial = join(pasta, `${nome}.parcial.mp4`);
    const tarefa = novaTarefa('', { saida: join(pasta, `${nome}.mp4`) }, [parcial]);
    void rodarEmFilho(tarefa, 'exportar', { parcial });
    return tarefa;
  };
  writeFileSync(join(pasta, 'filme.mp4'), 'from yesterday');
  const [filme, outro] = [exportar('filme'), exportar('filme-9x16')];
  await esperar('both partial files', () => readdirSync(pasta).length === 3);
  assert.deepEqual(await pedir('/api/ocupado'), [
    200,
    {
      rodando: 2,
      tarefas: [filme, outro].map(({ id, campos }) => ({ id, tipo: 'render', saida: campos.saida })),
    },
  ]);

  assert.deepEqual(await pedir('/api/cancelar', { id: filme.id }), [200, { ok: true }]);
  // `cancelarTarefa` resolves after the process is gone and its partial file removed, so no wait
  // is needed here. Yesterday's film has the very name that the export aimed at, and stays.
  assert.deepEqual(readdirSync(pasta), ['filme-9x16.parcial.mp4', 'filme.mp4']);
  await esperar('the first film to end', async () => (await vivosCom(pasta)).length === 1);
  const cancelada = await ler(filme);
  assert.equal(cancelada.estado, 'cancelado');

  await pedir('/api/cancelar', { id: outro.id });
  await esperar('the other one to end', async () => (await vivosCom(pasta)).length === 0);
  assert.deepEqual(await pedir('/api/cancelar', { id: filme.id }), [404, { erro: 'tarefa não existe' }]);
  assert.deepEqual(await ler(filme), cancelada);
});

test('a task whose program can not be ended runs on, and says so', async (t) => {
  // `exitCode` and `signalCode` stay null, so `matarArvore` goes through both signals and still
  // finds it running. No group is expected under so high a number, which leaves the signal to
  // `kill` below.
  const processo = Object.assign(new EventEmitter(), {
    pid: 2 ** 30,
    exitCode: null,
    signalCode: null,
    kill: () => false,
  });
  const tarefa = novaTarefa('', { saida: '/v/filme.mp4' });
  tarefa.situacao = { estado: 'rodando', processo: processo as unknown as ChildProcess };
  // Syncing makes modules that imported the timer by name see the mocked one, and the real one
  // again after the reset.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  syncBuiltinESMExports();
  let fim: Awaited<ReturnType<typeof cancelarTarefa>> | undefined;
  void cancelarTarefa(tarefa.id).then((como) => {
    fim = como;
  });
  // `matarArvore` waits 2000 ms after each of two signals, which takes four ticks. The real
  // `setImmediate` between them lets pending promises go on.
  for (; !fim; await passo()) t.mock.timers.tick(1000);
  t.mock.timers.reset();
  syncBuiltinESMExports();
  // Notes are dropped while a task is being cancelled, so this one gets in only once `cancelando`
  // is false again.
  anotar(tarefa, 'still here');
  const { estado, log } = await ler(tarefa);
  assert.deepEqual([fim, estado, log], ['resiste', 'rodando', 'still here']);
  // Left running, it would be counted by `/api/ocupado` in the next test.
  concluir(tarefa, {});
});

test('work inside the engine can be followed, not cancelled', async () => {
  const tarefa = novaTarefa('dtr', { tipo: 'diretor' });
  for (const letra of 'abcdefgh') anotar(tarefa, letra);
  assert.equal((await ler(tarefa)).log, 'cdefgh');
  assert.deepEqual(await pedir('/api/cancelar', { id: tarefa.id }), [404, { erro: 'tarefa não existe' }]);
  assert.deepEqual(await pedir('/api/ocupado'), [
    200,
    { rodando: 1, tarefas: [{ id: tarefa.id, tipo: 'diretor', saida: null }] },
  ]);
  concluir(tarefa, {});
  falhar(tarefa, 'late');
  assert.equal((await ler(tarefa)).estado, 'pronto');
  assert.deepEqual(await pedir('/api/ocupado'), [200, { rodando: 0, tarefas: [] }]);
});

test('a hundred tasks of one moment have a hundred ids', () => {
  const antes = tarefas.size;
  // Ids come from the clock in milliseconds, and a taken one gets -2, -3 and so on. Without that,
  // a later task would replace an earlier one in the map.
  for (let n = 0; n < 100; n++) concluir(novaTarefa('tr'), {});
  assert.equal(tarefas.size, antes + 100);
});

test('a task is forgotten half an hour after its end', async () => {
  const [curta, longa] = [novaTarefa('tr'), novaTarefa('tr')];
  const minuto = 60_000;
  const agora = Date.now();
  concluir(curta, {});
  // The first pruning after the end stamps the time, and the half hour counts from there: 29
  // minutes are under it, 33 over. `longa` still runs, so it stays however old it is.
  podarTarefas(agora);
  podarTarefas(agora + 29 * minuto);
  assert.ok(tarefas.has(curta.id));
  podarTarefas(agora + 33 * minuto);
  assert.deepEqual([...tarefas.keys()], [longa.id]);
  assert.deepEqual(await pedir(`/api/tarefa?id=${curta.id}`), [404, { erro: 'não existe' }]);
});
