// The cover studio: what the rest of the page calls of it.

export { dialogoCapa } from './capa/dialogo.ts';
export { QCAPA } from './capa/regras.ts';
