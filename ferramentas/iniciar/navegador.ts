// Quobrin without a window of its own: the engine, and its page in the system's browser.

import { fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { FIOS } from '../../app/filhos.ts';
import { ehArquivo, enderecoDaMesa, enderecoDoMotor, pedidoDe } from '../../app/pedido.ts';
import type { CascaAbreArquivo, MotorPronto } from '../../comum/api.ts';
import { relatorio } from '../../motor/lib/programas/requisitos.ts';
import { abrir, EH_WIN } from '../../motor/lib/sistema/plataforma.ts';
import { suportarFimDoTerminal } from '../../motor/lib/sistema/terminal.ts';

const PAINEL = fileURLToPath(new URL('../../motor/painel.js', import.meta.url));

/** The process ends when the engine does. */
export async function abrirNoNavegador(args: readonly string[], aoAbrir: () => void): Promise<void> {
  const motor = fork(PAINEL, args, {
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    env: { ...FIOS, ...process.env },
  });
  suportarFimDoTerminal();
  // The engine ends its exports before it goes, and this process after it. A signal would do on Unix only.
  const encerrar = (): void => {
    if (motor.connected) motor.disconnect();
  };
  for (const sinal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(sinal, encerrar);
  quandoNpmSair(encerrar);
  motor.on('exit', (codigo) => process.exit(codigo ?? 1));

  const ambiente = relatorio();
  const [pronto]: MotorPronto[] = await once(motor, 'message');
  if (!motor.connected) return;
  const pedido = pedidoDe(args, process.cwd());
  if (ehArquivo(pedido)) motor.send({ abrir: pedido } satisfies CascaAbreArquivo);
  const doMotor = enderecoDoMotor(pronto!.porta);
  // The app's window begins on the person's projects by itself; a browser's page does when it is asked to.
  const endereco = pedido ? enderecoDaMesa(doMotor, pedido) : `${doMotor}/#inicio=1`;
  const aberto = navegadorAbriu(endereco);
  console.log(`${await ambiente}\n\nQuobrin: ${endereco}\nCtrl+C encerra.`);
  aoAbrir();
  if (!(await aberto)) console.log('\nO navegador não abriu sozinho: abra nele o endereço acima.');
}

/**
 * A signal that reaches npm alone ends npm and its shell, and tells this process nothing. The engine left behind
 * would keep its port, and at the next one the browser has none of the person's drafts.
 */
function quandoNpmSair(fim: () => void): void {
  if (!process.env.npm_lifecycle_event) return;
  const casca = process.ppid;
  setInterval(() => process.ppid !== casca && fim(), 1000).unref();
}

/** Some systems answer only when the browser is closed again. */
function navegadorAbriu(endereco: string): Promise<boolean> {
  return once(abrir(endereco), 'exit').then(
    // The explorer ends with 1 also when all went well.
    ([codigo]) => codigo === 0 || EH_WIN,
    () => false,
  );
}
