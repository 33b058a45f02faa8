// Narration in the voices that macOS and Windows bring along.

export { VELOCIDADE_DA_FALA as VELOCIDADE } from '../../../comum/limites.ts';
export { escolherVoz, IDIOMAS, listar } from './vozes/lista.ts';
export { sintetizar, TETO_CARACTERES } from './vozes/sintetizar.ts';
