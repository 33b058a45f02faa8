// Proposes what could leave a spoken clip, item by item and with its reason, before anything is cut. Pure:
// the caller brings the words and the measured sound.

export { limitesDe, trechosAprovados } from './decupagem/aprovados.ts';
export { frasesDe } from './decupagem/frases.ts';
export { planoDeCortes } from './decupagem/plano.ts';
export { protecaoDe, protecaoEm } from './decupagem/protecao.ts';
