// Has many files probed by a process of its own. Whoever starts a program stands still for some
// milliseconds with all its threads: the engine would hardly answer while a folder is looked through.

import type { InfoDaMidia } from '../../../../comum/api.ts';
import { iniciarScript } from '../../sistema/tarefas/filho.ts';
import { perguntar } from './perguntar.ts';

export type Pedido = { id: number; arquivo: string };
/** `info` as `perguntar` gives it. */
export type Resposta = { id: number; info?: InfoDaMidia | null | undefined };

type Sondador = {
  perguntar: typeof perguntar;
  /** When all questions are answered. */
  fechar: () => void;
};

export function abrirSondador(): Sondador {
  const esperas = new Map<number, (resposta?: Resposta) => void>();
  const filho = iniciarScript(new URL('./sondador.js', import.meta.url));
  filho.stdout?.resume();
  filho.stderr?.resume();
  filho.on('error', () => {});
  filho.on('message', (resposta: Resposta) => esperas.get(resposta.id)?.(resposta));
  filho.on('close', () => {
    for (const desistir of esperas.values()) desistir();
  });
  let perguntas = 0;
  return {
    async perguntar(arquivo) {
      const id = perguntas++;
      const resposta = await new Promise<Resposta | undefined>((resolver) => {
        esperas.set(id, resolver);
        filho.send({ id, arquivo } satisfies Pedido, (erro) => erro && resolver(undefined));
      });
      esperas.delete(id);
      // Without a response the process is gone.
      return resposta ? resposta.info : perguntar(arquivo);
    },
    fechar() {
      if (filho.connected) filho.disconnect();
    },
  };
}
