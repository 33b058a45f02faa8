// The watchdog's thread, which ends the test file when a deadline passes. Every test file starts one, so
// this is CommonJS and loads little: as an ES module beside the test runner it took more than twice as long.

const { isMainThread, parentPort, workerData } = require('node:worker_threads');

/** Tests change the search path, and `ps` must still be found. */
const AMBIENTE = { ...process.env };

if (!isMainThread) marcarTempo(workerData);

module.exports = { encerrarDescendentes };

function marcarTempo({ relato, arquivo }) {
  let alarme;
  parentPort.on('message', ({ prazo, onde }) => {
    clearTimeout(alarme);
    alarme = setTimeout(() => {
      require('node:fs').appendFileSync(relato, `✖ ${arquivo} ficou ${prazo / 1000} s parado ${onde}\n`);
      if (process.platform === 'win32') rodar('taskkill', ['/PID', String(process.pid), '/T', '/F']);
      encerrarDescendentes();
      process.kill(process.pid, 'SIGKILL');
    }, prazo);
  });
}

/** Follows the parents' numbers, because the engine gives each of its programs a process group of its own. */
function encerrarDescendentes() {
  if (process.platform === 'win32') return;
  const { stdout } = rodar('ps', ['-A', '-o', 'pid=', '-o', 'ppid='], {
    encoding: 'utf8',
    env: AMBIENTE,
  });
  const processos = Array.from((stdout ?? '').matchAll(/(\d+) +(\d+)/g), (par) => par.slice(1).map(Number));
  const abaixoDe = (pai) =>
    processos.filter(([, ppid]) => ppid === pai).flatMap(([pid]) => [pid, ...abaixoDe(pid)]);
  for (const pid of abaixoDe(process.pid)) {
    try {
      process.kill(pid, 'SIGKILL');
    } catch {
      // The process has ended meanwhile, as `ps` itself always has.
    }
  }
}

function rodar(programa, args, opcoes) {
  return require('node:child_process').spawnSync(programa, args, opcoes);
}
