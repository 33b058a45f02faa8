// Work that the engine does for clips while the person goes on editing, and the edit that its result makes.

import type { IdDeTarefa } from '../../comum/api.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { aviso, estadoPassageiro } from '../app/aviso.ts';
import { mudar } from '../app/historico.ts';
import { seguirTarefa } from '../app/tarefas.ts';
import { alvoDe, paraEditarJuntos } from '../cortes/alvo.ts';
import { comRotulo, T } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';

/** Its texts are Portuguese, and translated when shown. */
export type TarefaDoClipe<Resultado extends object> = {
  /** Null when the engine refused, and the person has been told why. */
  iniciar(caminho: string): Promise<IdDeTarefa<Resultado> | null>;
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

/**
 * The engine works on each of their files once, and its results become one edit. Resolved when the work has ended, in
 * whichever way; the person has been told how.
 */
export async function rodarNosClipes<Resultado extends object>(
  clipes: readonly Clipe[],
  tarefa: TarefaDoClipe<Resultado>,
): Promise<void> {
  const alvos = clipes.map(alvoDe);
  const prontos = new Map<string, Resultado>();
  const motivos: string[] = [];
  const arquivos = [...new Set(clipes.map(({ caminho }) => caminho))];
  for (const caminho of arquivos) {
    const desfecho = await esperarResultado(tarefa, caminho);
    if (typeof desfecho !== 'string') prontos.set(caminho, desfecho);
    else if (desfecho)
      motivos.push(arquivos.length > 1 ? comRotulo(nomeDoArquivo(caminho), desfecho) : desfecho);
  }
  const lugares = prontos.size
    ? await paraEditarJuntos(alvos.filter(({ caminho }) => prontos.has(caminho)))
    : [];
  if (lugares.length) {
    mudar(tarefa.passo, () => {
      for (const { clipe } of lugares) tarefa.gravar(clipe, prontos.get(clipe.caminho)!);
    });
    motivos.unshift(T(tarefa.feito));
  }
  if (motivos.length) aviso(motivos.join(' · '), prontos.size < arquivos.length ? 'erro' : '');
}

/** A text says why there is none; it is empty when the person knows. */
async function esperarResultado<Resultado extends object>(
  tarefa: TarefaDoClipe<Resultado>,
  caminho: string,
): Promise<Resultado | string> {
  let calar = estadoPassageiro(T(tarefa.andamento));
  const id = await tarefa.iniciar(caminho);
  if (!id) return '';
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
  return motivo || T(tarefa.falhou);
}
