/*
 * Checks the commands that open or show a file, the starting of a program that isn't there, and
 * the test for a taken port. The commands are only computed, so those of three systems can be
 * compared on one host; the later tests start real processes.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { createServer } from 'node:net';
import { test } from 'node:test';
import { esperar } from '../../../../testes/esperar.ts';
import { rodarPrograma } from '../processo.ts';
import { MAQUINA, type Maquina } from './maquina.ts';
import { abrir, comandoAbrir, comandoRevelar, escutaEm, portaOcupada } from './sistema.ts';

const WINDOWS: Maquina = { ...MAQUINA, sistema: 'win32' };
const MAC: Maquina = { ...MAQUINA, sistema: 'darwin' };
const LINUX: Maquina = { ...MAQUINA, sistema: 'linux' };

test("files are opened and shown by the system's own tools, the path being one argument", () => {
  const arquivo = '/v/a&calc b.mp4';
  // The comma and the equals sign stay inside the quotes, while a quote in the address becomes %22
  // so that it can't end the argument early.
  for (const [alvo, citado] of [
    [arquivo, '"/v/a&calc b.mp4"'],
    ['http://127.0.0.1:4318/#projeto=a,"b', '"http://127.0.0.1:4318/#projeto=a,%22b"'],
  ] as const)
    assert.deepEqual(comandoAbrir(alvo, WINDOWS), { programa: 'explorer', args: [citado], literal: true });
  assert.deepEqual(comandoAbrir(arquivo, MAC), { programa: 'open', args: [arquivo] });
  assert.deepEqual(comandoAbrir(arquivo, LINUX), { programa: 'xdg-open', args: [arquivo] });

  assert.deepEqual(comandoRevelar('C:/v/a&calc b.mp4', WINDOWS), {
    programa: 'explorer',
    args: ['/select,"C:\\v\\a&calc b.mp4"'],
    literal: true,
  });
  assert.deepEqual(comandoRevelar(arquivo, MAC), { programa: 'open', args: ['-R', arquivo] });
  assert.deepEqual(comandoRevelar(arquivo, LINUX), { programa: 'xdg-open', args: ['/v'] });
});

test('the engine survives a system without a program to open files', async () => {
  const path = process.env.PATH;
  // `soltar` copies the environment at the moment of the call, so the changed PATH already hides
  // the opener.
  process.env.PATH = '/nada';
  try {
    await esperar('the opener to fail', once(abrir('/v/a.mp4'), 'error'));
  } finally {
    process.env.PATH = path;
  }
});

test('a port counts as taken while some program listens on it', async (t) => {
  // 4318 is the start of 43180 and must not match it; 4319 is in use, but its other side has port
  // 50000 instead of 0.
  const netstat = `  Proto  Local Address    Foreign Address   State        PID
  TCP    127.0.0.1:43180  0.0.0.0:0         LISTENING    12
  TCP    127.0.0.1:4319   127.0.0.1:50000   ESTABLISHED  13`;
  const alemao = netstat.replace('LISTENING  ', 'ABHÖREN    ').replace('ESTABLISHED', 'HERGESTELLT');
  for (const texto of [netstat, alemao])
    assert.deepEqual(
      [43180, 4318, 4319].map((porta) => escutaEm(texto, porta)),
      [true, false, false],
    );

  if ((await rodarPrograma('lsof', ['-v'])).error) return t.skip('no lsof here');
  // Port 0 lets the system pick a free one.
  const servidor = createServer().listen(0, '127.0.0.1');
  await esperar('the server to listen', once(servidor, 'listening'));
  const endereco = servidor.address();
  assert.ok(endereco && typeof endereco === 'object');
  assert.equal(await portaOcupada(endereco.port), true);
  servidor.close();
  // Closing is not immediate, so the port is asked about again only after the event.
  await esperar('the server to close', once(servidor, 'close'));
  assert.equal(await portaOcupada(endereco.port), false);
});
