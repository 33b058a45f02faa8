// Entry of the worker: the engine starts one for each heavy job, so that it can go on answering.

import { instalar } from './lib/sistema/rede.ts';

// Before anything else can open a connection.
instalar();
const { TAREFAS } = await import('./trabalhador/tabela.ts');
const { servir } = await import('./lib/sistema/tarefas/servir.ts');
servir(TAREFAS);
