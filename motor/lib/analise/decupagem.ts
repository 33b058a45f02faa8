// Proposes what could leave a spoken clip, item by item and with its reason, before anything is cut. Pure:
// the caller brings the words and the measured sound.

export { partesDe, soma, trechosAprovados } from './decupagem/aprovados.ts';
export { frasesDe } from './decupagem/frases.ts';
export { planoDeCortes } from './decupagem/plano.ts';
export { protecaoEm } from './decupagem/protecao.ts';
