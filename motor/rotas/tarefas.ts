// How the page follows and cancels long work, and how the app learns that some is still going on.

import type { RespostaTarefa } from '../../comum/api.ts';
import { limitar } from '../../comum/numeros.ts';
import { fimDe, ultimasLinhas } from '../../comum/texto.ts';
import { gravacoesEmCurso } from '../lib/gravacao/ocupado.ts';
import { cancelarTarefa, emCurso, LETRAS_DO_MOTIVO, type Tarefa, tarefas } from '../lib/sistema/tarefas.ts';
import { type Familia, Negativa } from './rota.ts';

const NAO_PAROU =
  'não consegui parar a tarefa: o sistema não deixou encerrar o programa, e ela continua — tente de novo';

export const TAREFAS = {
  'GET /api/ocupado': {
    soGet: true,
    atender() {
      const lista = emCurso().map(({ id, campos: { tipo, saida } }) => ({
        id,
        tipo: tipo ?? (saida ? 'render' : 'tarefa'),
        saida: saida || null,
      }));
      const tudo = [...lista, ...gravacoesEmCurso()];
      return { rodando: tudo.length, tarefas: tudo };
    },
  },
  'POST /api/cancelar': {
    async atender({ lerCorpo }) {
      const { id } = await lerCorpo();
      const fim = typeof id === 'string' ? await cancelarTarefa(id) : 'inexistente';
      if (fim === 'inexistente') return new Negativa(404, { erro: 'tarefa não existe' });
      if (fim === 'resiste') return new Negativa(500, { erro: NAO_PAROU });
      return { ok: true };
    },
  },
  'GET /api/tarefa': {
    atender({ query }) {
      const tarefa = tarefas.get(query.get('id') ?? '');
      if (tarefa) return respostaDe(tarefa);
      return new Negativa(404, { erro: 'não existe' });
    },
  },
} satisfies Familia;

function respostaDe({ campos, situacao, progresso, log }: Tarefa): RespostaTarefa {
  // The handle of the child process stays here.
  const fim = situacao.estado === 'rodando' ? { estado: situacao.estado } : situacao;
  // The reason that a worker gives for its failure comes whole: it may hold a command that is to be typed.
  const falhou = situacao.estado === 'falhou' || situacao.estado === 'erro';
  const letras = limitar(falhou ? (log.at(-1)?.length ?? 0) : 0, 400, LETRAS_DO_MOTIVO);
  const ditas = ultimasLinhas(log.slice(-6).join('').trimEnd(), letras);
  return { ...campos, ...fim, progresso, log: fimDe(ditas, LETRAS_DO_MOTIVO) };
}
