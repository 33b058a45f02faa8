// Indexing as a task of the engine. It may take hours: a process of its own listens, and can be cancelled.

import type { ResumoDoAcervo } from '../../../../comum/api.ts';
import { criarFila } from '../../../../comum/fila.ts';
import { endurecerDados } from '../../sistema/plataforma.ts';
import { receber } from '../../sistema/tarefas/rodar.ts';
import type { MensagemDoTrabalho, PedidoDeTrabalho } from '../../sistema/tarefas/trabalho.ts';
import { anotar, iniciarScript, novaTarefa, type Tarefa, terminar } from '../../sistema/tarefas.ts';

const TRABALHADOR = new URL('../../../trabalhador.js', import.meta.url);

const naFila = criarFila();

/** One run listens at a time; those that wait have their process already, so that they can be cancelled. */
export function indexarEmFilho(pastas: readonly string[]): Tarefa {
  const processo = iniciarScript(TRABALHADOR);
  const tarefa = novaTarefa('ix', { tipo: 'acervo', inicio: Date.now() });
  tarefa.situacao = { estado: 'rodando', processo };
  processo.stdout?.resume();
  processo.stderr?.setEncoding('utf8').on('data', (texto: string) => anotar(tarefa, texto));
  processo.on('error', (erro) => anotar(tarefa, `não consegui iniciar a tarefa: ${erro.message}\n`));
  processo.on('message', (mensagem) =>
    receber(tarefa, mensagem as MensagemDoTrabalho<ResumoDoAcervo>, {
      progresso: (fracao) => fracao,
      falhar: (motivo) => anotar(tarefa, motivo),
      concluir: (resultado) => encerrar(tarefa, 'pronto', { resultado }),
    }),
  );
  const fim = new Promise<void>((resolver) => {
    processo.on('close', () => {
      encerrar(tarefa, 'erro');
      // What was said is nobody else's business.
      endurecerDados();
      resolver();
    });
  });
  void naFila(() => {
    processo.send({ tipo: 'indexar', args: { pastas } } satisfies PedidoDeTrabalho, () => {});
    return fim;
  });
  return tarefa;
}

function encerrar(tarefa: Tarefa, estado: 'pronto' | 'erro', campos: object = {}): void {
  terminar(tarefa, estado, { ...campos, fim: Date.now() });
}
