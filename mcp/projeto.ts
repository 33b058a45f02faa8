// What the tools that work on a project share. Nothing here keeps a project between calls: the file is the
// one truth, and the editor or another agent may write it at any moment.

export * from './projeto/achar.ts';
export * from './projeto/arquivo.ts';
export * from './projeto/avisos-do-export.ts';
export * from './projeto/cartelas.ts';
export * from './projeto/chaves.ts';
export * from './projeto/contado.ts';
export * from './projeto/cores.ts';
export * from './projeto/deslocar.ts';
export * from './projeto/escondido.ts';
export * from './projeto/falas.ts';
export * from './projeto/legendas.ts';
export * from './projeto/lugares.ts';
export * from './projeto/medidas.ts';
export * from './projeto/mudo.ts';
export { vozesECancoes } from './projeto/ondas.ts';
export * from './projeto/pedacos.ts';
export * from './projeto/resumo.ts';
export * from './projeto/silencio.ts';
export * from './projeto/sons.ts';
export * from './projeto/sons-ao-lado.ts';
export * from './projeto/trancados.ts';
