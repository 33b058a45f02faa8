// Narration in the voices that macOS and Windows bring along.

export { escolherVoz, IDIOMAS, listar } from './vozes/lista.ts';
export { sintetizar, TETO_CARACTERES, VELOCIDADE } from './vozes/sintetizar.ts';
