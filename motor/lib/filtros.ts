// The door to what a clip looks and sounds like in a filter graph.

export { comAlfa, semAlfa } from './filtros/pix.ts';
export { FILTROS_COR, type Filtro, MOVIMENTOS, TRANSICOES, type Transicao } from './filtros/tabelas.ts';
