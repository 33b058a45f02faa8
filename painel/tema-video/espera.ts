// Waits for the projects of a topic, also for those that were asked for before the page was loaded.

import type { VideoDoTema } from '../../comum/api.ts';
import { aviso, estado } from '../app/aviso.ts';
import { type Esperas, PODE_ESTAR_PRONTO } from '../app/esperas.ts';
import { seguirTarefa } from '../app/tarefas.ts';
import { chave, T } from '../i18n.ts';
import { mostrarPronto } from './pronto.ts';

export const MONTANDO = chave('montando — narração, material e legenda levam alguns minutos…');

const INTERVALO = 1500;

/** The result, or the sentence that tells why there is none. */
export async function seguir(
  id: Esperas['tema']['id'],
  aoAndar: () => void,
  perdida: string = chave('a montagem falhou'),
): Promise<VideoDoTema | string> {
  const desfecho = await seguirTarefa(id, {
    intervalo: INTERVALO,
    falhas: Number.POSITIVE_INFINITY,
    aoAndar,
  });
  if (!('tarefa' in desfecho)) return T(perdida);
  const { resultado, erro } = desfecho.tarefa;
  return desfecho.fim === 'pronto' && resultado?.projetos ? resultado : erro || T('a montagem falhou');
}

/** The page that asked for them is gone, and the person may be at other work. */
export async function retomar({ id }: Esperas['tema']): Promise<void> {
  estado(T(MONTANDO));
  const video = await seguir(id, () => {}, PODE_ESTAR_PRONTO);
  if (typeof video === 'string') aviso(video, 'erro');
  else await mostrarPronto(video, false);
}
