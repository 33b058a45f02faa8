/*
 * Checks with real processes under different accounts whom the server answers. `comoConta` starts
 * a Node process that gives up root, and `mensagemDe` waits for the first message it sends back:
 * the port from the server, the status from a client. One server runs through the whole test, and
 * each request comes from a process of its own.
 */
import assert from 'node:assert/strict';
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { test } from 'node:test';
import { esperar } from '../../testes/esperar.ts';

/** Accounts that need not exist. */
const [PESSOA, OUTRA, ROOT] = [54_321, 54_322, 0];

/**
 * A process that becomes the account only after `antes`: the files of Node and of this project may be closed
 * to it.
 */
function comoConta(conta: number, depois: string, antes: string): ChildProcess {
  // The group has to change first: once the user is no longer root, `setgid` would be refused.
  const codigo = `${antes}; process.setgid(${conta}); process.setuid(${conta}); ${depois}`;
  // The `ipc` channel is what gives the child `process.send`.
  return spawn(process.execPath, ['--input-type=module', '-e', codigo], {
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  });
}

async function mensagemDe<T>(processo: ChildProcess, oQue: string): Promise<T> {
  return (await esperar(oQue, once(processo, 'message')))[0];
}

test('another account of the computer gets nothing through the port, and cannot pass for root', async (t) => {
  if (process.platform !== 'linux' || process.getuid?.() !== ROOT)
    return t.skip('only root can take on other accounts, and only Linux tells them apart');
  const servidor = comoConta(
    PESSOA,
    `const servidor = criarServidor().listen(0, '127.0.0.1', () => process.send(servidor.address().port));`,
    `const { criarServidor } = await import(${JSON.stringify(new URL('./servidor.js', import.meta.url))})`,
  );
  // SIGKILL also ends a process that is stopped, should the test fail while the server is paused.
  t.after(() => servidor.kill('SIGKILL'));
  const porta = await mensagemDe<number>(servidor, 'the server to listen');

  const pedir = (conta: number, host: string, path = '/api/pastas'): Promise<number> =>
    mensagemDe(
      comoConta(
        conta,
        `http.get({ host: '${host}', port: ${porta}, path: '${path}', headers },
          ({ statusCode }) => process.send(statusCode, () => process.exit()));`,
        `import http from 'node:http'; const headers = { host: 'localhost', 'x-quobrin': '1' }`,
      ),
      `the answer for account ${conta}`,
    );
  const casos: [conta: number, status: number][] = [
    [PESSOA, 200],
    [ROOT, 200],
    [OUTRA, 403],
  ];
  for (const host of ['127.0.0.1', '::ffff:127.0.0.1'])
    for (const [conta, status] of casos) assert.equal(await pedir(conta, host), status, `${conta} ${host}`);

  // Its connection is closed before the server gets to see it. Listing a folder would open that one's files.
  servidor.kill('SIGSTOP');
  // The doubled backslashes leave `\r\n` as an escape in the child's source, where it becomes the
  // real line break.
  const pedido = `GET /api/listar?dir=/var/lib HTTP/1.1\\r\\nHost: localhost\\r\\nX-Quobrin: 1\\r\\n\\r\\n`;
  // While the server is stopped the system still completes the connection and keeps the request
  // for it.
  const apressada = comoConta(
    OUTRA,
    `connect(${porta}, '127.0.0.1').write('${pedido}', () => process.exit());`,
    `import { connect } from 'node:net'`,
  );
  // Only after this exit is the connection sure to be closed at its far end when the server wakes
  // up.
  await esperar('the other account to be gone', once(apressada, 'exit'));
  servidor.kill('SIGCONT');
  assert.equal(await pedir(PESSOA, '127.0.0.1'), 200);
  // Had the listing been served, its folder would be open now and this path would not be refused.
  assert.equal(await pedir(PESSOA, '127.0.0.1', '/api/existe?f=/var/lib/a.mp4'), 403);
});
