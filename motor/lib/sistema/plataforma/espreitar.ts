// Asks folders whether they can be listed, in a process of its own. A disk may never answer, and a process
// that has asked it can't even end: Node waits for its threads.

import { spawn } from 'node:child_process';

/** Hears of the folder with the number `i` when it answers. */
export type AoResponder = (i: number, listavel: boolean) => void;

/** Run with a thread for each folder. Without the engine nobody wants to know, and only a kill ends the wait. */
const PERGUNTA = `
  process.on('disconnect', () => process.kill(process.pid, 'SIGKILL')).channel.unref();
  process.send([-1, false]);
  process.argv.slice(1).forEach((pasta, i) =>
    require('node:fs').readdir(pasta, (erro) => process.send([i, !erro])));`;

/**
 * Done when all have answered, or `espera` milliseconds after the question: on a busy machine the process itself
 * takes its time to start. Later answers are still told.
 */
export function espreitar(
  pastas: readonly string[],
  aoResponder: AoResponder,
  espera: number,
): Promise<void> {
  const filho = spawn(process.execPath, ['-e', PERGUNTA, ...pastas], {
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    env: { ...process.env, ELECTRON_RUN_AS_NODE: '1', UV_THREADPOOL_SIZE: String(pastas.length) },
    windowsHide: true,
  });
  const faltam = new Set(pastas.keys());
  const responder = (i: number, listavel: boolean): void => {
    if (faltam.delete(i)) aoResponder(i, listavel);
  };
  return new Promise((resolver) => {
    let relogio: NodeJS.Timeout | undefined;
    const desistir = (): void => {
      // Nobody waits for the rest, also not at the end of this process.
      filho.unref();
      filho.channel?.unref();
      resolver();
    };
    // The first message says that the questions are being asked.
    filho.on('message', ([i, listavel]: [number, boolean]) => {
      relogio ??= setTimeout(desistir, espera);
      responder(i, listavel);
    });
    const acabar = (): void => {
      clearTimeout(relogio);
      for (const i of faltam) responder(i, false);
      resolver();
    };
    filho.on('error', acabar).on('close', acabar);
  });
}
