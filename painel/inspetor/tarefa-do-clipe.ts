// Work that the engine does for one clip while the person goes on editing, and the edit that its result makes.

import type { IdDeTarefa } from '../../comum/api.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { aviso, estadoPassageiro } from '../app/aviso.ts';
import { mudar } from '../app/historico.ts';
import { seguirTarefa } from '../app/tarefas.ts';
import { alvoDe, paraEditar } from '../cortes/alvo.ts';
import { T } from '../i18n.ts';

/** Its texts are Portuguese, and translated when shown. */
export type TarefaDoClipe<Resultado extends object> = {
  /** Null when the engine refused, and the person has been told why. */
  iniciar(): Promise<IdDeTarefa<Resultado> | null>;
  /** Milliseconds between two reads of the task. */
  intervalo: number;
  /** For the status line; with `comProgresso` the percentage follows it. */
  andamento: string;
  comProgresso?: boolean;
  /** The undo step's name, and its change. */
  passo: string;
  gravar(c: Clipe, resultado: Resultado): void;
  /** The toast after the edit, and after a failure that the engine didn't explain. */
  feito: string;
  falhou: string;
};

/** Resolved when the work has ended, in whichever way; the person has been told how. */
export async function rodarNoClipe<Resultado extends object>(
  clipe: Clipe,
  tarefa: TarefaDoClipe<Resultado>,
): Promise<void> {
  const alvo = alvoDe(clipe);
  const resultado = await esperarResultado(tarefa);
  const lugar = resultado && (await paraEditar(alvo));
  if (!lugar) return;
  mudar(tarefa.passo, () => tarefa.gravar(lugar.clipe, resultado));
  aviso(T(tarefa.feito));
}

async function esperarResultado<Resultado extends object>(
  tarefa: TarefaDoClipe<Resultado>,
): Promise<Resultado | null> {
  let calar = estadoPassageiro(T(tarefa.andamento));
  const id = await tarefa.iniciar();
  if (!id) return null;
  const desfecho = await seguirTarefa(id, {
    intervalo: tarefa.intervalo,
    aoAndar({ progresso }) {
      if (tarefa.comProgresso) calar = estadoPassageiro(`${T(tarefa.andamento)} ${progresso} %`);
    },
  });
  calar();
  if (desfecho.fim === 'pronto') return desfecho.tarefa;
  const motivo =
    'tarefa' in desfecho ? desfecho.tarefa.log.trim().split('\n').at(-1) : T('o motor não respondeu');
  aviso(motivo || T(tarefa.falhou), 'erro');
  return null;
}
