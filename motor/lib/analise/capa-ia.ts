// What lets the cover studio open ready: the best frames, with their reasons, and titles that hold only words
// that were said. All of it is worked out on this machine.

export { escolherQuadros, type OpcoesDeEscolha, quantosQuadros } from './capa-ia/escolha.ts';
export { type Escuta, titulosDaFala } from './capa-ia/fala.ts';
export { quadroEm } from './capa-ia/quadro.ts';
export { sugerirTitulos, tituloSoComPalavrasDitas } from './capa-ia/titulos.ts';
