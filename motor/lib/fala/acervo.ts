// The speech archive: finds where a phrase was said anywhere in the person's media.

export { buscar } from './acervo/buscar.ts';
export { estado, faxina } from './acervo/estado.ts';
export { type AndamentoDoAcervo, indexar, pendentes } from './acervo/indexar.ts';
export { arquivoAcervo } from './acervo/indice.ts';
export { varrer } from './acervo/varrer.ts';
