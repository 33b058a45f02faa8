// What a change of one clip does to the rest of the film, for a person and for an agent: linked clips, what follows, what
// lies on other tracks, and the text cards.

export { levandoJunto } from './cortes/levar-junto.ts';
export { levarMusica, temMusica } from './cortes/musica.ts';
export {
  assentarTransicoes,
  type BordaNaPausa,
  daMesmaGravacao,
  devolverBordas,
  sobreporNaPausa,
} from './cortes/na-pausa.ts';
export { type CorteDoFilme, cortarNoFilme, type PedidoDeCorte, tirarDoFilme } from './cortes/no-filme.ts';
export { type Papel, papelNoFilme } from './cortes/papel.ts';
export { cortarVariosNoFilme } from './cortes/varios.ts';
