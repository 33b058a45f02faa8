// One tool of the agent interface as a task of the engine: it runs in a child of its own, which a cancel ends whole.

import { comecoDe } from '../../../comum/texto.ts';
import { seguirFilho } from '../sistema/tarefas/rodar.ts';
import { LETRAS_DO_MOTIVO } from '../sistema/tarefas/trabalho.ts';
import { concluir, iniciarScript, type Tarefa, terminar } from '../sistema/tarefas.ts';

/** The argument that makes the agent interface's program run one tool and end. */
export const MODO_FILHO = '--ferramenta';

/** The message that it waits for. Without folders the call may touch every file. */
export type PedidoAoFilho = {
  nome: string;
  args: unknown;
  pastas: readonly string[] | null;
  manterFilmes?: boolean;
  /** The agent for which the server calls. */
  agente?: string | undefined;
  /** What it knows of the project: see `mcp/chamada.ts`. */
  contado?: unknown;
  mostrados?: unknown;
};

const SERVIDOR = new URL('../../../mcp/servidor.js', import.meta.url);
const LETRAS_DA_QUEIXA = 160;

/** The task ends with the tool's `resultado`, or with the reason in `erro`. */
export function rodarFerramenta(tarefa: Tarefa, pedido: PedidoAoFilho, parou: string): Promise<void> {
  return seguirFilho<unknown>(tarefa, () => iniciarScript(SERVIDOR, [MODO_FILHO]), {
    pedido,
    parou: (_, queixa) => parou + (queixa && ` (${queixa.slice(-LETRAS_DA_QUEIXA)})`),
    progresso: (porcento) => porcento,
    falhar: (motivo) => terminar(tarefa, 'falhou', { erro: comecoDe(motivo, LETRAS_DO_MOTIVO) }),
    concluir: (resultado) => concluir(tarefa, { resultado }),
  });
}
