// How a step of the recipe asks the engine: whatever goes wrong fails with a sentence, which ends the run.

import type { IdDeTarefa, RespostaErro, RespostaTarefa } from '../../comum/api.ts';
import { recusou } from '../app/motor.ts';
import { motivoDoDesfecho, seguirTarefa } from '../app/tarefas.ts';
import { T } from '../i18n.ts';

const INTERVALO = 900;
/** How much of a failed task's last words is told. */
const LETRAS_DO_MOTIVO = 160;

export async function exigir<Resposta>(pedido: Promise<Resposta | RespostaErro>): Promise<Resposta> {
  const resposta = await pedido.catch(() => ({ erro: T('o motor não respondeu') }));
  if (recusou(resposta)) throw new Error(resposta.erro);
  return resposta;
}

/** What the task has brought. */
export async function esperarTarefa<Resultado extends object>(
  id: IdDeTarefa<Resultado>,
): Promise<RespostaTarefa<Resultado> & Resultado> {
  const desfecho = await seguirTarefa(id, { intervalo: INTERVALO, falhas: 1 });
  if (desfecho.fim === 'pronto') return desfecho.tarefa;
  throw new Error(motivoDoDesfecho(desfecho).slice(-LETRAS_DO_MOTIVO));
}
