// The client of the local audio engine, a separate set of programs that makes neural narration, music and
// clones of a voice. Each `validar…` refuses exactly what its operation would, without starting anything.

export { listarNeurais } from './audio-local/biblioteca.ts';
export { clonar, validarClone } from './audio-local/clone.ts';
export { estado } from './audio-local/estado.ts';
export { CARTOON, falar, TETO_CARACTERES, validarFala } from './audio-local/fala.ts';
export type { Controle } from './audio-local/rodar.ts';
export { criarTrilha, TRILHA, validarTrilha } from './audio-local/trilha.ts';
