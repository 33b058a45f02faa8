// The door to what a clip looks and sounds like in a filter graph.

export { enquadrar } from './filtros/enquadrar.ts';
export { type ContextoDeVideo, cadeiaVideo } from './filtros/imagem.ts';
export { aproximacao, movimento } from './filtros/movimento.ts';
export { FADE_MINIMO } from './filtros/som/emendar.ts';
export { cadeiaAudio, cadeiaSeguida, FORMATO, temSom } from './filtros/som.ts';
export { FILTROS_COR, type Filtro, MOVIMENTOS, TRANSICOES, type Transicao } from './filtros/tabelas.ts';
