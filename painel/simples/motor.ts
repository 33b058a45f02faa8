// How a step of the recipe asks the engine: whatever goes wrong fails with a sentence, which ends the run.

import type { IdDeTarefa, RespostaErro, RespostaTarefa } from '../../comum/api.ts';
import { ultimasLinhas } from '../../comum/texto.ts';
import { APP } from '../app/estado.ts';
import { pedir, recusou } from '../app/motor.ts';
import { motivoDoDesfecho, seguirTarefa } from '../app/tarefas.ts';
import { clipesDoProjeto } from '../cortes/alvo.ts';
import { T } from '../i18n.ts';

const INTERVALO = 900;
/** How much of a failed task's last words is told, unless its last line is longer. */
const LETRAS_DO_MOTIVO = 160;

export async function exigir<Resposta>(pedido: Promise<Resposta | RespostaErro>): Promise<Resposta> {
  const resposta = await pedido.catch(() => ({ erro: T('o motor não respondeu') }));
  if (recusou(resposta)) throw new Error(resposta.erro);
  return resposta;
}

/**
 * What it returns tells why the film that is open now no longer is: another project was opened, or another film took the
 * place of all its clips. It is empty until then, also while the film is, since an undo may bring the clips back.
 */
export function vigiarFilme(): () => string {
  const porQueSaiu = vigiarProjeto();
  const eram = new Set(arquivosDoFilme());
  return () => {
    const sao = arquivosDoFilme();
    const trocado = sao.length > 0 && !sao.some((caminho) => eram.has(caminho));
    return porQueSaiu() || (trocado ? T('o clipe saiu do projeto — o resultado não entrou') : '');
  };
}

/** What the task has brought. Once `porQueSaiu` tells why its film is gone, nobody waits for it any longer, and it is cancelled. */
export async function esperarTarefa<Resultado extends object>(
  id: IdDeTarefa<Resultado>,
  porQueSaiu = vigiarProjeto(),
): Promise<RespostaTarefa<Resultado> & Resultado> {
  const desfecho = await seguirTarefa(id, { intervalo: INTERVALO, falhas: 1, enquanto: () => !porQueSaiu() });
  if (desfecho.fim === 'pronto') return desfecho.tarefa;
  if (desfecho.fim === 'demorou') {
    // One that has ended meanwhile can't be.
    void pedir('POST /api/cancelar', { id }).catch(() => {});
    throw new Error(porQueSaiu());
  }
  // The reason comes last, after what the task has said of its progress.
  throw new Error(ultimasLinhas(motivoDoDesfecho(desfecho), LETRAS_DO_MOTIVO));
}

function vigiarProjeto(): () => string {
  const { abertura } = APP;
  return () => (APP.abertura === abertura ? '' : T('outro projeto foi aberto — o resultado não entrou'));
}

/** The recipe's music stays when another film takes the place of this one. */
function arquivosDoFilme(): string[] {
  return clipesDoProjeto().flatMap(({ clipe }) => (clipe._simplesMusica ? [] : clipe.caminho));
}
