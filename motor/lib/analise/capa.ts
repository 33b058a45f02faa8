// Cover pictures from a video: frames that nobody would choose are thrown away, and the title is drawn over
// the best ones. There are always several, since the choice belongs to whoever publishes.

export { criar, paraNomeDeArquivo } from './capa/criar.ts';
export { montar } from './capa/montar.ts';
export { type OpcoesDeCapa, validar } from './capa/opcoes.ts';
