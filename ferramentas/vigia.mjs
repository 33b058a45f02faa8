// Ends a test file that gets nowhere, with the programs it started, and writes down which test was running.
// Node 20's --test-timeout can't do this: it limits a whole file, names no test, and sends a signal that a
// handler may swallow. The clock runs in a thread of its own, so an endless loop in a test can't stop it.

import { createRequire } from 'node:module';
import { relative } from 'node:path';
import { beforeEach } from 'node:test';
import { Worker } from 'node:worker_threads';

const RELOGIO = new URL('vigia-relogio.cjs', import.meta.url);
const { encerrarDescendentes } = createRequire(import.meta.url)('./vigia-relogio.cjs');

/**
 * Milliseconds in which some test must begin or end: before the first, while one runs, and after one.
 * They are many times what the slowest test takes, because the machine may be heavily loaded. What a test waits
 * for has a deadline of its own, long before.
 */
const PRAZOS = { antes: 600_000, noTeste: 600_000, depois: 180_000 };

/** Watches the tests of this process. If they get stuck, a line that says where is added to `relato`. */
export function vigiar(relato, outrosPrazos = {}) {
  const prazos = { ...PRAZOS, ...outrosPrazos };
  const arquivo = relative('dist', process.argv[1]).replace(/\.js$/, '.ts');
  const relogio = new Worker(RELOGIO, { workerData: { relato, arquivo }, execArgv: [] });
  relogio.unref();
  relogio.postMessage({ prazo: prazos.antes, onde: 'antes do primeiro teste' });

  const emCurso = new Set();
  const avisar = (ultimo) => {
    const nomes = Array.from(emCurso, (teste) => `"${teste.name}"`).join(', ');
    relogio.postMessage(
      emCurso.size > 0
        ? { prazo: prazos.noTeste, onde: `em ${nomes}` }
        : { prazo: prazos.depois, onde: `depois de "${ultimo.name}" (ficou algo aberto ou rodando?)` },
    );
  };
  beforeEach((teste) => {
    emCurso.add(teste);
    avisar(teste);
    // The signal fires however a test ends, whereas afterEach is left out when a test skips itself.
    teste.signal.addEventListener('abort', () => {
      emCurso.delete(teste);
      avisar(teste);
    });
  });
  // The runner waits for this file's output to close, which a program left running may hold open.
  process.on('exit', encerrarDescendentes);
}
