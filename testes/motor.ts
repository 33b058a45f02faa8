// Starts the real engine server for tests, in the home that the test process has.

import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { FIOS } from '../app/filhos.ts';
import type { MotorPronto } from '../comum/api.ts';
import { esperar } from './esperar.ts';

export type Motor = {
  processo: ChildProcess;
  porta: number;
  /** What it has written so far, to either output. */
  texto: () => string;
  /** A request as the page sends it. `corpo` makes it a POST of JSON. */
  pedir: (caminho: string, corpo?: unknown) => Promise<Response>;
  parar: () => Promise<void>;
};

export const PAINEL = fileURLToPath(new URL('../motor/painel.js', import.meta.url));

export async function subirMotor(env: NodeJS.ProcessEnv = {}, args = ['--porta=0']): Promise<Motor> {
  const processo = fork(PAINEL, args, { env: { ...FIOS, ...process.env, ...env }, silent: true });
  let texto = '';
  for (const saida of [processo.stdout!, processo.stderr!])
    saida.setEncoding('utf8').on('data', (parte: string) => {
      texto += parte;
    });
  const fim = once(processo, 'close');
  const mensagem: Promise<MotorPronto[]> = once(processo, 'message');
  // An engine left running would keep the test's process from ending.
  const esperarOuMatar = <T>(oQue: string, sinal: Promise<T>): Promise<T> =>
    esperar(() => `${oQue}; it wrote:\n${texto}`, sinal).catch((erro) => {
      processo.kill('SIGKILL');
      throw erro;
    });
  const [pronto] = await esperarOuMatar(
    'the engine to be ready',
    Promise.race([
      mensagem,
      fim.then(([codigo]) => {
        throw new Error(`the engine ended with code ${codigo} before it was ready:\n${texto}`);
      }),
    ]),
  );
  const { porta } = pronto!;
  return {
    processo,
    porta,
    texto: () => texto,
    pedir: (caminho, corpo) =>
      fetch(`http://127.0.0.1:${porta}${caminho}`, {
        headers: { 'X-Quobrin': '1' },
        ...(corpo === undefined ? {} : { method: 'POST', body: JSON.stringify(corpo) }),
      }),
    async parar() {
      processo.kill();
      await esperarOuMatar('the engine to end', fim);
    },
  };
}
