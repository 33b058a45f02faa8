// Entry of the worker: the engine starts one for each heavy job, so that it can go on answering.

import { instalar } from './lib/rede.ts';

// Before anything else can open a connection.
instalar();
const { TAREFAS } = await import('./trabalhador/tabela.ts');
const { servir } = await import('./lib/tarefas/servir.ts');
servir(TAREFAS);
