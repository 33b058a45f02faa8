/*
 * Drives the receipt of outgoing connections with real sockets aimed at a small HTTP server in
 * this same process, then checks how listings of open sockets are read, from made-up output and
 * from the real tool. The receipt is module state that the tests share, so their order counts: the
 * first expects it to be still empty, and the one that fills it to its limit comes after those
 * that measure what was added. The listing tests put scripts on PATH under the names of the
 * system's programs.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { chmodSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, get } from 'node:http';
import { type AddressInfo, Socket } from 'node:net';
import { join } from 'node:path';
import { test } from 'node:test';
import { connect as conectarTls } from 'node:tls';
import { esperar } from '../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { MAQUINA } from './plataforma.ts';
import { rodarPrograma } from './processo.ts';
import {
  analisarNetstat,
  escutaLocal,
  estado,
  instalar,
  registrarExternas,
  rotular,
  servicoLocal,
  verificar,
} from './rede.ts';

const SEM_ROTULO = 'NÃO ROTULADA — investigar';
/** This machine, under an address that the receipt takes for an outside one: no test needs a network. */
const FORA = '::ffff:127.0.0.1';

// Comes before the server and the clients below, since an attempt made before the hook is in place
// goes unrecorded.
instalar();
const servidor = createServer((_, resposta) => {
  // A connection that stays open would be used again instead of a new one.
  resposta.setHeader('Connection', 'close').end('oi');
}).listen(0, '127.0.0.1');
await esperar('the server to listen', once(servidor, 'listening'));
servidor.unref();
/**
 * Port 0 lets the system pick a free one, so the number can be read only once the server listens.
 */
const { port: porta } = servidor.address() as AddressInfo;

/** What `fazer` adds to the receipt, without the time. */
async function anotadas(fazer: () => unknown): Promise<unknown[][]> {
  // The old total serves as the index of the first new entry. That holds only while the receipt
  // stays within its 200: with 198 before and 5 added, the oldest drop out and slice(198) would
  // give just 2.
  const antes = estado().total;
  await fazer();
  return estado()
    .externas.slice(antes)
    .map(({ destino, porta, rotulo }) => [destino, porta, rotulo]);
}

function conectar(...args: unknown[]): void {
  const socket = new Socket().on('error', () => {});
  Reflect.apply(socket.connect, socket, args);
  // The attempt is written down before the real connect runs, so the socket can go at once,
  // whatever the outcome.
  socket.destroy();
}

test('connections to this machine leave no trace', async () => {
  // Besides the local names: a port alone comes without a host, and a path does not read as a
  // number, so neither yields a target.
  const args = [
    ...['localhost', 'LOCALHOST', '127.0.0.1', '127.8.9.1', '::1', '0.0.0.0', ''].map((host) => [
      porta,
      host,
    ]),
    [porta],
    [{ port: porta }],
    [{ port: porta, host: '127.0.0.1' }],
    [{ path: '/nada/socket' }],
    ['/nada/socket'],
  ];
  assert.deepEqual(await anotadas(() => args.forEach((cada) => void conectar(...cada))), []);
  const resposta = await fetch(`http://localhost:${porta}`);
  assert.equal(await resposta.text(), 'oi');
  // Counts the whole process so far, so this test has to stay ahead of those that connect outside.
  assert.equal(estado().total, 0);
});

test('every other attempt is written down, whatever opens it and whatever becomes of it', async () => {
  // Fails the lookup without asking any name server. The attempt must be on the receipt even so.
  const semNome = (_: string, __: unknown, fim: (erro: Error) => void) => fim(new Error('no such name'));
  const casos: [() => unknown, string, number | string][] = [
    [() => conectar(porta, FORA), FORA, porta],
    [() => conectar(`${porta}`, FORA), FORA, `${porta}`],
    [
      () => conectar({ port: porta, host: '127.exemplo.invalid', lookup: semNome }),
      '127.exemplo.invalid',
      porta,
    ],
    [() => conectarTls(porta, FORA).on('error', () => {}), FORA, porta],
    [() => get({ host: FORA, port: porta, path: '/x' }).on('error', () => {}), FORA, porta],
    [() => fetch(`http://[${FORA}]:${porta}`).catch(() => {}), '::ffff:7f00:1', `${porta}`],
  ];
  for (const [fazer, destino, porta] of casos)
    assert.deepEqual(await anotadas(fazer), [[destino, porta, SEM_ROTULO]], String(fazer));
});

test('labels follow their own work, also when two overlap or one holds another', async () => {
  let feitos = 0;
  // Forces the requests into the order 0 to 4 across three overlapping works: busca, no label,
  // diretor, modelo, diretor. A label kept in one shared variable would get mixed up here.
  const pedir = async (vez: number) => {
    await esperar(`the turn of request ${vez}`, () => feitos === vez);
    // A failed request must still raise the count, or the later turns would never come.
    await fetch(`http://[${FORA}]:${porta}`).catch(() => {});
    feitos++;
  };
  const novas = await anotadas(() =>
    Promise.all([
      rotular('diretor', async () => {
        await pedir(2);
        await rotular('modelo', () => pedir(3));
        await pedir(4);
      }),
      rotular('busca', () => pedir(0)),
      pedir(1),
    ]),
  );
  assert.deepEqual(novas.map(([, , rotulo]) => rotulo).sort(), [
    'NÃO ROTULADA — investigar',
    'busca',
    'diretor',
    'diretor',
    'modelo',
  ]);
  assert.equal(await rotular('x', () => 7), 7);
  // Thrown before any promise exists, yet it arrives as a rejection because rotular is async.
  await assert.rejects(
    rotular('x', () => {
      throw new Error('falhou');
    }),
    { message: 'falhou' },
  );
});

test('an open port and the services consulted here are declared', () => {
  const url = 'http://[::1]:11434/v1';
  // Three uses of one URL make one entry: the count reaches 3 and the first reason stays.
  for (const motivo of ['planejador', 'outro', undefined])
    servicoLocal({ url, ...(motivo ? { motivo } : {}) });
  servicoLocal({ url: 'http://LocalHost:1' });
  servicoLocal({});
  servicoLocal(null);
  const servicos = estado().servicosLocais;
  assert.deepEqual(
    servicos.map(({ url, motivo, usos }) => [url, motivo, usos]),
    [
      [url, 'planejador', 3],
      ['http://LocalHost:1', 'serviço pedido', 1],
    ],
  );
  // The last one parses with exemplo.com as its scheme and no host, so the message names the whole
  // text instead.
  for (const [fora, host] of [
    ['https://exemplo.com/v1', 'exemplo.com'],
    ['http://127.exemplo.com', '127.exemplo.com'],
    ['http://[2001:db8::1]:80', '[2001:db8::1]'],
    ['exemplo.com:8080', 'exemplo.com:8080'],
  ]) {
    const message = `servicoLocal: ${host} não é esta máquina — serviço de fora não é "local"`;
    assert.throws(() => servicoLocal({ url: fora! }), { message });
  }
  assert.throws(() => servicoLocal({ url: 'http://' }), { code: 'ERR_INVALID_URL' });
  // A refused service throws before anything is stored. A further use would have put a new object
  // in place of the entry, so the list taken earlier would differ.
  assert.deepEqual(estado().servicosLocais, servicos);

  escutaLocal({ porta: 4399, motivo: 'câmera do celular', desde: '2026-01-02T03:04:05.678Z' });
  assert.deepEqual(estado().redeLocal, {
    porta: 4399,
    motivo: 'câmera do celular',
    desde: '2026-01-02T03:04:05.678Z',
  });
  escutaLocal({ porta: 4400 });
  // A new declaration replaces the old one whole: the reason given for port 4399 is not carried
  // over.
  assert.equal(estado().redeLocal?.motivo, 'recurso pedido');
  escutaLocal(null);
  assert.equal(estado().redeLocal, null);
});

test('a child process hands over its receipt, and only the last 200 attempts are kept', () => {
  const quando = '2026-01-02T03:04:05.678Z';
  const antes = estado().externas;
  for (const nada of ['texto', null, [null, 'x', { porta: 1 }]]) registrarExternas(nada);
  assert.deepEqual(estado().externas, antes);

  const completa = { destino: 'a.com', porta: 443, rotulo: 'download', quando };
  registrarExternas([completa, { destino: 'b.com' }]);
  const [primeira, segunda] = estado().externas.slice(-2);
  assert.deepEqual(primeira, completa);
  assert.deepEqual({ ...segunda, quando }, { destino: 'b.com', porta: null, rotulo: SEM_ROTULO, quando });
  assert.ok(Date.parse(segunda!.quando) >= Date.parse(estado().desde));

  // From 0.com to 200.com there is one too many: the cap of 200 pushes out whatever stood before,
  // and 0.com as well.
  registrarExternas(Array.from({ length: 201 }, (_, i) => ({ destino: `${i}.com` })));
  const { externas, total } = estado();
  assert.deepEqual([total, externas[0]?.destino, externas[199]?.destino], [200, '1.com', '200.com']);
});

/**
 * The PID 10000000 begins with 100 and must still not be taken for it. The \r gives the lines
 * their Windows endings.
 */
const NETSTAT = `
Active Connections\r
\r
  Proto  Local Address          Foreign Address        State           PID\r
  TCP    0.0.0.0:4399           0.0.0.0:0              LISTENING       100\r
  TCP    192.168.0.5:50001      93.184.216.34:443      ESTABLISHED     100\r
  TCP    192.168.0.5:50002      93.184.216.34:443      ESTABLISHED     10000000\r
  TCP    127.0.0.1:4318         127.0.0.1:50000        ESTABLISHED     200\r
  TCP    [2001:db8::5]:50003    [2001:db8::9]:443      SYN_SENT        200\r
  UDP    0.0.0.0:5353           *:*                                    100\r
`;

test('of a Windows listing our own sockets count, and those that talk to another machine', () => {
  const { sockets, externos } = analisarNetstat(NETSTAT, [100, 200]);
  assert.deepEqual(
    sockets.map(({ nome }) => nome),
    [
      '0.0.0.0:4399->0.0.0.0:0 (LISTENING)',
      '192.168.0.5:50001->93.184.216.34:443 (ESTABLISHED)',
      '127.0.0.1:4318->127.0.0.1:50000 (ESTABLISHED)',
      '[2001:db8::5]:50003->[2001:db8::9]:443 (SYN_SENT)',
      '0.0.0.0:5353 (UDP)',
    ],
  );
  assert.deepEqual(externos, [sockets[1], sockets[3]]);
  assert.deepEqual(sockets[4], {
    processo: 'pid 100',
    proto: 'UDP',
    local: '0.0.0.0:5353',
    remoto: '*:*',
    estado: '',
    nome: '0.0.0.0:5353 (UDP)',
  });
});

/**
 * The heading must be the very first line, as the parser drops just one. No single quote may
 * appear, because the fake program prints this text from inside single quotes.
 */
const LSOF = `COMMAND  PID USER   FD   TYPE DEVICE SIZE/OFF NODE NAME
node    4744 ana    19u  IPv4 128007      0t0  TCP 127.0.0.1:4318 (LISTEN)
node    4744 ana    20u  IPv4 128008      0t0  TCP *:4399 (LISTEN)
node    4744 ana    21u  IPv6 128009      0t0  TCP [::1]:50960->[::1]:4318 (ESTABLISHED)
node    4744 ana    22u  IPv4 128010      0t0  TCP 192.168.0.5:50961->93.184.216.34:443 (ESTABLISHED)
`;

test('the system is asked for the sockets of the engine and its children, and may not know', async () => {
  const pasta = join(pastaDeTeste(), 'programas');
  mkdirSync(pasta);
  const fingir = (programas: { [nome: string]: string }) => {
    for (const [nome, corpo] of Object.entries(programas)) {
      writeFileSync(join(pasta, nome), `#!/bin/sh\n${corpo}\n`);
      chmodSync(join(pasta, nome), 0o755);
    }
  };
  const path = process.env.PATH;
  // With this folder alone on PATH the real tools can't be found, and the scripts can name only
  // what the shell has built in.
  process.env.PATH = pasta;
  const eu = process.pid;
  const fora = { processo: 'node', nome: '192.168.0.5:50961->93.184.216.34:443 (ESTABLISHED)' };
  try {
    // This pgrep answers only when asked for the children of this very process; otherwise it ends
    // with status 1, and 77 and 78 would be missing below.
    fingir({ pgrep: `[ "$*" = "-P ${eu}" ] && printf '77\\n78\\n'`, lsof: `printf '%s' '${LSOF}'; exit 1` });
    const comando = `lsof -nP -a -i -p ${eu},77,78`;
    // Status 1 with an answer: one of the children has ended meanwhile.
    const cheia = await verificar();
    assert.ok(cheia.metodo === 'lsof');
    assert.deepEqual([cheia.comando, cheia.pids], [comando, [eu, 77, 78]]);
    assert.equal(cheia.sockets.length, 4);
    assert.deepEqual(cheia.externos, [fora]);

    fingir({ pgrep: 'exit 1', lsof: 'exit 1' });
    const vazia = await verificar();
    assert.ok(vazia.metodo === 'lsof');
    assert.deepEqual([vazia.pids, vazia.sockets, vazia.externos], [[eu], [], []]);

    fingir({ lsof: `echo "${'no permission '.repeat(20)}" >&2; exit 1` });
    const negada = await verificar();
    assert.ok(negada.metodo === 'indisponivel');
    assert.equal(negada.erro.length, 120);

    rmSync(join(pasta, 'lsof'));
    const ausente = await verificar();
    assert.ok(ausente.metodo === 'indisponivel');
    assert.equal(ausente.comando, `lsof -nP -a -i -p ${eu}`);

    fingir({ powershell: "printf '100\\r\\n200\\r\\n'", netstat: `printf '%s' '${NETSTAT}'` });
    const noWindows = await verificar({ ...MAQUINA, sistema: 'win32' });
    assert.ok(noWindows.metodo === 'netstat');
    // The findstr part is only for show: netstat runs alone, and its lines are filtered by PID in
    // the code.
    assert.equal(noWindows.comando, `netstat -ano | findstr " ${eu}" " 100" " 200"`);
    assert.equal(noWindows.externos.length, 2);
  } finally {
    process.env.PATH = path;
  }
});

test('the real listing shows what the engine has open', async (t) => {
  // The exit status doesn't matter here: error is set when the program can't be started.
  if ((await rodarPrograma('lsof', ['-v'])).error) return t.skip('no lsof here');
  const lista = await verificar();
  assert.ok(lista.metodo === 'lsof');
  assert.ok(lista.sockets.some(({ nome }) => nome === `127.0.0.1:${porta} (LISTEN)`));
});
