// The Director: the person says what the film should become, and a language model edits the saved project with
// the agents' tools.

export { ferramentasDoMCP } from './diretor/ferramentas.ts';
export { podarSessoes } from './diretor/sessoes.ts';
export { SISTEMA } from './diretor/sistema.ts';
export { MODELO_PADRAO, type PedidoDeTurno, turno } from './diretor/turno.ts';
