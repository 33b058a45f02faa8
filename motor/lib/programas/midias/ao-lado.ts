// Runs ffprobe for many files from a process of its own. Whoever starts a program stands still for some
// milliseconds with all its threads: the engine would hardly answer while a folder is looked through.

import { iniciarScript } from '../../sistema/tarefas/filho.ts';
import { type Pergunta, probe } from '../ff.ts';

export type Pedido = { id: number; arquivo: string; pergunta: Pergunta };
/** `saida` is ffprobe's standard output, empty when it failed. */
export type Resposta = { id: number; saida: string };

export type Sondador = {
  probe: (arquivo: string, pergunta: Pergunta) => Promise<string>;
  /** When all questions are answered. */
  fechar: () => void;
};

export function abrirSondador(): Sondador {
  const esperas = new Map<number, (saida?: string) => void>();
  const filho = iniciarScript(new URL('./sondador.js', import.meta.url));
  filho.stdout?.resume();
  filho.stderr?.resume();
  filho.on('error', () => {});
  filho.on('message', ({ id, saida }: Resposta) => esperas.get(id)?.(saida));
  filho.on('close', () => {
    for (const desistir of esperas.values()) desistir();
  });
  let perguntas = 0;
  return {
    async probe(arquivo, pergunta) {
      const id = perguntas++;
      const saida = await new Promise<string | undefined>((resolver) => {
        esperas.set(id, resolver);
        filho.send({ id, arquivo, pergunta } satisfies Pedido, (erro) => erro && resolver(undefined));
      });
      esperas.delete(id);
      // Without an answer the process is gone.
      return saida ?? probe(arquivo, pergunta);
    },
    fechar() {
      if (filho.connected) filho.disconnect();
    },
  };
}
