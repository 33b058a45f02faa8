// The project as page, engine and agents share it: its types, its defaults, the limits of its fields,
// the normaliser, the strict check, and how long a clip lasts.

export * from './limites.ts';
export * from './projeto/duracao.ts';
export { CARTELA_MINIMA, normalizarClipe, normalizarTexto } from './projeto/itens.ts';
export * from './projeto/normalizar.ts';
export * from './projeto/padroes.ts';
export { resumirFilme } from './projeto/resumo.ts';
export * from './projeto/tempo.ts';
export type * from './projeto/tipos.ts';
export * from './projeto/validar.ts';
