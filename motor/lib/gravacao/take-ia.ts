// The treatment of a recorded take. No treatment writes to the file that it reads: each leaves a new one
// beside it.

export { andamento } from './take-ia/andamento.ts';
export { ajustarGanho, ficouBaixo } from './take-ia/ganho.ts';
export { pastaModelos, RUIDO, reduzirRuido } from './take-ia/ruido.ts';
export { tratar } from './take-ia/tratar.ts';
