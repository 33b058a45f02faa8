// How a route hands its task to the worker and answers at once.

import type { RespostaNovaTarefa } from '../../comum/api.ts';
import { rodarEmFilho, type Tarefa } from '../lib/sistema/tarefas.ts';
import type { TAREFAS } from '../trabalhador/tabela.ts';

type Trabalhos = typeof TAREFAS;
type Resultado<Tipo extends keyof Trabalhos> = Awaited<ReturnType<Trabalhos[Tipo]>>;

/**
 * Starts `rodarEmFilho` and gives the route's answer, whose type carries what the task will show: the
 * compiler holds that against the route's row.
 */
export function iniciarEmFilho<Tipo extends keyof Trabalhos, Mostrado extends object = Resultado<Tipo>>(
  tarefa: Tarefa,
  tipo: Tipo,
  args: Parameters<Trabalhos[Tipo]>[0],
  aoFim?: (resultado: Resultado<Tipo>) => Mostrado,
): RespostaNovaTarefa<NoInfer<Mostrado>> {
  void rodarEmFilho(tarefa, tipo, args, aoFim);
  return { id: tarefa.id };
}
