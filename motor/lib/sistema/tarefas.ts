// Work that takes longer than a request may wait: its record, its child process and its end.

export { iniciarFilho, iniciarScript, matarArvore } from './tarefas/filho.ts';
export {
  anotar,
  cancelarTarefa,
  concluir,
  emCurso,
  falhar,
  novaTarefa,
  podarTarefas,
  segue,
  type Tarefa,
  tarefas,
  terminar,
} from './tarefas/registro.ts';
export { rodarEmFilho } from './tarefas/rodar.ts';
export { LETRAS_DO_MOTIVO } from './tarefas/trabalho.ts';
