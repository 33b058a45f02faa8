// How a step of the recipe asks the engine: whatever goes wrong fails with a sentence, which ends the run.

import type { IdDeTarefa, RespostaErro, RespostaTarefa } from '../../comum/api.ts';
import { ultimasLinhas } from '../../comum/texto.ts';
import { APP } from '../app/estado.ts';
import { pedir, recusou } from '../app/motor.ts';
import { motivoDoDesfecho, seguirTarefa } from '../app/tarefas.ts';
import { T } from '../i18n.ts';

const INTERVALO = 900;
/** How much of a failed task's last words is told, unless its last line is longer. */
const LETRAS_DO_MOTIVO = 160;

export async function exigir<Resposta>(pedido: Promise<Resposta | RespostaErro>): Promise<Resposta> {
  const resposta = await pedido.catch(() => ({ erro: T('o motor não respondeu') }));
  if (recusou(resposta)) throw new Error(resposta.erro);
  return resposta;
}

/** What the task has brought. Once another project is open, nobody waits for it any longer, and it is cancelled. */
export async function esperarTarefa<Resultado extends object>(
  id: IdDeTarefa<Resultado>,
): Promise<RespostaTarefa<Resultado> & Resultado> {
  const { abertura } = APP;
  const enquanto = (): boolean => APP.abertura === abertura;
  const desfecho = await seguirTarefa(id, { intervalo: INTERVALO, falhas: 1, enquanto });
  if (desfecho.fim === 'pronto') return desfecho.tarefa;
  if (desfecho.fim === 'demorou') {
    // One that has ended meanwhile can't be.
    void pedir('POST /api/cancelar', { id }).catch(() => {});
    throw new Error(T('outro projeto foi aberto — o resultado não entrou'));
  }
  // The reason comes last, after what the task has said of its progress.
  throw new Error(ultimasLinhas(motivoDoDesfecho(desfecho), LETRAS_DO_MOTIVO));
}
