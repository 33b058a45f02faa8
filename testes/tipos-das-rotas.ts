// What `Rotas` must keep from compiling. Nothing here runs: the build fails when one of these mistakes passes.

import { novaTarefa } from '../motor/lib/sistema/tarefas.ts';
import { iniciarEmFilho } from '../motor/rotas/em-filho.ts';
import type { Familia } from '../motor/rotas/rota.ts';
import { endereco, pedir } from '../painel/app/motor.ts';
import { iniciarTarefa, seguirTarefa } from '../painel/app/tarefas.ts';

export async function errosDaPagina(): Promise<void> {
  // @ts-expect-error The path takes no GET.
  await pedir('GET /api/cancelar');
  // @ts-expect-error The query is missing.
  await pedir('GET /api/existe');
  // @ts-expect-error The body has a wrong key.
  await pedir('POST /api/cancelar', { tarefa: 'x' });
  // @ts-expect-error A picture is no JSON.
  await pedir('GET /api/thumb', { f: 'x' });
  // @ts-expect-error The query has a wrong key.
  endereco('/api/thumb', { arquivo: 'x' });
  // @ts-expect-error The route starts no task.
  await iniciarTarefa('/api/cancelar', { id: 'x' });
  // @ts-expect-error The body is another task's.
  await iniciarTarefa('/api/legenda', { arquivo: 'x' });

  const id = await iniciarTarefa('/api/legenda', { caminho: 'x' });
  const desfecho = id ? await seguirTarefa(id, { intervalo: 1 }) : null;
  if (desfecho?.fim !== 'pronto') return;
  desfecho.tarefa.idioma satisfies string;
  // @ts-expect-error The result is another task's.
  desfecho.tarefa.veredito;
}

export const ERROS_DO_MOTOR: Familia[] = [
  // @ts-expect-error No row has this path.
  { 'GET /api/nada': { atender: () => ({}) } },
  // @ts-expect-error The answer has a wrong shape.
  { 'GET /api/existe': { atender: () => ({ existe: 'sim' }) } },
  // @ts-expect-error The query has no such key.
  { 'GET /api/existe': { atender: ({ query }) => ({ existe: query.get('g') === '' }) } },
  // @ts-expect-error The body's value was not checked.
  { 'POST /api/render': { atender: async ({ lerCorpo }) => ({ id: (await lerCorpo()).destino ?? '' }) } },
  {
    'POST /api/conferir': {
      // @ts-expect-error The work brings another result than the row promises.
      atender: () => iniciarEmFilho(novaTarefa('x'), 'transcrever', { caminho: 'x', opcoes: {} }),
    },
  },
];
