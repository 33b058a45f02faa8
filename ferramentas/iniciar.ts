// What `npm start` runs after the set-up: the engine, and its address to open in a browser. Arguments
// go to the engine (`npm start -- --porta=5000`).

import { fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import type { MotorPronto } from '../comum/api.ts';
import { relatorio } from '../motor/lib/plataforma.ts';

const PAINEL = fileURLToPath(new URL('../motor/painel.js', import.meta.url));

const motor = fork(PAINEL, process.argv.slice(2), { stdio: ['ignore', 'ignore', 'inherit', 'ipc'] });
// The engine ends its exports before it goes, and this process after it. A signal would do on Unix only.
for (const sinal of ['SIGINT', 'SIGTERM', 'SIGHUP'])
  process.on(sinal, () => {
    if (motor.connected) motor.disconnect();
  });
motor.on('exit', (codigo) => process.exit(codigo ?? 1));

const mensagem: Promise<MotorPronto[]> = once(motor, 'message');
console.log(await relatorio());
const [pronto] = await mensagem;
// The number, not "localhost": the browser keeps the page's data by address, and the app uses this one.
console.log(`\nQuobrin: http://127.0.0.1:${pronto?.porta}\nCtrl+C encerra.`);
