// Quobrin without a window of its own: the engine, and its page in the system's browser.

import { fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { ehArquivo, enderecoDaMesa, enderecoDoMotor, pedidoDe } from '../../app/pedido.ts';
import type { CascaAbreArquivo, MotorPronto } from '../../comum/api.ts';
import { abrir, relatorio } from '../../motor/lib/plataforma.ts';

const PAINEL = fileURLToPath(new URL('../../motor/painel.js', import.meta.url));

/** The process ends when the engine does. */
export async function abrirNoNavegador(args: readonly string[]): Promise<void> {
  const motor = fork(PAINEL, args, { stdio: ['ignore', 'ignore', 'inherit', 'ipc'] });
  // The engine ends its exports before it goes, and this process after it. A signal would do on Unix only.
  for (const sinal of ['SIGINT', 'SIGTERM', 'SIGHUP'])
    process.on(sinal, () => {
      if (motor.connected) motor.disconnect();
    });
  motor.on('exit', (codigo) => process.exit(codigo ?? 1));

  const mensagem: Promise<MotorPronto[]> = once(motor, 'message');
  console.log(await relatorio());
  const [pronto] = await mensagem;
  if (!motor.connected) return;
  const pedido = pedidoDe(args, process.cwd());
  if (ehArquivo(pedido)) motor.send({ abrir: pedido } satisfies CascaAbreArquivo);
  const endereco = enderecoDaMesa(enderecoDoMotor(pronto!.porta), pedido);
  abrir(endereco);
  console.log(`\nQuobrin: ${endereco}\nCtrl+C encerra.`);
}
