// Waits for a clip that is being generated, also for one that was asked for before the page was loaded.

import type { FaseDoVeo, IdDeTarefa, VideoGerado } from '../../comum/api.ts';
import { aviso, estado } from '../app/aviso.ts';
import { type Esperas, PODE_ESTAR_PRONTO } from '../app/esperas.ts';
import { APP } from '../app/estado.ts';
import { seguirTarefa } from '../app/tarefas.ts';
import { chave, T } from '../i18n.ts';
import { entregar } from './entrega.ts';

export type Fim = { fim: 'pronto'; tarefa: VideoGerado } | { fim: 'falhou'; motivo: string };

export const CONTINUA = chave('o vídeo continua sendo gerado e entra na linha do tempo quando ficar pronto');

const INTERVALO = 1500;

const FASES: Readonly<Record<FaseDoVeo, string>> = {
  pedindo: chave('pedindo ao Google…'),
  gerando: chave('gerando — leva de 30 s a alguns minutos…'),
  baixando: chave('baixando o vídeo…'),
  pronto: chave('pronto'),
};

const PERDIDA = chave(
  'o Quobrin foi reiniciado e perdeu esta geração — o Google pode tê-la cobrado, e ela conta no gasto de hoje',
);

export async function seguir(
  id: IdDeTarefa<VideoGerado>,
  mostrar: (fase: string, porcento: number) => void,
  perdida: string = PERDIDA,
): Promise<Fim> {
  mostrar(T(FASES.pedindo), 0);
  const desfecho = await seguirTarefa(id, {
    intervalo: INTERVALO,
    // The clip is paid for, so nobody gives it up.
    falhas: Number.POSITIVE_INFINITY,
    aoAndar: ({ fase = 'gerando', progresso }) => mostrar(T(FASES[fase]), progresso),
  });
  if (desfecho.fim === 'pronto') return desfecho;
  const motivo = 'tarefa' in desfecho ? desfecho.tarefa.erro || T('a geração falhou') : T(perdida);
  return { fim: 'falhou', motivo };
}

/** The page that asked for the clip is gone. */
export async function retomar({ id, projeto }: Esperas['veo']): Promise<void> {
  estado(T(CONTINUA));
  const desfecho = await seguir(id, () => {}, PODE_ESTAR_PRONTO);
  if (desfecho.fim === 'falhou') aviso(desfecho.motivo, 'erro');
  else await entregar(desfecho.tarefa, () => projeto !== '' && APP.arquivoProjeto === projeto);
}
