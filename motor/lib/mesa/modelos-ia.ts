// The models behind the program's AI functions, as the settings list them. Nothing is downloaded unless the
// person asks for it.

export { baixar, pausar, remover } from './modelos-ia/legendas.ts';
export { lista } from './modelos-ia/lista.ts';
