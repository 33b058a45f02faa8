// To which shot each thing of a film belongs: what lies over the film, or is heard under it. Each edit shifts things a little,
// so it is decided once, from where they stand, and then kept in the project. It is decided anew for a thing that somebody
// has moved without its shot, or the shot without it.

export { type Coisa, coisasDoFilme, planosDe } from './lacos/coisas.ts';
export { comoEstao, notarLacos, passarPara } from './lacos/guardar.ts';
export type { Lugar, Plano } from './lacos/lugares.ts';
export { mostra, ondeFica, segundoEm } from './lacos/momentos.ts';
export {
  especiePorDuracao,
  filmados,
  fundosDe,
  type Inteiro,
  type Som,
  sonsDe,
  sonsLongosDe,
} from './lacos/sons.ts';
