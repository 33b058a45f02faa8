/*
 * Runs the server as a real process and checks what goes over its standard input and output, how
 * calls take turns, and what is left when a call, a child or the server ends. Most tests share one
 * server, whose answers and notes pile up over the whole run, so those that compare complete lists
 * rely on the order of the tests. Tests that end a server or change its environment start their
 * own. Tools that wait write their process ids into a signal folder and go on once the test puts a
 * file there, which lets a test act while a call is surely under way.
 */
import assert from 'node:assert/strict';
import { fork } from 'node:child_process';
import { existsSync } from 'node:fs';
import { readFile, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { after, type TestContext, test } from 'node:test';
import { fileURLToPath } from 'node:url';
import type { Registro } from '../comum/registro.ts';
import { EH_WIN } from '../motor/lib/sistema/plataforma.ts';
import { rodarPrograma } from '../motor/lib/sistema/processo.ts';
import { abrirLinhas, conectar } from '../testes/agente/programa.ts';
import { arquivoCom, pastaNova, salvo } from '../testes/agente.ts';
import { esperar } from '../testes/esperar.ts';
import { som } from '../testes/midia.ts';
import { FERRAMENTAS } from './ferramentas.ts';

const PROGRAMA = fileURLToPath(new URL('servidor/programa-de-teste.js', import.meta.url));
/**
 * `skip` takes a reason or false, so the tests run wherever the platform is not Windows.
 */
const COM_SINAIS = { skip: EH_WIN && 'Windows has no signals' };

const servidor = abrirLinhas({ QB_MCP_BATIMENTO_MS: '20' }, PROGRAMA);
after(servidor.fechar);

/**
 * Closed when its test ends, even if that test fails halfway.
 */
function outroServidor(t: TestContext, env: NodeJS.ProcessEnv = {}) {
  const outro = abrirLinhas(env, PROGRAMA);
  t.after(outro.fechar);
  return outro;
}

/** The processes of the tool that signals into this folder, once it waits. */
async function chegou(sinais: string): Promise<number[]> {
  // The file does not exist until the tool waits; the empty text stands for "not yet".
  const ler = () => readFile(join(sinais, 'pids'), 'utf8').catch(() => '');
  return JSON.parse(await esperar('the tool to wait', ler));
}

/**
 * The tools look for this file, so its being there is enough and its content does not matter.
 */
const liberar = (sinais: string) => writeFile(join(sinais, 'siga'), '');

function acabaram(pids: readonly number[]): Promise<unknown> {
  // A process that nobody has collected yet is listed with the state Z.
  const estados = async () => (await rodarPrograma('ps', ['-o', 'stat=', '-p', pids.join()])).stdout;
  // A line that starts with another state than Z is a process still alive: "S" keeps the wait
  // going, "Z+" does not. No output at all means that they are gone.
  return esperar(`the end of ${pids}`, async () => !/^\s*[^Z\s]/m.test(await estados()));
}

test('the official client connects from another folder, lists the tools and edits', async (t) => {
  const { cliente, chamar, fechar } = await conectar();
  t.after(fechar);
  const { tools } = await cliente.listTools();
  assert.deepEqual(
    tools.map(({ name }) => name),
    FERRAMENTAS.map(({ nome }) => nome),
  );
  // The import is sent without waiting for the project to be created, so it works only if the
  // server takes the two calls in the order they came.
  const [, importado] = await Promise.all([
    chamar('criar_projeto', { caminho: 'aula' }),
    chamar('importar', { projeto: 'aula.qbrn.json', arquivos: [await som()] }),
  ]);
  assert.equal(importado.duracao, 1);
  await assert.rejects(chamar('estado_projeto', { projeto: 'outro' }), /^Error: Erro: projeto não existe: /);
});

test('lines are framed wherever the input is cut, and a bad one is answered and passed over', async () => {
  const { processo, recebidas, resposta } = servidor;
  const ping = (id: unknown) => JSON.stringify({ id, method: 'ping' });
  // `JSON.stringify` leaves U+2028 as it is. Some line readers break at that character, which
  // would tear this request in two.
  const partida = Buffer.from(`${ping('é\u2028')}\n`);
  // The blank line and the two messages without an id get no answer. The `{]` is no JSON; the
  // list, the number and null are JSON but no request. The id 0 must be answered although it is
  // falsy.
  processo.stdin.write(` \n{]\n[]\n5\nnull\n{"method":"ping"}\n{"method":"x"}\n${ping(1)}\r\n${ping(0)}\n`);
  // Seven bytes come before the é, which takes two, so this cut falls in the middle of a letter.
  processo.stdin.write(partida.subarray(0, 8));
  // The answer proves that the server has read on, so the rest arrives as a separate piece.
  await resposta(0);
  processo.stdin.write(partida.subarray(8));
  await resposta('é\u2028');
  const semObjeto = { code: -32600, message: 'pedido inválido: esperava um objeto JSON-RPC' };
  // Covers everything received so far, so no earlier test may use the shared server.
  assert.deepEqual(recebidas, [
    { jsonrpc: '2.0', id: null, error: { code: -32700, message: 'JSON inválido' } },
    ...Array(3).fill({ jsonrpc: '2.0', id: null, error: semObjeto }),
    ...[1, 0, 'é\u2028'].map((id) => ({ jsonrpc: '2.0', id, result: {} })),
  ]);
});

test('a known version is answered as asked; an unknown method or tool is a protocol error', async () => {
  const { pedir } = servidor;
  // Read from the working directory, so the tests have to start in the package's root.
  const { version } = JSON.parse(await readFile('package.json', 'utf8'));
  for (const [pedida, aceita] of [
    ['2024-11-05', '2024-11-05'],
    ['2099-01-01', '2025-06-18'],
  ]) {
    const { result } = await pedir('initialize', { protocolVersion: pedida });
    assert.deepEqual([result?.protocolVersion, result?.serverInfo], [aceita, { name: 'quobrin', version }]);
  }
  // Every plain object inherits a `toString`, so a careless lookup by name would find a method
  // here.
  assert.deepEqual((await pedir('toString')).error, {
    code: -32601,
    message: 'método não suportado: toString',
  });
  // There is a tool `sondar`; the capital letter makes this another name.
  assert.deepEqual((await pedir('tools/call', { name: 'Sondar' })).error, {
    code: -32602,
    message: 'ferramenta desconhecida: Sondar',
  });
});

test('a failure is a result of at most 900 letters, and one that escapes is only noted', async () => {
  const { result } = await servidor.pedir('tools/call', { name: 'falhar', arguments: { qualquer: 1 } });
  // The 900 letters are counted without the prefix.
  assert.deepEqual(result, { content: [{ type: 'text', text: `Erro: ${'x'.repeat(900)}` }], isError: true });
  await esperar('both notes', () => servidor.erros.length === 2);
  // Sorted, because either of the two may be noted first.
  assert.deepEqual(servidor.erros.toSorted(), [
    'quobrin-mcp: exceção: tardia',
    'quobrin-mcp: rejeição não tratada: solta',
  ]);
  // A list is refused as arguments, and the answer shows that the server outlived both stray
  // errors.
  assert.match(await servidor.chamar('sondar', [1]), /^Erro: `arguments` precisa ser um objeto/);
});

test('edits sent at once all arrive in their order, by any name of the project, past calls that wait', async () => {
  const [projeto, sinais] = [await arquivoCom([{}]), pastaNova()];
  const atalho = join(sinais, 'atalho');
  // The type matters on Windows alone, where a junction needs no special rights.
  await symlink(join(projeto, '..'), atalho, 'junction');
  const nomes = [projeto, join(atalho, 'filme.qbrn.json')];
  const espera = servidor.chamar('aguardar', { projeto, sinais });
  // The calls alternate between both names. If the server queued them by name and not by file,
  // edits could overwrite one another.
  const anexar = (letra: string, i: number) => servidor.chamar('anexar', { projeto: nomes[i % 2], letra });
  const antes = [...'abcde'].map(anexar);
  // Sent after five letters and before the other five, so its turn falls between e and f.
  const longa = servidor.chamar('ler_nome', { projeto, sinais });
  await Promise.all([...antes, ...[...'fghij'].map(anexar)]);
  // All ten are saved while both waiting calls are still held, so neither of them blocks the
  // project.
  assert.equal((await salvo(projeto)).nome, 'abcdefghij');
  await liberar(sinais);
  await espera;
  assert.equal(await longa, '"abcde"', 'a long call sees the project as it was in its turn');
});

test('a folder list binds its own call, across waits and in a child, and no other', async () => {
  const [projeto, sinais] = [await arquivoCom([{}]), pastaNova()];
  const limite = { pastasPermitidas: [sinais] };
  const espera = servidor.chamar('aguardar', { sinais, depois: projeto }, limite);
  await chegou(sinais);
  // Sent while the limited call waits: if the list were kept for the whole server, this one would
  // be refused too.
  assert.match(await servidor.chamar('estado_projeto', { projeto }), /"duracao": 0/);
  // `arquivos` should be a list, but the project's folder is refused before that is looked at.
  assert.match(
    await servidor.chamar('importar', { projeto, arquivos: 1 }, limite),
    /^Erro: o projeto .* está fora/,
  );
  await liberar(sinais);
  // Other calls without the list ran in the meantime, and this one is still bound by its own.
  assert.match(await espera, /^Erro: a saída .* está fora das pastas/);

  const { pid, pastas } = JSON.parse(await servidor.chamar('informar', { rede: true }, limite));
  assert.notEqual(pid, servidor.processo.pid);
  assert.deepEqual(pastas, [sinais]);
});

test(
  'a cancel ends one long call with all it started, saves nothing, and frees its files',
  COM_SINAIS,
  async () => {
    const { chamar, enviar, recebidas } = servidor;
    const [projeto, sinais, vizinhos] = [await arquivoCom([{}]), pastaNova(), pastaNova()];
    // The number 7 and the text "7" are different ids, so only the first call may be cancelled.
    // The progress token 0 is valid although falsy.
    const cancelada = chamar('demorar', { projeto, sinais }, { progressToken: 0 }, 7);
    const vizinha = chamar('demorar', { sinais: vizinhos }, {}, '7');
    const [pids] = await Promise.all([chegou(sinais), chegou(vizinhos)]);
    const avisos = () => recebidas.filter(({ method }) => method === 'notifications/progress');
    assert.match(
      `${(await esperar('progress', () => avisos()[0])).params?.message}`,
      /^demorar em andamento há \d+ s$/,
    );

    enviar({ method: 'notifications/cancelled', params: { requestId: 7 } });
    // Sent before the cancelled call is gone, for the same project and folder, so it has to wait
    // until those are free.
    const repetida = chamar('demorar', { projeto, sinais });
    assert.equal(
      await cancelada,
      'Erro: demorar cancelada pelo cliente — o que estava sendo gravado foi interrompido',
    );
    // The end is awaited before anything is released; otherwise the processes might have ended
    // because they were allowed to go on.
    await acabaram(pids);
    await Promise.all([liberar(sinais), liberar(vizinhos)]);
    assert.deepEqual([await repetida, await vizinha], ['null', 'null']);
    assert.equal((await salvo(projeto)).nome, '!');
    // The other two calls gave no token and must not cause any progress messages.
    assert.deepEqual(new Set(avisos().map(({ params }) => params?.progressToken)), new Set([0]));
  },
);

test(
  'a child that is killed fails its call with its last words, and is swept up after',
  COM_SINAIS,
  async () => {
    const sinais = pastaNova();
    const resposta = servidor.chamar('demorar', { sinais });
    const pids = await chegou(sinais);
    // The first id is the child itself, the others are what it started. SIGKILL cannot be caught,
    // so the cleaning up falls to the server.
    process.kill(pids[0]!, 'SIGKILL');
    assert.equal(await resposta, 'Erro: a ferramenta demorar parou de repente (SIGKILL): última linha');
    await acabaram(pids);
    // The answer may come before the sweep, so the file is waited for.
    await esperar('the partial film to go', () => !existsSync(join(sinais, 'filme.parcial.mp4')));
  },
);

test(
  'at the end of input short calls finish, all that would go on ends unanswered, and nothing stays',
  COM_SINAIS,
  async (t) => {
    const { enviar, fechar, recebidas, erros } = outroServidor(t);
    const [projeto, sinais] = [await arquivoCom([{}]), pastaNova()];
    // Sent without a promise for the answer, since several of these calls never get one.
    const pedir = (id: string, name: string, args: Registro) =>
      enviar({ id, method: 'tools/call', params: { name, arguments: args } });
    pedir('longa', 'demorar', { projeto, sinais });
    const pids = await chegou(sinais);
    const semFim = pastaNova();
    // A plan counts as short but may take minutes; its folder is never released, so only an abort
    // can end it.
    pedir('sem fim', 'planejada', { sinais: semFim });
    await chegou(semFim);
    // The first takes longer than a plan may.
    for (const letra of 'abc') pedir(letra, 'anexar', { projeto, letra, ms: letra === 'a' ? 3500 : 0 });
    pedir('na fila', 'aguardar', { projeto, sinais });
    assert.equal(await fechar(), 0);
    assert.deepEqual(
      recebidas.map(({ id }) => id),
      ['a', 'b', 'c'],
    );
    // All three letters are there, and nothing from the long call that was aborted.
    assert.equal((await salvo(projeto)).nome, 'abc');
    assert.deepEqual(erros, ['encerrou']);
    assert.equal(existsSync(join(sinais, 'filme.parcial.mp4')), false);
    await acabaram(pids);
  },
);

test('the child of a server that is killed ends with its group and saves nothing', COM_SINAIS, async (t) => {
  const { enviar, processo } = outroServidor(t);
  const [projeto, sinais] = [await arquivoCom([{}]), pastaNova()];
  enviar({ id: 1, method: 'tools/call', params: { name: 'demorar', arguments: { projeto, sinais } } });
  const pids = await chegou(sinais);
  // The server gets no chance to stop its child, which has to notice the loss by itself.
  processo.kill('SIGKILL');
  await acabaram(pids);
  assert.equal((await salvo(projeto)).nome, '');
});

test(
  'QUOBRIN_MCP_SINCRONO keeps long tools in the server, which a signal ends in order',
  COM_SINAIS,
  async (t) => {
    const { chamar, processo, saida, erros } = outroServidor(t, { QUOBRIN_MCP_SINCRONO: '1' });
    // The same tool answers from a child's process id in the test of the folder list.
    assert.equal(JSON.parse(await chamar('informar')).pid, processo.pid);
    processo.kill('SIGHUP');
    // Exit code 0 and the note show an orderly end, not one forced by the signal.
    assert.deepEqual([await saida(), erros], [0, ['encerrou']]);
  },
);

test('outside connections are told to whoever asked: the client by its answer, another parent before the result', async () => {
  const pedido = { name: 'informar', arguments: { rede: true } };
  const { result } = await servidor.pedir('tools/call', pedido);
  assert.match(JSON.stringify(result?._meta), /^\{"rede":\[\{"destino":"exemplo.invalid","porta":443/);

  // By default `fork` passes on the flags of the test run; the empty `execArgv` keeps them from
  // the child. The channel for messages stays open even with `stdio` ignored.
  const filho = fork(PROGRAMA, ['x', '--ferramenta'], { execArgv: [], stdio: 'ignore' });
  const recados: Registro[] = [];
  filho.on('message', (recado: Registro) => recados.push(recado));
  filho.send({ nome: 'informar', args: { rede: true }, pastas: [] });
  assert.equal(await esperar('the child to exit', new Promise((saiu) => filho.on('close', saiu))), 0);
  // The exit may be seen before the messages have been delivered.
  await esperar('both messages', () => recados.length === 2);
  assert.match(JSON.stringify(recados[0]), /^\{"rede":\[\{"destino":"exemplo.invalid","porta":443/);
  // The result comes second and is marked as the end, so a parent knows of the connections before
  // it has the result.
  assert.deepEqual(recados[1], { fim: true, resultado: { pid: filho.pid, pastas: null } });
});
