// The check of an exported file, as a task.

import { numero } from '../../comum/numeros.ts';
import { VOLUME_DA_REDE } from '../../comum/volume-da-rede.ts';
import type { OpcoesDeConferencia } from '../lib/analise/conferencia.ts';
import { Recusa } from '../lib/mesa/http.ts';
import { existe } from '../lib/sistema/existe.ts';
import { novaTarefa } from '../lib/sistema/tarefas.ts';
import { iniciarEmFilho } from './em-filho.ts';
import { caminhoDeMidia } from './recusar.ts';
import type { CorpoLido, Familia } from './rota.ts';

export const CONFERIR = {
  'POST /api/conferir': {
    async atender({ lerCorpo }) {
      // Read to the end before the task is made, so a refused request never shows up as a task.
      const pedido = await lerPedido(await lerCorpo());
      const tarefa = novaTarefa('cf', { tipo: 'conferir' });
      return iniciarEmFilho(tarefa, 'conferir', pedido);
    },
  },
} satisfies Familia;

/**
 * The order decides which refusal is seen: first the folder (403), then the file (404), then the
 * numbers (400).
 */
async function lerPedido(corpo: CorpoLido<'POST /api/conferir'>): Promise<OpcoesDeConferencia> {
  const arquivo = await caminhoDeMidia(corpo.arquivo);
  if (!(await existe(arquivo))) throw new Recusa(404, 'o arquivo exportado não existe mais');
  // What is no number reads as 0, which neither of the two may be.
  const alvoLufs = numero(corpo.alvoLufs ?? VOLUME_DA_REDE);
  // Absent and null mean the same, that no length is expected, and skip the test below. A 0 is no
  // such answer and is refused.
  const pedida = corpo.duracaoEsperada ?? null;
  const duracaoEsperada = pedida === null ? null : numero(pedida);
  // Both limits are allowed values. The text "alto" is caught by the upper one, as its 0 lies
  // above −5.
  if (alvoLufs < -40 || alvoLufs > -5 || (duracaoEsperada !== null && duracaoEsperada <= 0))
    throw new Recusa(400, 'alvoLufs deve ficar entre −40 e −5 e duracaoEsperada, quando vier, ser > 0');
  return { arquivo, alvoLufs, duracaoEsperada };
}
