// How the page follows and cancels long work, and how the app learns that some is still going on.

import type { RespostaOcupado, RespostaOk, RespostaTarefa } from '../../comum/api.ts';
import { corpoDe, responder } from '../lib/mesa/http.ts';
import { cancelarTarefa, emCurso, type Tarefa, tarefas } from '../lib/sistema/tarefas.ts';
import type { Rota } from './rota.ts';

export const TAREFAS: readonly Rota[] = [
  {
    caminho: '/api/ocupado',
    metodo: 'GET',
    atender(_, resposta) {
      const lista = emCurso().map(({ id, campos: { tipo, saida } }) => ({
        id,
        tipo: tipo ?? (saida ? 'render' : 'tarefa'),
        saida: saida || null,
      }));
      responder(resposta, 200, { rodando: lista.length, tarefas: lista } satisfies RespostaOcupado);
    },
  },
  {
    caminho: '/api/cancelar',
    metodo: 'POST',
    async atender({ req }, resposta) {
      const { id } = await corpoDe(req);
      if (typeof id === 'string' && (await cancelarTarefa(id)))
        responder(resposta, 200, { ok: true } satisfies RespostaOk);
      else responder(resposta, 404, { erro: 'tarefa não existe' });
    },
  },
  {
    caminho: '/api/tarefa',
    atender({ query }, resposta) {
      const tarefa = tarefas.get(query.get('id') ?? '');
      if (tarefa) responder(resposta, 200, respostaDe(tarefa));
      else responder(resposta, 404, { erro: 'não existe' });
    },
  },
];

function respostaDe({ campos, situacao, progresso, log }: Tarefa): RespostaTarefa {
  // The handle of the child process stays here.
  const fim = situacao.estado === 'rodando' ? { estado: situacao.estado } : situacao;
  return { ...campos, ...fim, progresso, log: log.slice(-6).join('').trimEnd().slice(-400) };
}
